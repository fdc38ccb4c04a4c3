import { FormFieldType } from '../field-types';
import { evaluateConditionExpression, evaluateConditionList, type ConditionRecord } from './condition-list';
import { contains } from './choices';
import { isFieldVisible } from './field-visibility';
import { fieldHasValue } from './field-value';
import { getTextReplacements, resolveDatasetFilters } from './placeholders';
import { isAnswerCorrect } from './quiz-answers';
import { generateTranslationKey } from './translation-key';

const T = FormFieldType;

describe('Expressions', () => {
  const data = {
    type: 'poll',
    public: true,
    max: null,
    n: 0,
    group: ['a'],
    existing: { _id: 'x' },
    comments: '',
    hasphoto: { value: 1 },
  };
  const cases: [expression: string, result: boolean][] = [
    ['type == "openform" or type =="poll"', true],
    ['public == 1 and type !="todo" and type !="poll"', false],
    ['not (length("querybuilder")>0)', true],
    ['not length("existing._id")>0', false],
    ['(length("group")>0)', true],
    ['isNullOrEmpty(getAttributeValue("comments")) == 1', true],
    ['not (getAttributeValue("locationRef"))', true],
    ['hasphoto.value==1', true],
    ['contains(getAttributeValue("group"), "a,b", "in")', true],
    ['endsWith(type, "ll") and indexOf("type", "x") == -1 and days(getAttributeValue("n")) < 0', true],
    // A missing answer is neither smaller nor greater than 5, and an empty text is not 0.
    ['max < 5 or max > 5 or comments == 0', false],
    ['existing', false],
  ];
  it.each(cases)('%s', (expression, result) => {
    expect(evaluateConditionExpression(expression, data, data)).toBe(result);
  });

  it('never runs as code; what it cannot evaluate holds, and is said once', () => {
    const said = vi.spyOn(console, 'error').mockImplementation(() => undefined);
    const attacks = ['constructor.constructor("alert(1)")()', 'type == "a', 'toString()', 'group[0]', 'a = 1', 'this'];
    for (const attack of [...attacks, ...attacks]) expect(evaluateConditionExpression(attack, data, data)).toBe(true);
    expect(said).toHaveBeenCalledTimes(attacks.length);
    expect(evaluateConditionExpression('getAttributeValue("constructor.name")', data, data, true)).toBeUndefined();
    said.mockRestore();
  });

  it('compares lists as texts parted by commas', () => {
    expect(contains(['a', 'b'], 'a', 'equals')).toBe(false);
    expect(contains('a, b', 'a, b', '===')).toBe(true);
    expect(contains([1], '1', 'in')).toBe(false);
    expect(contains(undefined, 'a', 'notin')).toBe(true);
    expect(contains('a', 'a', 'like')).toBeUndefined();
  });
});

describe('Conditions on answers', () => {
  const cases: [type: FormFieldType, answer: unknown, operator: string, values: unknown, holds: boolean][] = [
    [T.select, 'Red, dark', 'in', ['Red, dark', 'Blue'], true],
    [T.select, '12" pipe', 'equals', ['12" pipe'], true],
    [T.select, 'v1.5', 'notin', ['v1.5'], false],
    [T.select, null, 'in', ['A'], false],
    [T.select, 2, 'in', ['2'], true],
    [T.select, 'A', 'in', null, false],
    [T.selectmulti, ['A', 'B'], 'equals', ['B', 'A'], true],
    [T.selectmulti, ['A', 'B'], 'notequals', ['C'], false],
    [T.selectmulti, ['A', 'B'], 'containsall', ['A'], true],
    [T.selectimage, { text: 'Window', image: 'w.jpg' }, 'equals', ['Window'], true],
    [T.text, 'lyon', 'in', ['Paris', 'LYON'], true],
    [T.text, 'Lyon', 'notin', ['Paris', 'LYON'], false],
    [T.text, 'true', 'equals', ['true'], true],
    [T.number, 5, 'greaterthan', [5], true],
    [T.number, 5, 'between', [1, 5], true],
    [T.number, 6, 'between', [1, 5], false],
    [T.number, null, 'lessthan', [5], false],
    [T.number, 0, 'equals', ['0'], true],
    [T.range, [3, 9], 'lessthan', [4], true],
    [T.date, '2026-03-02T22:15:00', 'equals', ['2026-03-02'], true],
    [T.date, '2026-03-02T22:15:00', 'lessthan', ['2026-03-01'], false],
    [T.time, '2026-03-02T10:30:00', 'greaterthan', ['2031-01-01T09:00:00'], true],
    [T.time, '08:30', 'between', ['09:00', '10:00'], false],
    [T.datetime, '2026-03-02T10:30:05', 'equals', ['2026-03-02T10:30:00'], true],
    [T.toggle, undefined, 'equals', [false], true],
    [T.checkbox, true, 'equals', ['true'], true],
    [T.signature, { _downloadURL: 's.png' }, 'equals', [true], true],
    [T.signature, null, 'equals', [false], true],
    [T.user, [{ _id: 'u' }], 'notequals', [true], false],
    [T.todo, { values: [] }, 'equals', [true], false],
  ];
  it.each(cases)('%s %j %s %j: %s', (type, answer, operator, values, holds) => {
    const condition = { type: 'field', field: { name: 'q', type }, operator, values };
    expect(evaluateConditionList(condition, { q: { value: answer } }, {}, '.value')).toBe(holds);
    const old = { ...condition, values: undefined, value: Array.isArray(values) && values.length === 1 ? values[0] : values };
    expect(evaluateConditionList(old, { q: answer }, {})).toBe(holds);
  });
});

describe('Conditions on the session', () => {
  const session = {
    selectedLocation: { tags: ['city'] },
    groups: ['sales'],
    tenant: { name: 'marigold' },
    selectedMissionDescription: { type: 'poll' },
  };
  const platform = { type: 'platform', operator: 'eq', value: 'web' };
  const cases: [conditions: (string | ConditionRecord)[], holds: boolean][] = [
    [[{ type: 'tags', tags: ['city', 'airport'] }], true],
    [[{ type: 'tags', operator: 'notin', tags: ['city'] }], false],
    [[{ type: 'groups', operator: 'in', group: ['sales'] }], true],
    [[{ type: 'roles', operator: 'nin', group: ['admin'] }], true],
    [[{ type: 'roles', operator: 'in', group: ['admin'] }], false],
    [[{ type: 'userPermissionAttribute', operator: 'notequals', value: 'publisher' }], false],
    [[{ type: 'missionDescriptionAttribute', key: 'type', operator: 'notequals', value: 'poll' }], false],
    [
      [
        {
          type: 'missionDescriptionAttributes',
          conditions: [
            { key: 'type', value: 'todo' },
            { key: 'type', value: 'poll' },
          ],
        },
      ],
      true,
    ],
    [[{ type: 'tenant', operator: 'not', value: 'marigold' }], false],
    [[{ type: 'weather', value: 'sun' }, '1 == 1'], true],
    // A condition about the platform replaces the result of the conditions before it.
    [['1 == 2', platform], true],
    [[platform, '1 == 2'], false],
  ];
  it.each(cases)('%j: %s', (conditions, holds) => {
    expect(evaluateConditionList(conditions, {}, {}, '', session)).toBe(holds);
  });
});

describe('Fields', () => {
  const cases: [field: Record<string, unknown>, readonly: boolean, shown: boolean][] = [
    [{ visible: false }, false, false],
    [{ visible: false, condition: 'a == 1' }, false, true],
    [{ visible: false, condition: [] }, false, true],
    [{ condition: 'a == 2' }, false, false],
    [{ condition: 'a == ' }, false, true],
    [{ condition: '' }, false, true],
    [{ hideMobile: true }, false, false],
    [{ forceHidden: true, condition: 'a == 1' }, false, false],
    [{}, true, false],
    [{ name: 'a' }, true, true],
    [{ name: 'a', condition: 'a == 2' }, true, false],
    [{ fieldValue: 0 }, true, true],
  ];
  it.each(cases)('%j, readonly %s: shown %s', (field, readonly, shown) => {
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    expect(isFieldVisible({ name: 'q', ...field }, readonly, { a: 1 }, { a: 1 })).toBe(shown);
  });

  it('know what a value is', () => {
    const values: [FormFieldType, unknown, boolean][] = [
      [T.radio, null, true],
      [T.radio, undefined, false],
      [T.number, 0, true],
      [T.checkbox, false, true],
      [T.text, '', false],
      [T.photo, {}, false],
      [T.date, new Date(), true],
      [T.todo, { values: [] }, false],
      [T.information, undefined, true],
    ];
    for (const [type, value, has] of values)
      expect([type, fieldHasValue({ name: 'q', type }, { q: value })]).toEqual([type, has]);
  });
});

describe('Placeholders', () => {
  const session = { userId: 'u1', user: { _id: 'u1', username: 'ann' }, selectedLocation: { _id: 'l1', title: 'Lyon' } };
  const fields = [
    { name: 'p', title: 'Price' },
    { name: 'pe', title: 'Price (EUR)' },
    { name: 'x', title: '' },
  ];

  it('come longest first, and only with a value', () => {
    const found = getTextReplacements('Price (EUR) of #sessionUserId#', fields, '.value', '', session);
    expect(found.map(({ original }) => original.length)).toEqual(
      found.map(({ original }) => original.length).sort((a, b) => b - a),
    );
    expect(found).toContainEqual({ original: 'Price (EUR)', replacement: 'pe.value', isSession: false });
    expect(found.some(({ original }) => /Owner|Email|Firstname/.test(original))).toBe(false);
  });

  it('fill the filters of datasets with whatever people answer', () => {
    const field = {
      datasetFilters: { kept: 1, advancedFilters: [[{ field: 'f', values: ['Price (EUR)', { Price: 'Price' }] }], null] },
    };
    const data = { p: { value: '", "x": "' }, pe: { value: 'Price' } };
    const filled = resolveDatasetFilters([{ items: fields }], field, data, '.value');
    expect(filled).toEqual({ kept: 1, advancedFilters: [[{ field: 'f', values: ['Price', { Price: '", "x": "' }] }], null] });
    expect(field.datasetFilters.advancedFilters[0]?.[0].values[0]).toBe('Price (EUR)');
  });

  it('make keys for translations', () => {
    expect(generateTranslationKey('Store name', null, { slideIndex: 2, fieldIndex: 0 })).toMatch(/^STORENAME_S2_[0-9A-Z]{9}$/);
    expect(generateTranslationKey('Qualité', 'Ja/Nein')).toMatch(/^QUALIT_JANEIN_[0-9A-Z]{9}$/);
  });
});

describe('Right and wrong answers', () => {
  const cases: [type: FormFieldType, given: unknown, expected: unknown, right: boolean][] = [
    [T.select, 'A', ['A'], true],
    [T.selectmulti, ['B', 'A'], ['A', 'B'], true],
    [T.selectmulti, ['A'], ['A', 'B'], false],
    [T.selectimage, ['Tie'], [{ text: 'Tie', file: 't.png' }], true],
    [T.selectimage, ['t.png'], [{ text: '', image: 't.png' }], true],
    [T.number, [10, 2], ['2', '10'], true],
    [T.checkbox, true, 'true', true],
    [T.checkbox, true, false, false],
    [T.ranking, ['B', 'A'], ['A', 'B'], false],
    [T.missingword, ['on', 'in'], ['on', 'in'], true],
    [
      T.connect,
      [
        ['b', 'a'],
        ['c', 'd'],
      ],
      [
        ['d', 'c'],
        ['a', 'b'],
      ],
      true,
    ],
    [
      T.connect,
      [
        ['a', 'c'],
        ['b', 'd'],
      ],
      [
        ['a', 'b'],
        ['c', 'd'],
      ],
      false,
    ],
    [T.swipecards, [['b', 'a'], []], [['a', 'b'], []], true],
    [T.categorizewords, [['a'], ['b']], [['a']], false],
    [T.swipecards, [], [['a'], ['b']], false],
    [T.imagetagging, undefined, ['a'], false],
    [T.scorm, 80, undefined, true],
    [T.text, 'x', undefined, false],
  ];
  it.each(cases)('%s %j, expected %j: %s', (type, given, expected, right) => {
    const before = JSON.stringify(given);
    expect(isAnswerCorrect(given, expected, { type })).toBe(right);
    expect(JSON.stringify(given)).toBe(before);
  });
});

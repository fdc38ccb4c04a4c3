/*
 * Runs small forms through applyComputedFields and compares the data that it leaves behind. Plain
 * answers are wrapped as { value } to match the suffix '.value', computed in place, and unwrapped
 * again for the comparison. Session and lookups come from one shared bridge object, found through
 * a mocked querySelector; a getAsyncExtraData set by one test stays until another replaces it.
 * Tests of repeated calls keep the same data object, because the code remembers questions and
 * filled-in answers by that object.
 */
import { FormFieldType } from '@helpers/field-types';
import type { HostBridge } from '@helpers/host-bridge';
import { addTranslations } from '@helpers/texts';
import type { FormField } from '@models/form-field';
import { applyComputedFields, asAnswered, followAnswer } from './computed-fields';

const { number, formula, text, date, table, planassign, select } = FormFieldType;
const bridge: HostBridge = { getSession: () => ({ userId: 'u1', user: { firstName: 'Ann', paypalEmail: 'ann@pay.example' } }) };

/** The code looks for the application in the document, which does not exist in Node. */
beforeEach(() => {
  if (typeof document === 'undefined') vi.stubGlobal('document', { querySelector: () => bridge });
  else vi.spyOn(document, 'querySelector').mockReturnValue(bridge as Element);
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const answersOf = (data: Record<string, { value?: unknown } | undefined>) =>
  Object.fromEntries(Object.entries(data).map(([name, entry]) => [name, entry?.value]));
const toData = (answers: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(answers).map(([name, value]) => [name, { value }]));

async function compute(items: FormField[], answers: Record<string, unknown>) {
  // A new object for each call, so nothing remembered for earlier data, such as the last lookup,
  // can affect the result.
  const data = toData(answers);
  await applyComputedFields([{ items }], data, '.value');
  return answersOf(data);
}

describe('Formulas', () => {
  const fields: FormField[] = [
    { name: 'p', title: 'Price', type: number },
    { name: 'q', title: 'Quantity', type: number },
    { name: 'v', title: 'Value', type: number },
    { name: 'd', title: 'Due', type: date },
  ];
  // An empty field counts as 0 once another field in the formula has a number: 3 * nothing is 0,
  // but with no number at all the result is null. Results are rounded to two places, so 10 / 3
  // gives 3.33, and 10 / 0 is not finite and gives null. The title 'Value' also occurs in
  // getAttributeValue, the call that is put in for each title, so that row would break if replaced
  // text were searched again.
  const cases: [formula: string, answers: Record<string, unknown>, result: number | null][] = [
    ['Price * Quantity', { p: 3, q: 4 }, 12],
    ['Price * Quantity', { p: 3 }, 0],
    ['Price * Quantity', {}, null],
    ['Price * Quantity', { p: -1337, q: 2 }, 0],
    ['Value + Price', { v: 1, p: 2 }, 3],
    ['(Price + 10) / 3', { p: 0 }, 3.33],
    ['10 / Price', { p: 0 }, null],
    ['p + q', { p: 1, q: 2 }, 3],
    ['Price +', { p: 1 }, null],
    ['days(Due) * 0 + Price', { p: 1, d: '2026-01-01' }, 1],
  ];
  it.each(cases)('%s of %j: %s', async (text, answers, result) => {
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    // Takes the result apart from the rest, to check that a formula leaves the other answers as
    // they were.
    const { f, ...others } = await compute([...fields, { name: 'f', type: formula, formula: text }], answers);
    expect([f, others]).toEqual([result, answers]);
  });

  it('may follow from what stands further down, and end when they follow from each other', async () => {
    const make = (name: string, of: string): FormField => ({ name, title: name.toUpperCase(), type: formula, formula: of });
    // In the first round a finds no b yet, while b becomes 1 + 1 = 2. The second round makes a 2 *
    // 2 = 4, and the third changes nothing and ends the loop.
    expect(
      await compute([make('a', 'B * 2'), make('b', 'P + 1'), { name: 'p', title: 'P', type: number }], { p: 1 }),
    ).toMatchObject({ a: 4 });
    // These two raise each other in every round, so the limit on rounds has to stop them. The
    // values do not matter here, only that the promise resolves.
    expect(await compute([make('a', 'B + 1'), make('b', 'A + 1')], { a: 1 })).toHaveProperty('b');
  });
});

describe('Computed answers', () => {
  const computed = (more: Partial<FormField>): FormField => ({ name: 'c', type: text, isComputed: true, ...more });
  const other = { name: 'o', title: 'Other', type: text };
  const rows = { name: 'o', type: table };
  // Only the answers named in the result are compared. Mode 'set' writes backwards, from c into o.
  // A path into a table sums the column and skips rows without a number: 2 + 3 = 5. A text that is
  // one single placeholder keeps the type of its value, so 1 stays a number, whereas a mixed text
  // is filled in as a string.
  const cases: [
    field: Partial<FormField>,
    source: FormField,
    answers: Record<string, unknown>,
    result: Record<string, unknown>,
  ][] = [
    [{ computationType: 'field', computationField: 'o' }, other, { o: 'new', c: 'old' }, { c: 'new' }],
    [{ computationType: 'field', computationField: 'o', computationAdvancedMode: 'set' }, other, { o: 'a', c: 'b' }, { o: 'b' }],
    [
      { computationType: 'field', computationField: 'o', computationAdvancedEntityAttributePath: 'name' },
      other,
      { o: { name: 'Lyon' } },
      { c: 'Lyon' },
    ],
    [
      { computationType: 'field', computationField: 'o', computationAdvancedEntityAttributePath: 'n' },
      rows,
      { o: [{ n: 2 }, { n: 3 }, {}] },
      { c: 5 },
    ],
    [{ type: planassign, computationType: 'field', computationField: 'o' }, other, { o: 'ann' }, { c: { users: ['ann'] } }],
    [{ computationType: 'advanced', computationValue: '#o.value#' }, other, { o: 1 }, { c: 1 }],
    [{ computationType: 'advanced', computationValue: '#sessionUserFirstname#' }, other, {}, { c: 'Ann' }],
    // The address to which a user is paid must not get into any form.
    [{ computationType: 'advanced', computationValue: '#sessionUserCustompaypalEmail#' }, other, {}, { c: undefined }],
    [{ computationType: 'advanced', computationValue: '#sessionUserId#: Other' }, other, { o: 'hi' }, { c: 'u1: hi' }],
    [
      { computationType: 'advanced', computationValue: 'new', computationAdvancedMode: 'get/set' },
      other,
      { c: 'old' },
      { c: 'old' },
    ],
  ];
  it.each(cases)('%j', async (field, source, answers, result) => {
    expect(await compute([computed(field), source], answers)).toMatchObject(result);
  });
});

it('What is filled into an empty answer follows while the other one is typed, and then stays', async () => {
  const filledIn = { type: number, isComputed: true, computationType: 'advanced', computationAdvancedMode: 'get/set' } as const;
  const items = [
    { name: 'o', type: number },
    { name: 'c', computationValue: '#o.value#', ...filledIn },
  ];
  const data = toData({}) as Record<string, { value?: unknown }>;
  const seen: unknown[] = [];
  const type = async (...values: number[]) => {
    // Starts a new record of what was filled in. While 1 grows to 12, c still equals the recorded
    // 1 and may be replaced. After the second call the record is empty, so the 12 in c counts as
    // an answer and stays when 5 is typed.
    followAnswer(data);
    for (const value of values) {
      data['o'] = { value };
      await applyComputedFields([{ items }], data, '.value');
      seen.push(data['c']?.value);
    }
  };
  await type(1, 12);
  await type(5);
  expect(seen).toEqual([1, 12, 12]);
});

describe('Answers of a translated form', () => {
  // The first two are different keys with the same words, so a test can tell a match by meaning
  // from a match by key.
  const [token, same, three] = ['%PLACE_STOREROOM_ABCDEFGH1%', '%WHERE_STOREROOM_ABCDEFGH2%', '%HOWMANY_3_ABCDEFGH3%'];
  const key = (text: string) => text.slice(1, -1);
  const place = { name: 'p', title: 'Place', type: select, values: [token, 'Till'] };
  const following = (more: Partial<FormField>): FormField => ({ name: 'c', type: text, isComputed: true, ...more });
  const copy: Partial<FormField> = { computationType: 'field', computationField: 'p' };
  // Texts and copies take the shown word, a select takes its own value with the same meaning, and
  // a formula uses the written '3' rather than the shown 'trois': 3 * 2 = 6.
  const cases: [need: string, field: FormField, result: unknown][] = [
    ['is read in a text', following({ computationType: 'advanced', computationValue: 'In: Place' }), 'In: Réserve'],
    ['is read in a copy', following(copy), 'Réserve'],
    ['is the choice of another question that says the same', following({ ...copy, type: select, values: ['Till', same] }), same],
    ['counts as the number that was written', { name: 'c', type: formula, formula: 'Count * 2' }, 6],
  ];
  beforeEach(() => {
    const written = { [key(token)]: 'Storeroom', [key(same)]: 'Storeroom', [key(three)]: '3' };
    addTranslations({ [key(token)]: 'Réserve', [key(same)]: 'Réserve', [key(three)]: 'trois' }, 'en', written);
  });

  it.each(cases)('%s', async (_, field, result) => {
    const count = { name: 'n', title: 'Count', type: select, values: [three] };
    expect(await compute([place, count, field], { p: token, n: three })).toMatchObject({ c: result });
  });

  it('are looked up by the words of their author', async () => {
    const asked = vi.fn((_: object) => Promise.resolve(null));
    bridge.getAsyncExtraData = asked;
    await compute([place, following({ computationType: 'lookup', computationRemoteField: 'x', computationWhere: { at: 'Place' } })], { p: token }); // prettier-ignore
    expect(asked.mock.lastCall).toMatchObject([{ params: { field: { computationWhere: { at: 'Storeroom' } } } }]);
  });
});

describe('Looked up answers', () => {
  // The filter names a field by its title and also the present moment. The moment is left out when
  // two questions are compared, otherwise each call would ask again.
  const lookup: FormField = {
    name: 'c',
    type: text,
    isComputed: true,
    computationType: 'lookup',
    computationRemoteField: 'price',
    computationWhere: '{"sku": "Other", "at": {"lt": "#sessionDateNow#"}}',
  };
  const slides = [{ items: [lookup, { name: 'o', title: 'Other', type: text }] }];

  it('are asked for once a question; late answers to older questions are dropped', async () => {
    const answers: ((value: unknown) => void)[] = [];
    const asked: unknown[] = [];
    bridge.getAsyncExtraData = ({ params }) => {
      asked.push((params as { field: FormField }).field.computationWhere);
      return new Promise((resolve) => answers.push(resolve));
    };
    // The quotation mark in the answer checks that it is escaped when it is put into the JSON of
    // the filter.
    const data = toData({ o: 'a"b', c: 1 }) as Record<string, { value?: unknown }>;
    const first = applyComputedFields(slides, data, '.value');
    expect(await applyComputedFields(slides, data, '.value')).toBe(false);
    data['o'] = { value: 'z' };
    const second = applyComputedFields(slides, data, '.value');
    // Needs the second request to have reached the bridge already, although its promise has not
    // been awaited.
    answers[1](20);
    expect(await second).toBe(true);
    // The older answer arrives last. The question on record is now the one for 'z', so 10 is
    // dropped and 20 stays.
    answers[0](10);
    expect(await first).toBe(false);
    expect([data['c'].value, asked.map((where) => (where as { sku: string }).sku)]).toEqual([20, ['a"b', 'z']]);
  });

  it('stay in answered forms until something else is asked for', async () => {
    const ask = vi.fn(() => Promise.resolve(20));
    bridge.getAsyncExtraData = ask;
    const data = toData({ o: 'a', c: 1 }) as Record<string, { value?: unknown }>;
    const answered = [{ items: slides[0].items.map(asAnswered) }];
    // The first call only records the question and asks nobody. The changed answer below makes a
    // different question, and that one is sent.
    expect([await applyComputedFields(answered, data, '.value'), ask.mock.calls.length]).toEqual([false, 0]);
    data['o'] = { value: 'b' };
    expect([await applyComputedFields(answered, data, '.value'), data['c'].value]).toEqual([true, 20]);
  });

  it.each(['arrives', 'fails'])(
    'leave what somebody has typed before the answer %s, where only empty ones are filled in',
    async (end) => {
      vi.spyOn(console, 'error').mockImplementation(() => undefined);
      let answer = (_: unknown): void => undefined;
      bridge.getAsyncExtraData = () => new Promise((resolve) => (answer = resolve));
      const empty = [{ items: [{ ...lookup, computationLookupMode: 'get/set' } as FormField, slides[0].items[1]] }];
      const data = toData({ o: 'a' }) as Record<string, { value?: unknown }>;
      // This request is never answered, but it puts an earlier question on record. Without it, a
      // failing second lookup would not even try to clear the answer, and the 7 would prove
      // nothing.
      void applyComputedFields(empty, data, '.value');
      data['o'] = { value: 'b' };
      const second = applyComputedFields(empty, data, '.value');
      data['c'] = { value: 7 };
      answer(end === 'fails' ? Promise.reject(new Error('no answer')) : 20);
      expect([await second, data['c'].value]).toEqual([false, 7]);
    },
  );

  it('leave the answer as it is when nobody can be asked, and try again; the answer to another question goes', async () => {
    const said = vi.spyOn(console, 'error').mockImplementation(() => undefined);
    const ask = vi.fn(() => Promise.reject(new Error('offline')));
    bridge.getAsyncExtraData = ask;
    const data = toData({ o: 'a', c: 1 }) as Record<string, { value?: unknown }>;
    // A failed question is marked as unanswered, so the second round asks again: two requests, but
    // one message, as the same text is reported once.
    for (let time = 0; time < 2; time++) expect(await applyComputedFields(slides, data, '.value')).toBe(false);
    expect([data['c'].value, ask.mock.calls.length, said.mock.calls.length]).toEqual([1, 2, 1]);
    // The 1 belonged to 'a'. When the lookup for 'b' fails as well, the answer is cleared, which
    // counts as a change.
    data['o'] = { value: 'b' };
    expect(await applyComputedFields(slides, data, '.value')).toBe(true);
    expect(data['c'].value).toBeUndefined();
  });
});

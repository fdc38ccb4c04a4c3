/*
 * Runs forms through formState and compares the resulting fields, pages and totals with literal
 * expectations, then calls the single-field rules directly. The first block starts from a table in
 * which one question named q gets a field definition, an answer and a view, and goes on to
 * situations that need several questions or pages. Answers sit under a value member where the
 * '.value' suffix is passed, and directly under the field name elsewhere, so data and suffix have
 * to be changed together. Each test builds its own data, so their order does not matter.
 */
import { FormFieldType } from '@helpers/field-types';
import type { FormField } from '@models/form-field';
import { evaluateFieldRule, getConditionalTitle, setFieldValue } from './field-rules';
import { type FieldState, type FormView, formState } from './form-state';

const { text, toggle, select, email, number, multiphotos, range, information, videoplayer, textsequence, formula, photo } =
  FormFieldType;
/**
 * A condition list with one entry, which holds while the named toggle is answered with true.
 * Without an answer it does not hold, so a question that is required by it starts out optional,
 * and one that is shown by it starts out hidden.
 */
const yes = (name: string) => [{ type: 'field', field: { name, type: toggle }, operator: 'equals', values: [true] }];

/**
 * Puts the fields on a single page. The view is spread last, so a test can add settings or even
 * replace the suffix.
 */
const read = (fields: FormField[], answers: Record<string, unknown> = {}, view: FormView = {}) => {
  // Wraps each answer to match the '.value' suffix: { q: 'a' } becomes { q: { value: 'a' } }. A
  // null answer still yields a record, { value: null }, so the question counts as unanswered
  // although its key exists.
  const data = Object.fromEntries(Object.entries(answers).map(([name, value]) => [name, { value }]));
  return formState({ slides: [{ items: fields }] }, data, {}, { suffix: '.value', ...view });
};

describe('The state of a form', () => {
  const shown: Partial<FieldState> = { visible: true, validity: true };
  // A hidden field gets no verdict: its validity is undefined, neither true nor false. That is why
  // a required question that is hidden cannot make the form wrong.
  const hidden: Partial<FieldState> = { visible: false, validity: undefined };
  // The field and the view hold only what differs from an optional text question in a plain form.
  // The secondary cases show how these play together: with null the question is hidden but
  // available, and either the answer 'a' or its name in switchedOn brings it into view. An
  // advanced question stays hidden even with an answer.
  const cases: [name: string, field: Partial<FormField>, answer: unknown, view: FormView, state: Partial<FieldState>][] = [
    ['a required question without an answer is wrong', { required: true }, null, {}, { validity: false, required: true }],
    ['0 is an answer', { required: true, type: number }, 0, {}, shown],
    ['required by an expression', { required: 'length("q.value") == 0' }, null, {}, { required: true, validity: false }],
    ['required by a condition', { required: yes('other') }, null, {}, { required: false, validity: true }],
    ['hidden and required: never wrong', { required: true, condition: yes('other') }, null, {}, { ...hidden, ruledOut: true }],
    ['readonly and required: never wrong', { required: true, readonly: true }, 'a', {}, { visible: true, validity: undefined }],
    ['disabled and required: never wrong', { required: true, disabled: true }, null, {}, { visible: true, validity: undefined }],
    ['readonly without an answer', {}, null, { readonly: true }, hidden],
    ['hidden for readers', { hideInReadOnly: true }, 'a', { readonly: true }, hidden],
    [
      'a broken rule takes nothing away',
      { readonly: 'a ==', disabled: '((', condition: ')' },
      null,
      {},
      { ...shown, readonly: false },
    ],
    [
      'a type of tomorrow: never wrong',
      { type: 'hologram' as FormFieldType, required: true },
      null,
      {},
      { visible: true, validity: true },
    ],
    ['a bad e-mail address', { type: email }, 'ann@', {}, { validity: false }],
    ['two good addresses', { type: email, repeatable: true }, ['ann@shop.example', 'ben@shop.example'], {}, shown],
    ['a bad address among two', { type: email, repeatable: true }, ['ann@shop.example', 'ben@'], {}, { validity: false }],
    ['numbers of which one is too great', { type: number, repeatable: true, max: 5 }, [0, 6], {}, { validity: false }],
    ['too few photos', { type: multiphotos, minPhotos: 2 }, [{}], {}, { validity: false }],
    ['a range the wrong way round', { type: range }, [5, 2], {}, { validity: false }],
    ['half a range', { type: range }, [5, null], {}, { validity: false }],
    ['a required range without numbers', { type: range, required: true }, [null, null], {}, { validity: false }],
    ['a secondary field', { secondary: true }, null, {}, { ...hidden, available: true }],
    ['a secondary field with an answer', { secondary: true }, 'a', {}, shown],
    ['a secondary field, switched on', { secondary: true }, null, { switchedOn: new Set(['q']) }, shown],
    ['an advanced field', { advanced: true, required: true }, 'a', {}, { ...hidden, available: true }],
    ['a video of a lesson', { type: videoplayer, required: true }, 'seen', { lesson: true }, { validity: false }],
    ['texts that a lesson shows one by one', { type: textsequence, required: true }, null, { lesson: true }, { validity: false }],
    ['a preview shows all', { readonly: true, secondary: true }, null, { livePreview: true }, { visible: true, hasValue: true }],
  ];
  it.each(cases)('%s', (_, field, answer, view, state) => {
    // Swallows what the cases write to the console. Nothing is expected of these messages, so a
    // case passes whether or not an error was reported.
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    // The case is spread after the defaults, so it can replace the type. It must not replace the
    // name, because the answer and the lookup below both use q.
    const { fields } = read([{ name: 'q', type: text, ...field }], { q: answer }, view);
    // Compares only the members that a case names, so a new member of the state does not break the
    // table.
    expect(fields.get('q')).toMatchObject(state);
  });

  it('believes the input, until the question is required or not any more', () => {
    // The input reported its verdict while the question was optional. As long as that still
    // applies, the report wins and q is invalid although 'a' is a fine text. Once other is true
    // the question is required, the report no longer fits, and the verdict comes from the answer
    // itself.
    const reports = new Map([['q', { validity: false, required: false }]]);
    const question = { name: 'q', type: text, required: yes('other') };
    const other = { name: 'other', type: toggle };
    expect(read([question, other], { q: 'a' }, { reports }).invalid).toEqual(['q']);
    expect(read([question, other], { q: 'a', other: true }, { reports }).validity).toBe(true);
  });

  it('is wrong while a task is half typed, as the session ended meanwhile', () => {
    const validityWith = (task: object) => {
      // Tasks lie beside the value, where the helper above cannot put them, so the data is written
      // out here.
      const data = { q: { value: 'a', tasks: [task] } };
      return formState({ slides: [{ items: [{ name: 'q', type: text }] }] }, data, {}, { suffix: '.value' }).validity;
    };
    // The second task lacks the mark, which proves that the mark makes the form wrong and not the
    // mere presence of a task.
    expect([validityWith({ _isUnfinished: true }), validityWith({})]).toEqual([false, true]);
  });

  it('counts pages by what is shown on them', () => {
    const question = (name: string, more = {}): FormField => ({ name, type: text, required: true, ...more });
    const slides = [
      { items: [question('a'), question('b'), { name: 'i', type: information }, { name: 'f', type: formula }] },
      { items: [question('c')], condition: yes('x') },
      { items: [question('d', { forceHidden: true })] },
      { items: [question('e')] },
    ];
    // No suffix is given, so the answer lies directly under a. The locks are counted over the
    // pages that are shown: the second entry, true, lands on the fourth page because the two pages
    // between are hidden.
    const { pages, progress, invalid } = formState({ slides }, { a: 'yes' }, null, { lockIndex: [false, true] });
    expect(pages.map(({ hidden, locked }) => [hidden, locked])).toEqual([
      [false, false],
      [true, false],
      [true, false],
      [false, true],
    ]);
    // One of the two questions is answered, hence 50. The information and the formula on this page
    // do not count.
    expect(pages[0]).toMatchObject({ validity: false, validityPercentage: 50, hasValue: true });
    // Progress counts questions, not pages: a is answered out of a, b and e, which gives 33,
    // whereas the mean of the two shown pages would be 25. The questions on hidden pages are left
    // out, but e counts although its page is locked.
    expect([Math.round(progress), invalid]).toEqual([33, ['b', 'e']]);
  });

  it('leaves out pages on which there is nothing to read, unless there is no other page', () => {
    const later = { items: [{ name: 'later', type: text, readonly: true }] };
    const hiddenPages = (slides: { items: FormField[] }[], data = {}) =>
      formState({ slides }, data, null).pages.map(({ hidden }) => hidden);
    const own = { items: [{ name: 'own', type: text }] };
    expect(hiddenPages([own, later])).toEqual([false, true]);
    expect(hiddenPages([own, later], { later: 'said' })).toEqual([false, false]);
    // Both pages are empty for the reader, and hiding both would leave a form without pages, so
    // both stay.
    expect(hiddenPages([later, later])).toEqual([false, false]);
  });

  it('ends when two questions hide each other', () => {
    const no = (name: string) => [{ ...yes(name)[0], operator: 'notequals' }];
    // Each question is shown only while the other is not true, and both are true, so hiding one
    // changes the condition of the other. The main point is that the calculation returns. The form
    // is valid whichever question stays, since both have answers.
    const both = [
      { name: 'a', type: toggle, required: true, condition: no('b') },
      { name: 'b', type: toggle, required: true, condition: no('a') },
    ];
    expect(read(both, { a: true, b: true }).validity).toBe(true);
  });
});

describe('The rules of a field', () => {
  it('take a list, a record, a text or a plain yes', () => {
    // The empty forms of a rule count as no rule. The last one is a bare condition without a list
    // around it, and it fails because a is 1 and not among the values.
    const rules: [unknown, boolean][] = [
      [true, true],
      [null, false],
      ['', false],
      [[], false],
      ['a == 1', true],
      [{ type: 'field', field: { name: 'a', type: select }, operator: 'in', values: ['2'] }, false],
    ];
    for (const [rule, holds] of rules) {
      expect(evaluateFieldRule({ name: 'q', readonly: rule } as FormField, 'readonly', { a: 1 })).toBe(holds);
    }
  });

  it('write people where a course keeps them, and choose between two titles', () => {
    const data = {};
    // With force, the value goes to plan.value.users and a single name becomes a list, so 'ann' is
    // stored as ['ann']. The photo below is written without force and is stored as it is.
    setFieldValue({ name: 'plan', type: FormFieldType.planassign }, 'ann', data, '.value', true);
    setFieldValue({ name: 'photo', type: photo }, 'p.jpg', data, '.value');
    expect(data).toEqual({ plan: { value: { users: ['ann'] } }, photo: { value: 'p.jpg' } });
    const record = { title: { condition: 'a == 1', true: 'EDIT', false: 'CREATE' } };
    // The outcome of the condition is turned into a text and used as the key: 1 gives 'true' and
    // so EDIT, 2 gives 'false' and so CREATE.
    expect([1, 2].map((a) => getConditionalTitle('title', record, { a }))).toEqual(['EDIT', 'CREATE']);
  });
});

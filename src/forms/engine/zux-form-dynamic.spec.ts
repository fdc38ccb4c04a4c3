/*
 * Mounts real forms in a browser and checks what they store, report and show. `open` builds a
 * form, records its events and waits until it is ready; a test then types, calls the form or sends
 * the events of a field, and looks at `currentData`, the pages and the marks. Most changes arrive
 * asynchronously, which is why many checks wait. Element definitions outlast a test, so the test
 * on code that does not arrive has to register its own element.
 */
import { type TemplateResult, html } from 'lit';
import { userEvent } from 'vitest/browser';
import { registerElements } from '@design-system/element-registry';
import { FormFieldType } from '@helpers/field-types';
import { FieldCategory } from '@models/shared/field-catalogue';
import { startLoadingAhead } from '@helpers/load-ahead';
import { notifyUi } from '@helpers/ui-state';
import '@design-system/foundation/overlays/zux-ion-toast-controller';
import type { ZuxField } from '@design-system/foundation/fields/zux-field';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import type { ZuxIonSlides } from '@design-system/widgets/slides/zux-ion-slides';
import type { FormPage, FormQuestion } from './form-options';
import { getExtraData, storeExtraData } from './photo-answers';
import { renderInput } from './render-field';
import './zux-form-dynamic';
import type { ZuxFormDynamic } from './zux-form-dynamic';

const { text, number, email, photo, multiphotos, formula } = FormFieldType;
/**
 * Lets a test name a field type by its text, including one that does not exist, such as
 * `hologram`.
 */
const T = (type: string) => type as FormFieldType;

// `zux-form-toggle` is left out on purpose of this list: the test on code that does not arrive
// gives it a failing loader first and a working one later.
beforeAll(() => {
  registerElements({
    'zux-form-input': () => import('@design-system/foundation/fields/zux-form-input'),
    'zux-form-text-area': () => import('@forms/inputs/zux-form-text-area'),
    'zux-form-checkbox': () => import('@design-system/foundation/fields/zux-form-checkbox'),
    'zux-form-choice': () => import('@forms/choosing/zux-form-choice'),
    'zux-ion-slides': () => import('@design-system/widgets/slides/zux-ion-slides'),
    'zux-ion-slide': () => import('@design-system/widgets/slides/zux-ion-slide'),
  });
  startLoadingAhead();
  document.body.append(document.createElement('zux-ion-toast-controller'));
});
afterEach(unmountAll);

type Events = Record<string, unknown[]>;

/**
 * The listeners are attached before mounting, so events during loading are recorded as well. A
 * test that expects an exact number of events counts those too.
 */
async function open(
  items: FormQuestion[] | FormPage[],
  settings: Partial<ZuxFormDynamic> = {},
  layout: 'web' | 'mobile' = 'web',
) {
  // The first entry decides: if it has `items`, the list holds pages, otherwise it holds questions
  // and is wrapped in one page. An empty list also becomes one page.
  const slides = (items[0] && 'items' in items[0] ? items : [{ title: 'Page', items }]) as FormPage[];
  const form = document.createElement('zux-form-dynamic') as ZuxFormDynamic;
  // `settings` come last, so a test can replace the data, the suffix or the recap.
  Object.assign(form, { slides, data: {}, suffix: '.value', showRecap: false, ...settings });
  const events: Events = {};
  for (const name of ['dataChanged', 'fieldChanged', 'formValidityChanged', 'slideChanged', 'scrollBy', 'slideAnswered']) {
    events[name] = [];
    form.addEventListener(name, (event) => events[name]?.push((event as CustomEvent).detail));
  }
  await mount(
    html`
      <div style="position:relative;width:390px;height:600px">${form}</div>
    `,
    layout,
  );
  // Until the form has this class it may not have drawn its fields, and `getFieldByCode` could
  // find nothing.
  await vi.waitFor(() => expect(form.classList).toContain('hydrated'));
  await settled(form);
  // `valueOf` looks inside the `value` member, so it fits forms with the suffix `.value`. Tests
  // with an empty suffix compare `currentData` itself.
  return { form, events, valueOf: (name: string) => (form.currentData[name] as { value?: unknown } | undefined)?.value };
}

const names = (form: ZuxFormDynamic): string[] => form.inputElements.map(({ name }) => name);
/**
 * The condition holds while the answer of `field` is one of `values`: `onlyWhen('a', 'x')` shows a
 * question as long as `a` is `x`.
 */
const onlyWhen = (field: string, ...values: string[]): Pick<FormQuestion, 'condition'> => ({
  condition: [{ type: 'field', field: { name: field, type: text }, operator: 'in', values }],
});
/**
 * Uses real key presses after focusing, so the text is added to what the field already holds, and
 * the field itself reports the change.
 */
const type = async (form: ZuxFormDynamic, name: string, value: string) => {
  await form.getFieldByCode(name)?.setFocus?.();
  await userEvent.keyboard(value);
};

describe('Answers', () => {
  it('are written into the record of the caller, and show and hide other questions', async () => {
    const data = {};
    const { form, events } = await open(
      [
        { name: 'a', type: text },
        { name: 'b', type: text, ...onlyWhen('a', 'x') },
      ],
      { data },
    );
    expect(names(form)).toEqual(['a']);
    await type(form, 'a', 'x');
    await vi.waitFor(() => expect(names(form)).toEqual(['a', 'b']));
    // `data` is the object that was passed in, so this proves that the form writes into it and not
    // into a copy.
    expect(data).toEqual({ a: { value: 'x' } });
    expect(events['dataChanged']).toEqual([data]);
    expect(events['fieldChanged']).toMatchObject([{ value: 'x', field: { name: 'a' } }]);
  });

  it('go with their question and come back with it, but not at load', async () => {
    // `b` loses its answer when it is hidden, `kept` opts out of that, and `old` is already hidden
    // at load because `a` is `x` and not `z`.
    const kept = { name: 'kept', type: text, deleteOnHidden: false, ...onlyWhen('a', 'x') };
    const data = { a: { value: 'x' }, b: { value: 'long' }, kept: { value: 'stays' }, old: { value: 'was hidden before' } };
    const { form, valueOf } = await open(
      [
        { name: 'a', type: text },
        { name: 'b', type: text, ...onlyWhen('a', 'x') },
        kept,
        { name: 'old', type: text, ...onlyWhen('a', 'z') },
      ],
      { data },
    );
    const [a] = form.answers.questions as [FormQuestion];
    await form.forceFieldUpdate(a, 'y');
    // Changing `a` to `y` hides `b` and `kept`. `old` was hidden before and does not change its
    // state, so its answer is left alone.
    expect(['b', 'kept', 'old'].map(valueOf)).toEqual([null, 'stays', 'was hidden before']);
    await form.forceFieldUpdate(a, 'x');
    // The answer had become null in the data, so the form must have remembered `long` elsewhere.
    expect(valueOf('b')).toBe('long');
  });

  it('go with their page: neither formulas nor to-dos count them any more', async () => {
    // The form empties answers in place. The data below gets a spread copy, so that this object
    // stays whole for the comparison at the end.
    const cost = { value: 500, comments: 'The shelf', tasks: [{ name: 'Repair it' }] };
    const { form, valueOf } = await open(
      [
        {
          title: 'First',
          items: [
            { name: 'a', type: text },
            { name: 'sum', type: formula, formula: 'cost + other' },
          ],
        },
        { title: 'Second', items: [{ name: 'cost', type: number }], ...onlyWhen('a', 'x') },
        { title: 'Third', items: [{ name: 'other', type: number }] },
      ],
      { data: { a: { value: 'x' }, cost: { ...cost }, other: { value: 10 } } },
    );
    await form.forceFieldUpdate({ name: 'a', type: text }, 'y');
    // Hiding the second page empties the members of `cost`, and the formula counts the missing
    // number as nothing: 0 + 10 = 10. Once the page is back, the sum is 500 + 10 = 510.
    expect([form.currentData['cost'], valueOf('sum')]).toEqual([{ value: null, comments: null, tasks: null }, 10]);
    await form.forceFieldUpdate({ name: 'a', type: text }, 'x');
    expect([form.currentData['cost'], valueOf('sum')]).toEqual([cost, 510]);
  });

  it('end when two questions take each other away', async () => {
    // `a` needs `b` to be `x` and `b` needs `a` to be `x`. Changing one hides the other, which in
    // turn hides the first, so the update must stop by itself and not go round forever.
    const data = { a: { value: 'x' }, b: { value: 'x' }, c: { value: '' } };
    const { form } = await open(
      [
        { name: 'a', type: text, ...onlyWhen('b', 'x') },
        { name: 'b', type: text, ...onlyWhen('a', 'x') },
        { name: 'c', type: text },
      ],
      { data },
    );
    await form.forceFieldUpdate({ name: 'a', type: text }, 'y');
    expect(form.currentData).toMatchObject({ b: { value: null } });
  });

  it('count that were typed a moment before', async () => {
    const debounce = { debounce: 5000 } as object;
    const { form, valueOf } = await open([{ name: 'a', type: text, ...debounce }]);
    await type(form, 'a', 'last words');
    // With a pause of 5000 ms the field has not reported the text yet. `getData` must fetch it, or
    // the last words would be missing from what is saved.
    expect(valueOf('a')).toBeUndefined();
    expect(await form.getData()).toEqual({ a: { value: 'last words' } });
  });

  it('show what a hook has put back once the field is left', async () => {
    // The hook undoes the change: the key makes `LYON!`, and the hook stores `LYON` again. The
    // stored value is then the same as before, so the input must be corrected without a difference
    // between old and new value to rely on.
    const onChange = (_: unknown, data: Record<string, unknown>) => void (data['a'] = { value: 'LYON' });
    const { form } = await open([{ name: 'a', type: text, onChange: onChange }], { data: { a: { value: 'LYON' } } });
    await type(form, 'a', '!');
    const input = form.getFieldByCode('a')?.shadowRoot?.querySelector('input');
    await userEvent.keyboard('{Tab}');
    await vi.waitFor(() => expect(input?.value).toBe('LYON'));
  });

  it('follow from each other', async () => {
    const total = { name: 'total', type: formula, formula: 'a * 2' };
    const { form, valueOf, events } = await open([{ name: 'a', type: number }, total]);
    await type(form, 'a', '7');
    await vi.waitFor(() => expect(valueOf('total')).toBe(14));
    // The typed number and the formula, 7 * 2 = 14, both change, but the caller hears of it once.
    expect(events['dataChanged']).toHaveLength(1);
    expect((form.getFieldByCode('total') as { value?: unknown }).value).toBe(14);
  });

  it('to “Yes or no” can be “No” in whatever form was designed, such as a card of a board', async () => {
    // The two questions differ in `category`, which `designed` has and `setting` lacks. That
    // decides whether the checkbox offers a button for “No”.
    const box = { type: T('checkbox'), title: 'Is it lit?' };
    const designed = { ...box, name: 'lit', category: FieldCategory.mostused, required: true };
    const { form } = await open([designed, { ...box, name: 'setting' }], { suffix: '' });
    const noOf = (name: string) =>
      (form.getFieldByCode(name) as Element | undefined)?.shadowRoot?.querySelector<HTMLElement>('.no');
    await vi.waitFor(() => expect(noOf('lit')).toBeTruthy());
    // Null also proves that the field was drawn: for a missing field `noOf` would give undefined,
    // and the check would fail.
    expect(noOf('setting')).toBeNull();
    noOf('lit')?.click();
    // The suffix is empty, so the answer stands directly under its name. The untouched `setting`
    // adds no key.
    await vi.waitFor(() => expect(form.currentData).toEqual({ lit: false }));
  });

  it('of the wrong form stay until somebody changes them', async () => {
    const { form } = await open([{ name: 'a', type: number }], { data: { a: { value: ['a', 'list'] } } });
    // A number field cannot show a list. Opening the form and asking for its data must still
    // return the list unchanged.
    expect(await form.getData()).toEqual({ a: { value: ['a', 'list'] } });
  });

  it('that nobody has given are no work to lose', async () => {
    const { form, valueOf } = await open([{ name: 'a', type: text }]);
    // `answersItself` marks a field that reports a value without the user doing anything. The
    // event below is the one that fields send for a real answer.
    const film = Object.assign(form.getFieldByCode('a')!, { answersItself: true });
    film.dispatchEvent(new CustomEvent('inputChanged', { detail: true, bubbles: true, composed: true }));
    // The value is stored like others, but it does not make the form dirty.
    expect([valueOf('a'), await form.isDirty()]).toEqual([true, false]);
  });

  it('are not told by forms that stand inside a question', async () => {
    const { form, events } = await open([{ name: 'a', type: text }]);
    // The event bubbles and is composed, so one from a form inside a question would reach the
    // listeners of the outer form and look like its own change. The outer form must hold it back.
    form.getFieldByCode('a')?.dispatchEvent(new CustomEvent('dataChanged', { detail: 'a task', bubbles: true, composed: true }));
    expect(events['dataChanged']).toEqual([]);
  });
});

describe('What is wrong', () => {
  it('never hangs on a question that is hidden, readonly or unknown', async () => {
    // All four questions are required and empty, yet only `a` can be answered, so it alone may
    // make the form invalid.
    const must = { type: text, required: true };
    const { form } = await open([
      { name: 'a', ...must },
      { name: 'hidden', ...must, ...onlyWhen('a', 'x') },
      { name: 'readonly', ...must, readonly: true },
      { name: 'future', type: T('hologram'), required: true },
    ]);
    expect([form.validity, form.answers.state.invalid]).toEqual([false, ['a']]);
    // The unknown type is drawn as a placeholder, so the question is not silently dropped.
    expect(form.renderRoot.querySelectorAll('zux-form-unknown')).toHaveLength(1);
    await form.forceFieldUpdate({ name: 'a', type: text }, 'y');
    expect(form.validity).toBe(true);
  });

  it('never hangs on what cannot be shown, until it is there after all', async () => {
    const { form, events } = await open([{ name: 'film', type: text, required: true }]);
    // With `true` the required field reports that its content is missing, and the form becomes
    // valid. With `false` the content is there after all, and the empty field makes the form
    // invalid again.
    for (const detail of [true, false]) {
      form.getFieldByCode('film')?.dispatchEvent(new CustomEvent('contentMissing', { detail, bubbles: true, composed: true }));
      await vi.waitFor(() => expect(events['formValidityChanged']?.at(-1)).toBe(detail));
    }
  });

  it('is marked once a field is left, not while it is filled in', async () => {
    const { form } = await open([
      { name: 'a', type: email },
      { name: 'b', type: text },
    ]);
    const isMarked = () => form.wrong.marked.has('a');
    await type(form, 'a', 'lyon');
    await vi.waitFor(() => expect(form.validity).toBe(false));
    // The answer is already invalid here, but `WrongFields.judge` holds the mark back while the
    // field is being filled in.
    expect(isMarked()).toBe(false);
    await form.getFieldByCode('b')?.setFocus?.();
    // Leaving the field sets the mark after the delay `PRESS`, so the check has to wait.
    await vi.waitFor(() => expect(isMarked()).toBe(true));
    // The text is added to `lyon`, which makes a complete address. A good answer removes the mark
    // at once, without the field being left.
    await type(form, 'a', '@marigold.example');
    await vi.waitFor(() => expect([form.validity, isMarked()]).toEqual([true, false]));
  });

  it.each(['web', 'mobile'] as const)('is found on another page too (%s)', async (layout) => {
    // Only question 28 of 30 is required. It lies far below the edge of the form, so it has to be
    // scrolled to and not just focused.
    const many = Array.from({ length: 30 }, (_, index) => ({ name: `q${index}`, type: text, required: index === 28 }));
    const { form } = await open(
      [
        { title: 'A', items: many },
        { title: 'B', items: [{ name: 'b', type: text }] },
      ],
      {},
      layout,
    );
    await form.goToSlide(1);
    expect(form.activeIndex).toBe(1);
    await form.focusInvalidField(true);
    // The search begins on the page that is shown. `B` has nothing invalid, so the form must turn
    // back to page 0 before it can focus the field.
    expect([form.activeIndex, form.failedSubmission]).toEqual([0, ['q28']]);
    const wrong = form.getFieldByCode('q28');
    await vi.waitFor(() => expect(wrong?.matches(':focus-within')).toBe(true));
    const { top, bottom } = wrong?.getBoundingClientRect() ?? { top: 0, bottom: 0 };
    const frame = form.getBoundingClientRect();
    // The whole field must lie inside the form. Focus alone would not prove that it can be seen.
    expect([top > frame.top, bottom < frame.bottom]).toEqual([true, true]);
  });
});

describe('Pages', () => {
  const pages = ['a', 'b', 'c'].map((name): FormPage => ({ title: name, items: [{ name, type: text }] }));
  // The middle page is hidden until `a` is `x`, which makes page numbers and positions differ.
  const withHidden = [pages[0], { ...pages[1], condition: [onlyWhen('a', 'x').condition].flat() }, pages[2]] as FormPage[];

  it.each(['web', 'mobile'] as const)(
    'are counted by number, shown by position, and stay when others come (%s)',
    async (layout) => {
      const { form, events } = await open(withHidden, { showRecap: true }, layout);
      expect(form.activeIndex).toBe(0);
      await form.goToSlide(2);
      // Visible are the recap, page 0 and page 2, so page 2 stands at position 2. Its number and
      // its position happen to agree.
      expect([form.activeIndex, events['slideChanged']]).toEqual([
        2,
        [expect.objectContaining({ index: 2, isSummaryPage: false })],
      ]);
      await form.forceFieldUpdate({ name: 'a', type: text }, 'x');
      // Page 1 has appeared before the open page. The page shown is still number 2, but its
      // position moves from 2 to 3.
      expect([form.pages.shown, form.activeIndex]).toEqual([2, 3]);
      await form.onSlidePrevious();
      expect(form.pages.shown).toBe(1);
    },
  );

  it('are seen when they are open, although the slider did not turn at once', async () => {
    const { form } = await open(pages, {}, 'mobile');
    const slider = await vi.waitUntil(() => form.renderRoot.querySelector<ZuxIonSlides>('zux-ion-slides:defined'));
    await slider.lockSwipes(true);
    // The first call of `lockSwipes` does nothing, so the slider stays locked at the first attempt
    // to turn it. Later calls reach the real method, and the form must notice the difference and
    // try again.
    vi.spyOn(slider, 'lockSwipes').mockResolvedValueOnce();
    await form.goToSlide(1);
    // Compares the index of the form with that of the slider, because the form could claim a page
    // that the slider does not show.
    expect([form.activeIndex, await slider.getActiveIndex()]).toEqual([1, 1]);
  });

  it('do not jump back when somebody chooses another one while the first still slides in', async () => {
    const { form, events } = await open(pages, {}, 'mobile');
    await vi.waitUntil(() => form.renderRoot.querySelector('zux-ion-slides:defined'));
    // The second call starts before the first slide has arrived. The last choice wins, and the
    // page in between is not reported.
    await Promise.all([form.goToSlide(1, true), form.goToSlide(2, true)]);
    expect([form.pages.shown, events['slideChanged']?.length]).toEqual([2, 1]);
    await Promise.all([form.goToSlide(0, true), form.goToSlide(2, true)]);
    // The user ends where he began, on page 2, so the number of events stays at one.
    expect([form.pages.shown, events['slideChanged']?.length]).toEqual([2, 1]);
  });

  it('that are locked do not open', async () => {
    // `lockIndex` has an entry for each page number; here page 1 is locked, so the form stays on
    // page 0.
    const { form } = await open(pages, { lockIndex: [false, true, false] });
    await form.goToSlide(1);
    expect(form.pages.shown).toBe(0);
  });

  it('of a quiz wait until the answer was judged', async () => {
    const asked = [{ title: 'a', items: [{ name: 'a', type: text, answer: 'Lyon' }] }, ...pages.slice(1)] as FormPage[];
    const { form, events } = await open(asked, { formType: 'lesson', lessonType: 'quizz', showAnswers: true });
    await type(form, 'a', 'Lyon');
    await form.onSlideNext();
    // The first call only reports the answer and stays on page 0, so that the caller can judge it.
    expect([form.pages.shown, events['slideAnswered']]).toMatchObject([0, [{ index: 0, data: { value: 'Lyon' } }]]);
    // `true` says that the answer was judged, and the form goes on.
    await form.onSlideNext(true);
    expect(form.pages.shown).toBe(1);
    // The second page has no question.
    await form.onSlideNext();
    // The item on this page has no `answer` to compare with, so one call is enough and no further
    // `slideAnswered` follows.
    expect([form.pages.shown, events['slideAnswered']?.length]).toEqual([2, 1]);
  });

  it('of what was answered stand one below the other, without what was not', async () => {
    const data = { a: { value: 'Lyon' }, c: { value: 'Nice' } };
    const { form } = await open(pages, { data, forceReadonly: true });
    // The names come from more than one page, as the pages are stacked. `b` has no answer and
    // therefore no input element.
    expect(names(form)).toEqual(['a', 'c']);
    // An opened document counts as an answer, but readers lose nothing by leaving.
    form.inputElements[0]!.el.dispatchEvent(new CustomEvent('inputChanged', { detail: true, bubbles: true, composed: true }));
    expect([await form.isDirty(), form.hasChanges]).toEqual([false, false]);
  });
});

it('Who is named in a text stands beside it, and comes back with it', async () => {
  const field = { name: 't', type: FormFieldType.textarea, allowMention: true };
  const { form } = await open([field], { data: {} });
  const mentions = [{ id: 'ann', content: '@Ann' }];
  const input = await vi.waitUntil(() => form.inputElements[0]?.el);
  const report = (name: string, detail: unknown) =>
    input.dispatchEvent(new CustomEvent(name, { detail, bubbles: true, composed: true }));
  // The mentions arrive before the text, so storing the text must not replace the object that
  // already holds them.
  report('mentionsChanged', { mentions });
  report('inputChanged', 'Ask @Ann');
  expect(form.currentData['t']).toEqual({ value: 'Ask @Ann', mentions });
  // The field gets the mentions back as a property, next to its value.
  await vi.waitFor(() => expect(input).toMatchObject({ mentions }));
});

it('What belongs to an earlier answer is not taken from the present one', async () => {
  const field = { name: 't', type: FormFieldType.textarea, allowMention: true };
  const answer = (id: string) => ({ t: { value: 'Ask @Ann', mentions: [{ id, content: '@Ann' }] } });
  const { form } = await open([field], { data: answer('today') });
  // The state is that of the present answer, while `data` holds the earlier one. With `isHistory`
  // the input must take its mentions from `data`, otherwise it would show `today`.
  const request = { field, data: answer('earlier'), state: form.answers.stateOf(field)!, inputIndex: 0, readonly: true };
  const earlier = await mount(renderInput(form, { ...request, isHistory: true }) as TemplateResult);
  expect(earlier).toMatchObject({ mentions: [{ id: 'earlier' }] });
});

describe('Photos', () => {
  it('keep what belongs to them when recognition brings nothing but results', async () => {
    const field = { name: 'p', type: multiphotos };
    const data = { p: { value: ['1.jpg', '2.jpg'], extraData: { 0: { tags: ['shelf'] }, _geoloc: [[4.8, 45.7], null] } } };
    const { form } = await open([field], { data });
    // This update has no `value`. The photos must stay, and the extra data of photo 0 must be
    // merged: it keeps its tags and gains the drawings. The recognition results move into
    // `extraData`.
    await form.forceFieldUpdate(field, { extraData: { 0: { drawings: 'd' } }, imageRecognitionResults: ['ok'] });
    expect(form.currentData['p']).toEqual({
      value: ['1.jpg', '2.jpg'],
      extraData: { 0: { tags: ['shelf'], drawings: 'd' }, _geoloc: [[4.8, 45.7], null], imageRecognitionResults: ['ok'] },
    });
    const here = { ...form.currentData, _geolocSave: [4.8, 45.7] };
    // The saved place equals that of the first photo, so its distance is 0. The second photo has
    // no place, which gives null and not 0.
    expect(getExtraData(field, here, here)).toMatchObject({ distance: [0, null] });
  });

  it('have their drawings where all readers look for them', () => {
    const field = { name: 'p', type: photo };
    const data = { p: { value: '1.jpg' } };
    // `storeExtraData` writes under other names than it is given: `drawings` becomes `edit` and
    // `annotations` becomes `texts`, beside the value. `getExtraData` turns them back, so both
    // must change together.
    storeExtraData(field, { drawings: 'd', annotations: ['n'] }, data, '.value');
    expect(data).toEqual({ p: { value: '1.jpg', edit: 'd', texts: ['n'] } });
    expect(getExtraData(field, data, data)).toMatchObject({ drawings: 'd', annotations: ['n'] });
  });
});

it('A form whose code does not arrive says so when it opens, and again when such a page does', async () => {
  // `reportError` would raise an uncaught error in the page, which could fail the run although the
  // failed import is intended here.
  vi.spyOn(globalThis, 'reportError').mockImplementation(() => undefined);
  registerElements({ 'zux-form-toggle': () => Promise.reject(new Error('There is a newer client')) });
  const missing = vi.fn();
  document.addEventListener('codeMissing', missing);
  // The toggle stands on the second page, so opening the form does not need its code yet.
  const pages = [{ items: [{ name: 'a', type: text }] }, { items: [{ name: 'b', type: FormFieldType.toggle }] }];
  const { form } = await open(pages as FormPage[]);
  expect(missing).not.toHaveBeenCalled();
  await form.goToSlide(1);
  expect(missing).toHaveBeenCalledOnce();
  await open([{ name: 'b', type: FormFieldType.toggle }]);
  // This form needs the toggle on its first page, so the event comes at opening, without a change
  // of page.
  expect(missing).toHaveBeenCalledTimes(2);
  // Without a network loading again would not help, so only the question itself says that it is missing.
  const app = Object.assign(document.createElement('zux-app'), { isOffline: true });
  // The app element has to be in the document before the form opens, as it tells that there is no
  // network.
  document.body.append(app);
  const { form: cutOff } = await open([{ name: 'b', type: FormFieldType.toggle }]);
  app.remove();
  expect(cutOff.renderRoot.querySelector('zux-form-late')).not.toBeNull();
  // Still two: offline, the form shows `zux-form-late` and sends no event.
  expect(missing).toHaveBeenCalledTimes(2);
  // The new loader replaces the failing one and defines the element. A definition cannot be
  // undone, so `zux-form-toggle` exists for the tests that follow in this page.
  registerElements({ 'zux-form-toggle': async () => customElements.define('zux-form-toggle', class extends HTMLElement {}) });
  // After this notice the open form must try again and replace its placeholder without being
  // mounted anew.
  notifyUi('offline');
  await vi.waitUntil(() => cutOff.renderRoot.querySelector('zux-form-toggle'));
  // The listener is on the document, which outlives the mounted forms, so it has to be removed by
  // hand.
  document.removeEventListener('codeMissing', missing);
});

it('A form without a scrolling area asks its page to scroll', async () => {
  const { form, events } = await open([{ name: 'a', type: text }], { scrollable: false });
  await form.scrollToPoint(300);
  expect(events['scrollBy']).toEqual([300]);
});

it('A form that may be changed before its code has loaded asks all that it asks then', async () => {
  // Built by hand and not with `open`, because `answers.open` must be replaced before the form is
  // mounted.
  const form = document.createElement('zux-form-dynamic') as ZuxFormDynamic;
  const items = [{ name: 'town', type: text }] as FormQuestion[];
  Object.assign(form, { slides: [{ title: 'Page', items }], data: {}, forceReadonly: true, showRecap: false });
  // The real method is kept before the spy takes its place, so the replacement can still run it.
  const begin = form.answers.open.bind(form.answers);
  vi.spyOn(form.answers, 'open').mockImplementationOnce((data) => {
    begin(data);
    // The form begins as readonly, where a question without an answer is left out. The microtask
    // lifts that right after the answers were opened, before the form is ready.
    queueMicrotask(() => (form.forceReadonly = false));
  });
  await mount(
    html`
      <div>${form}</div>
    `,
    'web',
  );
  await vi.waitFor(() => expect(form.classList).toContain('hydrated'));
  // `town` is empty, so it is visible only if the form has worked out its questions again after
  // the change.
  expect(form.answers.stateOf(form.answers.questions[0]!)?.visible).toBe(true);
});

it('A comment that was typed a moment ago counts as a change', async () => {
  const { form } = await open([{ name: 'till', type: text, allowComments: true }], { suffix: '.value' });
  // The comment stands in the shadow root of this frame and is drawn after the button is pressed,
  // so the test has to wait for the frame, then for the comment.
  const frame = await vi.waitUntil(() => form.renderRoot.querySelector('zux-form-input-container'));
  await settled(frame);
  frame.shadowRoot!.querySelector<HTMLElement>('.footer button')!.click();
  const comment = await vi.waitUntil(() => frame.shadowRoot!.querySelector<ZuxField>('.comments.hydrated'));
  await comment.setFocus();
  // Opening and focusing the comment changes nothing yet.
  expect(await form.isDirty()).toBe(false);
  await userEvent.keyboard('Broken');
  // Asked right after the last key, without waiting, so `isDirty` must include text that the
  // comment field has not reported.
  expect(await form.isDirty()).toBe(true);
  expect(form.currentData).toMatchObject({ till: { comments: 'Broken' } });
});

it('The form of a record takes no comments and tasks, which would replace its answers', async () => {
  const footerIn = async (suffix: string) => {
    const { form } = await open([{ name: 'till', type: text, allowComments: true, allowTask: true }], { suffix });
    const frame = await vi.waitUntil(() => form.renderRoot.querySelector('zux-form-input-container'));
    await settled(frame);
    return frame.shadowRoot!.querySelectorAll('.footer button').length;
  };
  // With `.value` an answer is an object with room for comments and tasks, which gives two
  // buttons. With an empty suffix the plain value stands under the name, and an object with
  // comments would overwrite it, so there are none.
  expect([await footerIn('.value'), await footerIn('')]).toEqual([2, 0]);
});

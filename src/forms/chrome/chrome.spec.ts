/*
 * Mounts real forms in a browser and checks what surrounds their fields: footer buttons, workflow
 * actions, progress steps, the recap, waiting fields, history and the question before saving.
 * Tests build their pages with small helpers, let open mount the form, and then press buttons or
 * write answers. Many effects arrive later, so the tests poll with waitFor instead of reading at
 * once. The controllers for toasts, modals and alerts are added to the document before the step
 * that needs them.
 */
import { html } from 'lit';
import { page, userEvent } from 'vitest/browser';
import '@design-system/foundation/fields/zux-form-input';
import { FormFieldType } from '@helpers/field-types';
import '@design-system/foundation/fields/zux-form-input';
import '@design-system/foundation/overlays/zux-ion-alert-controller';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import '@design-system/foundation/overlays/zux-ion-toast-controller';
import { mount } from '@design-system/testing/mount';
import '@design-system/widgets/slides/zux-ion-slide';
import '@design-system/widgets/slides/zux-ion-slides';
import type { FormPage } from '../engine/form-options';
import '../engine/zux-form-dynamic';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';
import { getFooterButtons } from './footer-buttons';
import { saveForm } from './form-actions';
import { formChrome } from './form-chrome';
import { getworkflowButtonTextColors, offeredActions } from './workflow-footer';
import type { ZuxFormProgressIndicator } from './zux-form-progress-indicator';
import type { ZuxFormRecapStep } from './zux-form-recap-step';

const { text, selectbuttons } = FormFieldType;
/**
 * Each question is required, so a page without an answer counts as incomplete and affects the
 * buttons.
 */
const question = (name: string) => ({ name, type: text, required: true });
/**
 * pages('a', 'b') gives two pages titled A and B, each with one question named after it.
 */
const pages = (...names: string[]): FormPage[] => names.map((name) => ({ title: name.toUpperCase(), items: [question(name)] }));

/**
 * The settings are spread last, so a test can replace the three default pages or turn the recap
 * on. The form is moved to a page only after it is mounted.
 */
async function open(settings: object, page?: number): Promise<ZuxFormDynamic> {
  const form = Object.assign(document.createElement('zux-form-dynamic') as ZuxFormDynamic, {
    slides: pages('a', 'b', 'c'),
    showRecap: false,
    ...settings,
  });
  form.style.height = '400px';
  await mount(html`
    ${form}
  `);
  if (page !== undefined) await form.goToSlide(page);
  return form;
}

/**
 * Turns the buttons into one readable line, such as "GOBACK, ZUVEXANEXT (off)". Disabled goes
 * before grey, so a button that is both is reported as off.
 */
const shown = (form: ZuxFormDynamic): string =>
  getFooterButtons(form)
    .map(({ text: label, disabled, color }) => label + (disabled ? ' (off)' : color === 'stable-light' ? ' (grey)' : ''))
    .join(', ');

// One toast controller serves all tests here, and it is in the document before the first form
// opens.
beforeAll(() => void document.body.append(document.createElement('zux-ion-toast-controller')));

describe('The buttons below a form', () => {
  const lesson = { formType: 'lesson', showSave: true };
  const all = { a: '1', b: '2', c: '3' };
  // The same pages with a right answer for each question, which sets the checked quiz apart from
  // the one that merely informs.
  const quiz = pages('a', 'b', 'c').map((page) => ({ ...page, items: page.items.map((item) => ({ ...item, answer: '1' })) }));
  // The page is an index from 0, so 2 is the last of three. The expected line also fixes the order
  // of the buttons, and an empty line means that there are none.
  const cases: [name: string, settings: object, page: number, buttons: string][] = [
    ['on the way', {}, 0, 'ZUVEXANEXT'],
    ['at the end', { showSave: true, showPreview: true }, 2, 'PREVIEW, SUBMIT (grey)'],
    ['at the end, all answered', { showSave: true, data: all }, 2, 'SUBMIT'],
    ['nothing to send', {}, 2, ''],
    ['the later pages are locked', { showSave: true, lockIndex: [false, true, true] }, 0, 'SUBMIT (grey)'],
    ['with a way back', { formExtraOptions: { showBack: true } }, 1, 'GOBACK, ZUVEXANEXT (off)'],
    ['a wizard', { showWizard: true, data: all }, 1, 'GOBACK, ZUVEXANEXT'],
    ['a wizard ends', { showWizard: true, saveText: 'Create', data: all }, 2, 'GOBACK, Create'],
    ['a checked quiz', { ...lesson, lessonType: 'quizz', showAnswers: true, slides: quiz }, 1, 'CHECK (off)'],
    ['a checked quiz that informs', { ...lesson, lessonType: 'quizz', showAnswers: true, data: all }, 1, 'ZUVEXANEXT'],
    ['a quiz against time', { ...lesson, lessonType: 'timedquizz', showAnswers: true, data: all }, 1, 'ZUVEXANEXT'],
    ['a quiz ends', { ...lesson, lessonType: 'quizz' }, 2, 'SUBMIT (off)'],
    ['a document ends', { ...lesson, lessonType: 'document', data: all }, 2, 'GOBACK, FINISH'],
    ['a lesson is previewed', { formType: 'form-creator-preview-lesson', lessonType: 'quizz' }, 2, 'ZUVEXANEXT'],
    [
      'a workflow',
      { formType: 'workflow', currentWorkflowStep: { _id: 's', actions: [{ type: 'submit', text: 'Approve' }] } },
      2,
      'Approve (grey)',
    ],
  ];
  it.each(cases)('%s', async (_, settings, page, buttons) => {
    // The buttons are read once open has resolved, so they belong to the page that was asked for.
    expect(shown(await open(settings, page))).toBe(buttons);
  });

  // Leaves the last question open, presses twice, fills it in and presses twice again.
  it('ask for what is missing instead of sending it, and send once', async () => {
    const data: Record<string, unknown> = { a: '1', b: '2' };
    const form = await open({ showSave: true, data, chrome: formChrome }, 0);
    const saved = vi.fn();
    form.addEventListener('save', saved);
    // Calls the handler of the last button twice without waiting in between, as a quick double
    // press would. The buttons are fetched anew for each call, so they match the current state of
    // the form.
    const press = () => Promise.all([0, 1].map(() => getFooterButtons(form).at(-1)?.handler?.(new Event('click'))));
    await form.goToSlide(2);
    await press();
    // Nothing was sent, and the form names the one question that is still missing.
    expect([saved.mock.calls.length, form.failedSubmission]).toEqual([0, ['c']]);
    await form.forceFieldUpdate({ name: 'c', type: text, required: true }, '3');
    await press();
    // Two presses at once have led to a single save.
    expect(saved).toHaveBeenCalledOnce();
  });
});

describe('A step of a workflow', () => {
  it('offers what can become of it', () => {
    // Fills in the id that each step needs, so that the cases show nothing but the type and the
    // actions.
    const offered = (step: object) => offeredActions({ currentWorkflowStep: { _id: 's', ...step } });
    // A simple step offers all four actions, and a start step has no sendback. For the substep,
    // its single reject action is not offered, and submit is what remains.
    expect(offered({ type: 'simple' })).toEqual(['reject', 'sendback', 'reassign', 'submit']);
    expect(offered({ type: 'start' })).toEqual(['reject', 'reassign', 'submit']);
    expect(offered({ type: 'substep', actions: [{ type: 'reject' }] })).toEqual(['submit']);
    // Without a current step, the list of texts and colours still has its four entries, in this
    // order.
    expect(getworkflowButtonTextColors({ currentWorkflowStep: null }).map(({ key }) => key)).toEqual([
      'UNVALIDATED',
      'SENDBACK',
      'REASSIGN',
      'SUBMIT',
    ]);
  });
});

describe('The way through a form', () => {
  // The form has to update first, because it draws the indicator, and the indicator then needs its
  // own update before its buttons can be read. Without an indicator the result is an empty list.
  const steps = async (form: ZuxFormDynamic) => {
    await form.updateComplete;
    const indicator = form.renderRoot.querySelector<ZuxFormProgressIndicator>('zux-form-progress-indicator');
    await indicator?.updateComplete;
    return Array.from(indicator?.renderRoot.querySelectorAll('button') ?? []);
  };

  it('opens the page of a step, and skips what is hidden', async () => {
    const slides = pages('a', 'b', 'c');
    // Page b depends on the answer x to question a. Nothing has been answered, so b stays hidden.
    slides[1] = {
      ...slides[1]!,
      condition: [{ type: 'field', field: { name: 'a', type: selectbuttons }, operator: 'in', values: ['x'] }],
    };
    const form = await open({ slides, chrome: formChrome });
    // Two steps remain for the three pages, so the second button belongs to c.
    const [, last] = await steps(form);
    last?.click();
    // The index counts hidden pages too: the second step opens page 2, not page 1.
    await vi.waitFor(() => expect(form.pages.shown).toBe(2));
    expect((await steps(form)).map((step) => step.ariaCurrent)).toEqual([null, 'step']);
  });

  it('shows no mistake before the form was refused', async () => {
    const form = await open({ showSave: true, chrome: formChrome, data: { a: '1' } });
    const looks = async () => (await steps(form)).map((step) => step.firstElementChild?.className);
    // The class of the first element in each step tells how that step is marked.
    expect(await looks()).toEqual(['circle completed', 'circle open', 'circle open']);
    // Before this call the unanswered steps are merely open. Afterwards the same steps are
    // invalid, while the completed one is unchanged.
    await form.focusInvalidField(true);
    await vi.waitFor(async () => expect(await looks()).toEqual(['circle completed', 'circle invalid', 'circle invalid']));
  });

  it('begins with a recap of all pages', async () => {
    // Each entry pairs a user with a list of page titles, so ann belongs to page B alone.
    const form = await open({ showRecap: true, chrome: formChrome, sharedWith: [[{ username: 'ann' }, ['B']]] });
    const cards = Array.from(form.renderRoot.querySelectorAll<ZuxFormRecapStep>('zux-form-recap-step'));
    // Every page has a card, and those that are shared with nobody get an empty list of users.
    expect(cards.map(({ mainTitle, users }) => [mainTitle, users?.length])).toEqual([
      ['A', 0],
      ['B', 1],
      ['C', 0],
    ]);
    // A click on the second card leads to the page at index 1.
    cards[1]?.click();
    await vi.waitFor(() => expect(form.pages.shown).toBe(1));
  });
});

describe('Fields that wait', () => {
  // The fields tag and hint carry the same icon, so one button opens and closes both.
  const tag = { name: 'tag', type: text, icon: 'tag', secondary: true };
  const slides: FormPage[] = [
    { items: [question('name'), tag, { ...tag, name: 'hint' }, { name: 'code', type: text, advanced: true, required: true }] },
  ];
  // Lists the names of the inputs that are drawn at this moment, in order, which makes hidden
  // fields easy to notice.
  const inputs = (form: ZuxFormDynamic) => form.inputElements.map(({ name }) => name).join(' ');
  // Waits until the button exists, as it may be drawn some time after the form.
  const press = async (form: ZuxFormDynamic, label: string) => {
    await vi.waitFor(() => expect(form.renderRoot.querySelector(`[aria-label="${label}"]`)).toBeTruthy());
    form.renderRoot.querySelector<HTMLElement>(`[aria-label="${label}"]`)?.click();
  };

  // The icon first opens and closes both fields. Then tag gets an answer while they are closed, so
  // it appears by itself, and the next press brings hint back beside it.
  it('come and go with those of their icon, and stay with an answer', async () => {
    const form = await open({ slides });
    expect(inputs(form)).toBe('name');
    await press(form, 'TAG');
    await vi.waitFor(() => expect(inputs(form)).toBe('name tag hint'));
    await press(form, 'TAG');
    await vi.waitFor(() => expect(inputs(form)).toBe('name'));
    await form.forceFieldUpdate(tag, 'new');
    expect(inputs(form)).toBe('name tag');
    await press(form, 'TAG');
    await vi.waitFor(() => expect(inputs(form)).toBe('name tag hint'));
  });

  // The same data object is handed to the form and compared at the end, so the test sees what was
  // really written into it.
  it('are filled in in a dialog of their own, from which only their answers come back', async () => {
    const data: Record<string, unknown> = { name: 'Shelf' };
    await mount(html`
      <app-root class="web"><zux-ion-modal-controller></zux-ion-modal-controller></app-root>
    `);
    const form = await open({ slides, data });
    await press(form, 'ADVANCED');
    // A failed expectation inside waitFor means another try, so this waits for both the dialog and
    // its field. It gets up to ten seconds, since the dialog is loaded on demand.
    const dialog = await vi.waitFor(() => {
      const found = document.querySelector('zux-form-dynamic-dialog')?.shadowRoot?.querySelector('zux-form-dynamic');
      expect(found && inputs(found as ZuxFormDynamic)).toBe('code');
      return found as ZuxFormDynamic;
    }, 10_000);
    // Changes the form while the dialog is open, whose copy still says Shelf. If the whole copy
    // were written back, Window would be lost.
    data['name'] = 'Window';
    await dialog.forceFieldUpdate({ name: 'code', type: text }, 'A4');
    const [, save] = document.querySelector('zux-form-dynamic-dialog')!.shadowRoot!.querySelectorAll<HTMLElement>('zux-button');
    save?.click();
    // The new code has arrived, and the name that changed in the meantime is still there.
    await vi.waitFor(() => expect(data).toEqual({ name: 'Window', code: 'A4' }));
  });
});

// Only price allows history, and only the first of the two earlier entries has a price, so a
// single strip with a single square is expected.
it('Earlier answers are drawn beside their question, and lead to themselves', async () => {
  const slides: FormPage[] = [{ items: [{ ...question('price'), allowHistory: true }, question('name')] }];
  const history = [{ price: { value: '3' }, name: { value: 'x' }, missionRef: 'old' }, { missionRef: 'new' }];
  const form = await open({ slides, history, suffix: '.value' });
  // The listener is added before the click below, so the event cannot be missed.
  const shownId = new Promise((resolve) =>
    form.addEventListener('showHistory', (event) => resolve((event as CustomEvent).detail)),
  );
  const strips = () => Array.from(form.renderRoot.querySelectorAll('zux-form-history'));
  await vi.waitFor(() => expect(strips().map((strip) => strip.shadowRoot?.querySelectorAll('.square').length)).toEqual([1]));
  strips()[0]?.shadowRoot?.querySelector('button')?.click();
  // The event carries the missionRef of the entry that was pressed.
  expect(await shownId).toBe('old');
});

it('A form asks before it is sent while its photos are still being recognised', async () => {
  document.body.append(document.createElement('zux-ion-alert-controller'));
  const form = await open({ slides: pages('a'), data: { a: '1' } });
  const save = vi.fn();
  form.addEventListener('save', save);
  // waitUntil goes on until the list has a length, and then returns the inputs themselves.
  const [input] = await vi.waitUntil(() => form.inputElements.length && form.inputElements);
  // Puts the input into the waiting state by hand, so no photo has to be recognised.
  input!.el.isRecognising = true;
  // The save is started but not awaited yet, because it waits for an answer to the question.
  // Awaiting it before the click would leave the test hanging.
  const choose = async (name: string) => {
    const saving = saveForm(form);
    await userEvent.click(page.getByRole('button', { name }));
    await saving;
  };
  // Choosing to wait ends this attempt without a save event. The state of the input stays the
  // same, so the second attempt asks again, and going on then saves once.
  await choose('WAITFORRESULTS');
  expect(save).not.toHaveBeenCalled();
  await choose('GOONWITHOUTRESULTS');
  expect(save).toHaveBeenCalledOnce();
});

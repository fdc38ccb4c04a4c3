/*
 * Opens long forms and measures typing, conditions, validation and closing in them. The works
 * share one form, the last that was opened, so those that type, answer or validate need an opening
 * before them. Opening resolves on the form's own report that it has loaded, while the whole form
 * also waits for its remaining inputs. A shared counter varies the answers from call to call.
 */
import { registerElements } from '@design-system/element-registry';
import { FormFieldType } from '@helpers/field-types';
import '@design-system/foundation/fields/zux-form-input';
import { startLoadingAhead } from '@helpers/load-ahead';
import '@forms/choosing/zux-form-choice';
import '@forms/chrome/form-chrome';
import type { FormPage, FormQuestion } from '@forms/engine/form-options';
import '@forms/engine/zux-form-dynamic';
import type { ZuxFormDynamic } from '@forms/engine/zux-form-dynamic';
import '@forms/inputs/zux-form-text-area';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const { text, number, selectbuttons, email, formula } = FormFieldType;
/**
 * The order matters to the questions below. With index % 4, q0 is a text that can be typed into,
 * q1 is the choice on which the conditions depend, and q2 and q6 are the numbers in the formula.
 * Question 19 would be an email, but becomes a formula.
 */
const TYPES = [text, selectbuttons, number, email];
const VALUES = ['Yes', 'Partly', 'No'];

/** Half of the questions are required, every third has a condition, and ten are formulas. */
const question = (index: number): FormQuestion => ({
  name: `q${index}`,
  title: `Question ${index}`,
  type: index % 20 === 19 ? formula : TYPES[index % 4],
  values: VALUES,
  required: index % 2 === 0,
  ...(index % 20 === 19 && { formula: 'q2 + q6 * 2' }),
  ...(index % 3 === 2 && {
    condition: [{ type: 'field', field: { name: 'q1', type: selectbuttons }, operator: 'in', values: ['Yes'] }],
  }),
});
const pageOf = (count: number): FormPage[] => [
  { title: 'Visit', items: Array.from({ length: count }, (_, index) => question(index)) },
];

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'mobile';
root.style.cssText = 'display:block;position:relative;height:100vh';
registerElements({});
startLoadingAhead();
let form: ZuxFormDynamic;

function open(count: number): Promise<void> {
  // Yes to q1 meets the conditions, so the questions that depend on it are visible from the start.
  const data = { q1: { value: 'Yes' } };
  const settings = { slides: pageOf(count), data, suffix: '.value', showRecap: false, showSave: true };
  form = Object.assign(document.createElement('zux-form-dynamic') as ZuxFormDynamic, settings);
  // The listener is added before the form enters the page, as loading may begin at that moment.
  const hasLoaded = new Promise<void>((resolve) => form.addEventListener('formHasLoaded', () => resolve(), { once: true }));
  root.replaceChildren(form);
  return hasLoaded.then(nextFrame);
}

/**
 * The form reports that it has loaded before all its inputs need to exist. This waits for as many
 * inputs as there are visible questions; hidden ones are left out of the count.
 */
async function openWhole(count: number): Promise<void> {
  await open(count);
  const visible = form.answers.questions.filter((field) => form.answers.stateOf(field)?.visible).length;
  while (form.inputElements.length < visible) await nextFrame();
}

/** How many inputs of the form are drawn anew during `work`. */
async function countDrawn(work: () => Promise<void>): Promise<number> {
  // A set, so that an input with many changes counts once.
  const drawn = new Set<Element>();
  const observers = form.inputElements.map(({ el }) => {
    const observer = new MutationObserver(() => drawn.add(el));
    // An observer does not see into nested shadow roots, so each input gets its own, placed on its
    // shadow root if it has one.
    observer.observe(el.shadowRoot ?? el, { subtree: true, childList: true, attributes: true, characterData: true });
    return observer;
  });
  await work();
  // Redrawing may follow the report of the change, and disconnecting drops changes not yet
  // delivered, so a frame passes first.
  await nextFrame();
  observers.forEach((observer) => observer.disconnect());
  return drawn.size;
}

/**
 * Replaces the whole value in one step, with its last character as the key pressed, and resolves
 * when the form tells that its data have changed.
 */
async function type(name: string, value: string): Promise<void> {
  const input = form.getFieldByCode(name)?.shadowRoot?.querySelector('input');
  if (!input) throw new Error('The form must be open');
  const told = new Promise((resolve) => form.addEventListener('dataChanged', resolve, { once: true }));
  input.value = value;
  input.dispatchEvent(new InputEvent('input', { data: value.at(-1) ?? '', inputType: 'insertText', bubbles: true }));
  await told;
}

/**
 * Makes each typed text differ from the last, as in Lyon 0 and Lyon 1. Its odd and even values
 * also switch q1 between Yes and No.
 */
let typed = 0;
export const works: Works = {
  first: () => open(200),
  whole: () => openWhole(200),
  async change() {
    await type('q0', `Lyon ${typed++}`);
    await nextFrame();
  },
  drawnByKey: () => countDrawn(() => type('q0', `Lyon ${typed++}`)),
  async showsAndHides() {
    const field = form.answers.find('q1');
    if (field) await form.forceFieldUpdate(field, typed++ % 2 ? 'Yes' : 'No');
    await nextFrame();
  },
  async validate() {
    form.answers.judge();
    form.wrong.highlight();
    await nextFrame();
  },
  async openAndClose(times = 1) {
    // Each opening pushes the former form out of the page, and the last one is removed below. The
    // variable still holds that last form, which weighs the same after 3 openings as after 30.
    for (let time = 0; time < times; time++) await open(60);
    root.replaceChildren();
    await nextFrame();
  },
};

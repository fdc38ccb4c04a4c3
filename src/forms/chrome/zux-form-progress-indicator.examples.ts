/*
 * Shows the row of steps both on its own and inside a complete form. The bare examples feed the
 * indicator fixed step data, while the form examples go through one helper that builds a form
 * element, lays the settings of the example over common defaults and places it in a box of fixed
 * height. The three overlay controllers are rendered beside that form, and the pages are shared by
 * the form examples, so a change to them shows in each one.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import { FormFieldType as T } from '@helpers/field-types';
import '@design-system/foundation/overlays/zux-action-sheet-controller';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import '@design-system/foundation/overlays/zux-ion-toast-controller';
import type { FormPage } from '../engine/form-options';
import '../engine/zux-form-dynamic';
import { formChrome } from './form-chrome';
import type { FormStep } from './form-steps';
import './zux-form-progress-indicator';

const steps: FormStep[] = [
  { title: 'Arrival', valid: true, validityPercentage: 100 },
  { title: 'The window', valid: null, validityPercentage: 40 },
  { title: 'In the store', valid: null, validityPercentage: 0 },
];
/**
 * Fourteen steps in mixed states: indexes 0 to 4 are valid at 100, index 5 is refused at 0, index
 * 7 is undecided at 60, and the others are undecided at 0. The current step of the example is
 * index 7, so the partly filled circle is also the current one.
 */
const long = Array.from({ length: 14 }, (_, index): FormStep => ({
  title: `Aisle ${index + 1}`,
  valid: index < 5 || (index === 5 ? false : null),
  validityPercentage: index < 5 ? 100 : index === 7 ? 60 : 0,
}));
/**
 * Parallel to the steps by index: 10 to 13 are locked, which are the last four of the fourteen.
 */
const locks = long.map((_, index) => index > 9);

/** The pages of an example form. */
const pages: FormPage[] = [
  {
    title: 'Arrival',
    description: 'Before the store opens',
    items: [{ name: 'lights', type: T.selectbuttons, title: 'Are all lights on?', values: ['Yes', 'No'], required: true }],
  },
  {
    title: 'The window',
    items: [
      {
        name: 'installed',
        type: T.selectbuttons,
        title: 'Is the window display installed?',
        values: ['Yes', 'Partly', 'No'],
        required: true,
      },
      { name: 'missing', type: T.textarea, title: 'What is still missing?', required: true },
    ],
  },
  { title: 'In the store', items: [{ name: 'comment', type: T.text, title: 'Comment' }] },
];
const form = (settings: object, height = 520) => {
  // The values are set as properties, so arrays and objects arrive unchanged. The settings come
  // last and therefore win: the workflow example replaces the slides with only the third page.
  const element = Object.assign(document.createElement('zux-form-dynamic'), {
    slides: pages,
    suffix: '.value',
    data: { installed: { value: 'Partly' } },
    showSave: true,
    chrome: formChrome,
    ...settings,
  });
  return html`
    <zux-ion-toast-controller></zux-ion-toast-controller>
    <zux-ion-modal-controller></zux-ion-modal-controller>
    <zux-action-sheet-controller></zux-action-sheet-controller>
    <div style="position:relative;height:${height}px;border-radius:8px;overflow:hidden;background:var(--surface)">${element}</div>
  `;
};

export default examples('zux-form-progress-indicator', {
  'On the way': () => html`
    <zux-form-progress-indicator displayMode="icon" .steps=${steps} .currentStep=${1}></zux-form-progress-indicator>
  `,
  'Many pages, one refused, some locked': () => html`
    <zux-form-progress-indicator
      displayMode="icon"
      .steps=${long}
      .currentStep=${7}
      .lockIndex=${locks}
    ></zux-form-progress-indicator>
  `,
  'A wizard': () => html`
    <zux-form-progress-indicator class="success" size="small" .steps=${steps} .currentStep=${1}></zux-form-progress-indicator>
  `,
  'A form with its recap': () => form({ formType: 'mission', timer: 600 }),
  'A form without': () => form({ formType: 'mission', showRecap: false }),
  'A form with a way back': () => form({ showRecap: false, formExtraOptions: { showBack: true } }),
  'A step of a workflow': () =>
    form({ showRecap: false, formType: 'workflow', slides: pages.slice(2), currentWorkflowStep: { _id: 's', type: 'simple' } }),
  'All done': () => html`
    <zux-form-progress-indicator isCompleted .steps=${steps}></zux-form-progress-indicator>
  `,
});

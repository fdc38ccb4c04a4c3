/*
 * Registers two groups of sample number pickers for display: steppers with minus and plus, and
 * fields that offer a list. The stepper samples differ in size, type and state, while the list
 * samples differ in their bounds and value. The list opens as a modal, so the second group renders
 * a modal controller next to its fields.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import './zux-form-number-picker';

/**
 * Fields of different widths wrap here and keep their own height, so a message below one does not
 * stretch the others.
 */
const row = (content: unknown) => html`
  <div style="display:flex;flex-wrap:wrap;align-items:start;gap:16px">${content}</div>
`;

/**
 * Numbers are bound with .value, as a property, so they arrive as numbers. The invalid sample
 * holds 7 with min 0 and step 6: 7 / 6 is not whole, so 7 is no step.
 */
export default examples('zux-form-number-picker', {
  'Minus and plus': () =>
    row(html`
      <zux-form-number-picker use-buttons min="0" .value=${3}></zux-form-number-picker>
      <zux-form-number-picker use-buttons size="medium" type="primary" min="0" .value=${12}></zux-form-number-picker>
      <zux-form-number-picker use-buttons size="small" .value=${6}></zux-form-number-picker>
      <zux-form-number-picker use-buttons disabled .value=${6}></zux-form-number-picker>
      <zux-form-number-picker
        use-buttons
        invalid
        min="0"
        stepAmount="6"
        invalidMessage="MIN_AND_STEP_VALUES"
        .value=${7}
      ></zux-form-number-picker>
    `),
  'From a list': () => html`
    <zux-ion-modal-controller></zux-ion-modal-controller>
    <div style="display:grid;gap:16px;max-width:480px">
      <zux-form-number-picker aria-label="Visitors" .value=${128}></zux-form-number-picker>
      <zux-form-number-picker aria-label="Baskets" min="5" max="8"></zux-form-number-picker>
      <zux-form-number-picker aria-label="Steps" max="1000000" .value=${500000}></zux-form-number-picker>
      <zux-form-number-picker readonly .value=${128}></zux-form-number-picker>
    </div>
  `,
});

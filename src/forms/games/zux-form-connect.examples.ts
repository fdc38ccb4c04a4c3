/*
 * Shows the pairing game twice: once open, with four pairs to find, and once read-only with a
 * given answer.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import './zux-form-connect';

export default examples('zux-form-connect', {
  'Pairs to find': () => html`
    <zux-form-connect
      .values=${[
        ['Coffee', 'Lamp', 'Card', 'Paint'],
        ['Filter papers', 'Bulb', 'Stamp', 'Brush'],
      ]}
    ></zux-form-connect>
  `,
  // Only the pair of coffee and filter papers matches the answer; the other two have swapped
  // partners, so right and wrong marks can both be seen.
  Answered: () => html`
    <zux-form-connect
      readonly
      .values=${[
        ['Coffee', 'Lamp', 'Card'],
        ['Filter papers', 'Bulb', 'Stamp'],
      ]}
      .answer=${[
        ['Coffee', 'Filter papers'],
        ['Lamp', 'Bulb'],
        ['Card', 'Stamp'],
      ]}
      .value=${[
        ['Coffee', 'Filter papers'],
        ['Lamp', 'Stamp'],
        ['Card', 'Bulb'],
      ]}
    ></zux-form-connect>
  `,
});

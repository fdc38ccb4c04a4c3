/*
 * Shows the switch with a text beside it, on and off, smaller, disabled and readonly, and then the
 * switch alone. Examples without a value are drawn as off. The switches without a header carry an
 * `aria-label`, as no visible text names them.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-form-toggle';

export default examples('zux-form-toggle', {
  'On and off': () => html`
    <div style="display:grid;gap:8px;max-width:360px">
      <zux-form-toggle header="Tell the team when it is sent" .value=${true}></zux-form-toggle>
      <zux-form-toggle header="Show the answers of last year beside those of today"></zux-form-toggle>
      <zux-form-toggle header="Only on weekdays" size="medium" .value=${true}></zux-form-toggle>
      <zux-form-toggle header="Closed today" disabled .value=${true}></zux-form-toggle>
      <zux-form-toggle header="Readonly" readonly .value=${true}></zux-form-toggle>
    </div>
  `,
  'The switch alone': () => html`
    <zux-form-toggle aria-label="Sound" .value=${true}></zux-form-toggle>
    <zux-form-toggle aria-label="Vibration"></zux-form-toggle>
  `,
});

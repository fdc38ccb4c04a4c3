/*
 * Shows the range field empty with limits from 0 to 200, then holding 20 and 60, both editable and
 * readonly.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-form-range';

export default examples('zux-form-range', {
  'From and to': () => html`
    <div style="display:grid;gap:16px;max-width:400px">
      <zux-form-range min="0" max="200"></zux-form-range>
      <zux-form-range .value=${[20, 60]}></zux-form-range>
      <zux-form-range readonly .value=${[20, 60]}></zux-form-range>
    </div>
  `,
});

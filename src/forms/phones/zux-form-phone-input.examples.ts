/*
 * Shows the phone field in four states, one below the other: empty, with a French number, in
 * medium size with a German one, and read-only, where the number is a link.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-form-phone-input';

export default examples('zux-form-phone-input', {
  'Empty, of two countries, and to be read': () => html`
    <div style="display:grid;gap:16px;max-width:400px">
      <zux-form-phone-input></zux-form-phone-input>
      <zux-form-phone-input .value=${'+33612345678'}></zux-form-phone-input>
      <zux-form-phone-input size="medium" .value=${'+4915112345678'}></zux-form-phone-input>
      <zux-form-phone-input readonly .value=${'+33612345678'}></zux-form-phone-input>
    </div>
  `,
});

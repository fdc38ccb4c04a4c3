/*
 * Shows the e-mail address field empty, with an address marked as wrong, and readonly.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-form-emailreport';

/**
 * The second entry has a space and no domain; the readonly example leaves it out.
 */
const value = ['ida@marigold.example', 'region north@'];

export default examples('zux-form-emailreport', {
  'Empty, with a wrong address, and to read': () => html`
    <div style="display:grid;gap:16px;max-width:480px">
      <zux-form-emailreport showUsers></zux-form-emailreport>
      <zux-form-emailreport showUsers invalid .value=${value}></zux-form-emailreport>
      <zux-form-emailreport readonly .value=${value.slice(0, 1)}></zux-form-emailreport>
    </div>
  `,
});

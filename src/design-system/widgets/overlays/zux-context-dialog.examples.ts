/*
 * Shows the box with `position: static`, so that it takes its place in the page without a control.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-context-dialog';

export default examples('zux-context-dialog', {
  'Options below a control': () => html`
    <zux-context-dialog style="position:static;width:16rem">
      <div style="padding:16px">Opened after March</div>
    </zux-context-dialog>
  `,
});

/*
 * Shows the footer around one button; the inner div brings the side padding, which the footer's
 * own styles leave out.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../foundation/components/zux-button';
import './zux-ion-footer';

export default examples('zux-ion-footer', {
  'With the next step': () => html`
    <zux-ion-footer>
      <div style="padding:12px 16px"><zux-button class="full-width" color="app-color">Start</zux-button></div>
    </zux-ion-footer>
  `,
});

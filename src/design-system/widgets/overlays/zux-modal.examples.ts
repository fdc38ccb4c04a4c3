/*
 * Shows the modal in a box of fixed height, with a scrolling body and a last child that the modal
 * itself moves into its footer slot.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../foundation/components/zux-button';
import './zux-modal';

export default examples('zux-modal', {
  'A page with its footer': () => html`
    <div style="height:24rem">
      <zux-modal heading="Summer window display" scroll-enabled has-footer>
        <p style="padding:0 16px">From outside, the whole window, no reflections.</p>
        <footer><zux-button color="app-color">Next</zux-button></footer>
      </zux-modal>
    </div>
  `,
});

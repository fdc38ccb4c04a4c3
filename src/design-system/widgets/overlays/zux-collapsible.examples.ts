/*
 * Shows two sections, one closed as by default and one that starts open because `collapsed` is
 * false.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-collapsible';

export default examples('zux-collapsible', {
  'Closed and open': () => html`
    <div style="max-width:20rem">
      <zux-collapsible header="Opening hours" icon="time">Monday to Saturday, 10:00 to 20:00</zux-collapsible>
      <zux-collapsible header="Contact" .collapsed=${false}>Camille Roux</zux-collapsible>
    </div>
  `,
});

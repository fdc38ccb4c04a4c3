/*
 * Shows a selected entry with a count and no icon, and one with a long title whose count of 0
 * stays hidden.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import './zux-card-menu';

export default examples('zux-card-menu', {
  Entries: () => html`
    <zux-card-menu class="selected" .entry=${{ title: 'Planograms', count: 12 }}></zux-card-menu>
    <zux-card-menu
      .entry=${{ icon: 'store', title: 'Stores of the region Lyon and Alps that opened in spring', count: 0 }}
    ></zux-card-menu>
  `,
});

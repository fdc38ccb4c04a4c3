/*
 * Shows tiles on a grid of twelve columns: one flat tile across the full width, then two square
 * ones side by side, the first with a coloured icon circle, the second coloured as a whole.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-tile';

export default examples('zux-tile', {
  'On a grid of twelve columns': () => html`
    <div style="display:grid;grid-template-columns:repeat(12,1fr);gap:.5rem;max-width:24rem">
      <zux-tile layout="layout12x3" text="Opening hours" icon="calendar"></zux-tile>
      <zux-tile layout="layout6x6" text="Photos" icon="photo" iconBackgroundColor="app-color" iconColor="light"></zux-tile>
      <zux-tile layout="layout6x6" text="Requests" icon="request" backgroundColor="app-color"></zux-tile>
    </div>
  `,
});

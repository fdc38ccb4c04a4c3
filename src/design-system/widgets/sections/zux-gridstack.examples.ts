/*
 * Shows one layout twice, as a plain grid for readers and as one that can be rearranged.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-gridstack';

/**
 * Two halves of six columns share the first four rows, and `c` spans all twelve below them.
 */
const config = [
  { id: 'a', x: 0, y: 0, w: 6, h: 4 },
  { id: 'b', x: 6, y: 0, w: 6, h: 4 },
  { id: 'c', x: 0, y: 4, w: 12, h: 2 },
];
/**
 * Each slot name must equal an id in `config`.
 */
const widgets = config.map(
  ({ id }) => html`
    <div slot=${id} style="padding:16px;border-radius:8px;background:var(--surface);box-shadow:var(--card-shadow)">
      <span class="draggable">⠿</span>
      ${id.toUpperCase()}
    </div>
  `,
);

export default examples('zux-gridstack', {
  'For readers': () => html`
    <zux-gridstack static .config=${config}>${widgets}</zux-gridstack>
  `,
  'For editors': () => html`
    <zux-gridstack .config=${config}>${widgets}</zux-gridstack>
  `,
});

/*
 * Three demo scenes for the badge, each a function that returns a template. `row` lays the badges
 * out in one wrapping line, so that differences in height and alignment show.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-badge';

const row = (content: unknown) => html`
  <div style="display:flex;flex-wrap:wrap;align-items:center;gap:8px">${content}</div>
`;

export default examples('zux-badge', {
  // The text "99+" has three characters, which is enough to turn the default circle into an oval.
  Counts: () =>
    row(
      ['3', '12', '99+'].map(
        (text) => html`
          <zux-badge text=${text}></zux-badge>
        `,
      ),
    ),
  'Sizes and colours': () =>
    row(
      ['extra-small', 'small', 'medium', 'large'].map(
        (size) => html`
          <zux-badge text="5" size=${size}></zux-badge>
          <zux-badge text="5" size=${size} color="app-color"></zux-badge>
        `,
      ),
    ),
  'A dot, and nothing new any more': () =>
    row(html`
      <zux-badge shape="dot"></zux-badge>
      <zux-badge text="4" inactive></zux-badge>
    `),
});

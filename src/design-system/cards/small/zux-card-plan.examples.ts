/*
 * Shows the plan card with all its optional parts and with a heading alone, one above the other.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import './zux-card-plan';

/**
 * The SVG has to be encoded: a bare `#` in its colours would begin the URL's fragment and cut the
 * picture short.
 */
const picture = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 3"><path fill="#7577ff" d="M0 0h4v3H0z"/><path fill="#fcae49" d="M0 3 2 1l2 2z"/></svg>')}`;
const tagElements = [{ innerHTML: 'Archived', color: 'stable' }];

export default examples('zux-card-plan', {
  'With and without a picture': () => html`
    <div style="display:grid;gap:16px">
      <zux-card-plan .entry=${{ imgSrc: picture, heading: 'Welcome to the shop', tagElements }}></zux-card-plan>
      <zux-card-plan .entry=${{ heading: 'The spring collection' }}></zux-card-plan>
    </div>
  `,
});

/*
 * Shows two tiles side by side, one with a picture under its title and one without, where the
 * folder icon stands in and the long title has to wrap.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import './zux-card-image';

const picture = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 3"><path fill="#7577ff" d="M0 0h4v3H0z"/><path fill="#fcae49" d="M0 3 2 1l2 2z"/></svg>')}`;

export default examples('zux-card-image', {
  Tiles: () => html`
    <div style="display:grid;grid-template-columns:repeat(2,10rem);gap:8px">
      <zux-card-image .entry=${{ imgSrc: picture, title: 'Shop windows' }}></zux-card-image>
      <zux-card-image .entry=${{ title: 'A tile without a picture but with a very long name' }}></zux-card-image>
    </div>
  `,
});

/*
 * Shows one small tile for each way the cell can be drawn: a person with a story, a person with a
 * long name, a picture with a play sign and a menu, and an icon with its title.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import type { CardEntry } from '../card-entry';
import './zux-card-cell';

/**
 * The drawing is encoded because a bare # in its colours would end the data address early.
 */
const picture = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 3"><path fill="#7577ff" d="M0 0h4v3H0z"/><path fill="#fcae49" d="M0 3 2 1l2 2z"/></svg>')}`;
const user = { _id: 'u3', firstName: 'Samira', lastName: 'Belkacem' };
/**
 * The columns are 5.5rem wide, so the long first name has to be cut with an ellipsis.
 */
const cells: CardEntry[] = [
  { user, avatarParams: { hasStoryToView: true } },
  { user: { ...user, _id: 'u9', firstName: 'Maximiliane-Josefina' } },
  { imgSrc: picture, mediaIcons: [{ name: 'play' }], actions: [{ text: 'Delete', handler: () => undefined }] },
  { icon: 'store', title: 'Lyon Part-Dieu' },
];

export default examples('zux-card-cell', {
  'People, pictures, things': () => html`
    <div style="display:grid;grid-template-columns:repeat(auto-fill,5.5rem);gap:16px">
      ${cells.map(
        (entry) => html`
          <zux-card-cell .entry=${entry}></zux-card-cell>
        `,
      )}
    </div>
  `,
});

/*
 * Sample cards for the coloured list row: request forms, running missions and cards side by side.
 * Each is wrapped in a padded surface with a shadow, which the row is given here from outside.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import type { CardEntry } from '../card-entry';
import './zux-card-list-color';

/**
 * Any class given also makes the wrapper as wide as its content, so that the horizontal cards can
 * stand next to each other.
 */
const card = (entry: CardEntry, className = '') => html`
  <div
    style="${className ? 'width:max-content;' : ''}margin-bottom:8px;padding:12px;border-radius:8px;background:var(--surface);box-shadow:var(--card-shadow)"
  >
    <zux-card-list-color class=${className} .entry=${entry}></zux-card-list-color>
  </div>
`;
/**
 * Has a `subHeading` but no `heading`, and a description long enough to show how the row copes
 * with it.
 */
const repair: CardEntry = {
  subHeading: 'Repair request',
  iconTopLeft: 'settings',
  color: '#d44333',
  subHeadingDescription: 'For everything that is broken, leaks or makes a noise: shelves, doors, fridges, lights',
};
const order: CardEntry = { subHeading: 'Posters and price rails', iconTopLeft: 'image', color: '#276ef1' };

/**
 * The second mission has no colour and a progress of 0, the two values most easily mistaken for
 * missing data.
 */
export default examples('zux-card-list-color', {
  'Forms to start a request with': () => [card(repair), card(order)],
  'Missions on their way': () => [
    card({
      heading: 'Shelf share: coffee',
      color: '#3aa76d',
      iconTopLeft: 'product',
      progress: 40,
      subHeadingDescription: 'Aisle 4',
      tagElements: [{ innerHTML: 'In progress', color: 'success' }],
    }),
    card({ heading: 'A mission without a colour, whose title is far too long for one line', progress: 0 }),
  ],
  'Side by side': () => html`
    <div style="display:flex;gap:8px">${card(order, 'horizontal')} ${card(repair, 'horizontal')}</div>
  `,
});

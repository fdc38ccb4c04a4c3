/*
 * Shows the sticky card as news, as a locked course, as a plan and with one further type,
 * 'badges'. The `card` helper passes the entry as a property, since an object would become plain
 * text in an attribute.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import './zux-card-sticky';

const user = { _id: 'u1', firstName: 'Camille', lastName: 'Roux' };
const badge = { text: 'To read', icon: 'luxury-glasses', color: 'danger', position: { top: true, left: true } };
const card = (type: string, entry: object, width = '16rem') => html`
  <zux-card-sticky type=${type} style="width:${width}" .entry=${entry}></zux-card-sticky>
`;

export default examples('zux-card-sticky', {
  // The fullest entry: markup in the title, a corner badge and a menu action.
  News: () =>
    card('feeds', {
      title: 'The <b>spring</b> window, as it looks from the street',
      subheadings: ['Yesterday'],
      postedBy: 'Camille Roux',
      user,
      mediaBadges: [badge],
      secondaryActionSheet: [{ text: 'Delete' }],
    }),
  'A course that is still locked': () => card('courses', { title: 'At the till', isLocked: true, isBookmarked: true }),
  'A plan': () => card('plans', { title: 'Your first weeks', subheadings: ['12 lessons'] }),
  'Anything else': () => card('badges', { category: 'OFFER', title: 'Two for one', buttonText: 'See it' }),
});

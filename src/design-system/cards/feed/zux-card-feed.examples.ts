/*
 * Shows the card of a post in two states made from the same data: complete, and with
 * showBottomActionsOnly, for which regionsOf drops the body regions. The second state spreads the
 * post into a new object, so the first stays unchanged.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import type { CardEntry } from '../card-entry';
import './zux-card-feed';

const post: CardEntry = {
  heading: 'Clément Bernard',
  user: { firstName: 'Clément', lastName: 'Bernard' },
  subheadings: ['2 hours ago'],
  groups: ['Marigold Stores'],
  description: '<b>The new window goes up this week.</b> The parcels arrive until noon.',
  tags: ['window'],
  icons: [{ icon: 'heart', color: 'danger' }],
  isLikedByMe: true,
  topActions: [{ text: '24 likes' }],
};

export default examples('zux-card-feed', {
  'A post': () => html`
    <zux-card-feed .entry=${post}></zux-card-feed>
  `,
  'That waits for its release': () => html`
    <zux-card-feed .entry=${{ ...post, showBottomActionsOnly: true }}></zux-card-feed>
  `,
});

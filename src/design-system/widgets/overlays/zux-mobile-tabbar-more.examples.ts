/*
 * Fills the page with seven menu entries, a tinted tile and a recently opened store. Each part
 * stays within the limit, so none of them scrolls sideways or has a "see all" button.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-mobile-tabbar-more';

/**
 * The label is the icon's name with a capital, so "calendar" becomes "Calendar". The second entry,
 * "courses", carries a badge with 3.
 */
const entries = ['calendar', 'courses', 'leaderboard', 'questions', 'chat', 'folder', 'chart'].map((icon, index) => ({
  icon,
  text: icon.charAt(0).toUpperCase() + icon.slice(1),
  notif: index === 1 ? 3 : undefined,
}));

export default examples('zux-mobile-tabbar-more', {
  'Entries, tiles and what was opened last': () => html`
    <zux-mobile-tabbar-more
      .items=${entries}
      .tiles=${[{ title: 'Opening hours', icon: 'time', backgroundColor: 'info' }]}
      .recentItems=${[{ text: 'Lyon Part-Dieu', icon: 'store' }]}
    ></zux-mobile-tabbar-more>
  `,
});

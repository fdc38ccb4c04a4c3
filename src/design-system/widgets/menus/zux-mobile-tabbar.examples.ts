/*
 * Shows the tab bar once with as many items as it has room for, and once with one more, so that
 * the last tab becomes the button for the rest.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../foundation/overlays/zux-action-sheet-controller';
import './zux-mobile-tabbar';

/**
 * The values of `notif` differ in type, but each draws the same dot in the bar.
 */
const items = [
  { icon: 'home', text: 'Home' },
  { icon: 'mission', text: 'Missions', notif: true },
  { icon: 'feed', text: 'News', notif: 2 },
  { icon: 'chat', text: 'Chats' },
  { icon: 'folder', text: 'Documents', notif: 3 },
  { icon: 'note', text: 'Notes' },
];

/**
 * With six items four keep a tab, so activeIndex 5 marks the last tab, which opens the sheet.
 */
export default examples('zux-mobile-tabbar', {
  'Five tabs': () => html`
    <zux-action-sheet-controller></zux-action-sheet-controller>
    <zux-mobile-tabbar .items=${items.slice(0, 5)} activeIndex="1"></zux-mobile-tabbar>
  `,
  'More than there is room for': () => html`
    <zux-mobile-tabbar .items=${items} activeIndex="5"></zux-mobile-tabbar>
  `,
});

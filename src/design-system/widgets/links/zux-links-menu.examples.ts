/*
 * Shows the menu twice with the same items: once as a plain list, and once with a marked row.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-links-menu';
import type { LinksMenuItem } from './zux-links-menu';

/**
 * One item for each case: plain, with a subtitle, a switch, a row without an arrow, and a hidden
 * one. `selectedIndex="1"` below means Settings.
 */
const items: LinksMenuItem[] = [
  { title: 'Personal', icon: 'user' },
  { title: 'Settings', icon: 'settings', subtitle: 'English' },
  { title: 'Dark theme', icon: 'darkmode', type: 'toggle', checked: true },
  { title: 'Version', icon: 'info', subtitle: '1.0', clickable: false },
  { title: 'Not for everybody', isVisible: () => false },
];

export default examples('zux-links-menu', {
  'Rows and a switch': () => html`
    <zux-links-menu style="max-width:480px" .items=${items}></zux-links-menu>
  `,
  'Beside what it opens': () => html`
    <zux-links-menu style="max-width:320px" profileSummary selectedIndex="1" .items=${items}></zux-links-menu>
  `,
});

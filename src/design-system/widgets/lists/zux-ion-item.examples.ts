/*
 * Shows rows in a list, with an avatar before the text and a tag behind it, and then single rows
 * that set their own lines and states.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../foundation/components/zux-icon';
import '../zux-avatar';
import '../zux-tag';
import './zux-ion-item';
import './zux-ion-list';

/**
 * Title and text name no slot, so both land in the flexible middle between avatar and tag.
 */
const row = (title: string, text: string, tag: string) => html`
  <zux-ion-item>
    <zux-avatar slot="start" icon="store" frame="square" color="app-color"></zux-avatar>
    <b>${title}</b>
    <div style="font-size:14px;opacity:.7">${text}</div>
    <zux-tag slot="end" color="app-color">${tag}</zux-tag>
  </zux-ion-item>
`;

/**
 * The disabled row has no list around it and no lines of its own, so it falls back to a 0.55px
 * line that starts at --spacing-16.
 */
export default examples('zux-ion-item', {
  'In a list': () => html`
    <zux-ion-list>
      ${row('Summer window display', 'Until 18:00', 'Today')} ${row('Price labels, aisle 4', 'Until 20:00 · 40 %', 'In progress')}
      ${row('Weekly cold-chain check', 'Until tomorrow, 9:00', 'To do')}
    </zux-ion-list>
  `,
  'Full lines, none, disabled, selected': () => html`
    <zux-ion-item lines="full">A line from edge to edge</zux-ion-item>
    <zux-ion-item lines="none">No line</zux-ion-item>
    <zux-ion-item disabled>
      Cannot be used
      <button slot="end">Open</button>
    </zux-ion-item>
    <zux-ion-item lines="none" class="selected">Chosen</zux-ion-item>
  `,
});

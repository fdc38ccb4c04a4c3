/*
 * Shows the same three rows in lists that differ in their lines.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-ion-item';
import './zux-ion-list';
import type { ItemLines } from './zux-ion-list';

/**
 * The attribute inset gives the list its margin and background; it is independent of the lines
 * value 'inset'.
 */
const list = (lines: ItemLines) => html`
  <zux-ion-list inset lines=${lines}>
    ${['Dairy', 'Fresh bread', 'Honey and jam'].map(
      (name) => html`
        <zux-ion-item>${name}</zux-ion-item>
      `,
    )}
  </zux-ion-list>
`;

export default examples('zux-ion-list', {
  'Lines from the words on': () => list('inset'),
  'Lines from edge to edge': () => list('full'),
  'No lines': () => list('none'),
});

/*
 * Shows three tags in one row, where a spacing of 8 becomes a gap of 8 / 16 = 0.5rem.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-items';
import './zux-tag';

export default examples('zux-items', {
  'Eight pixels apart': () => html`
    <zux-items spacing="8">
      <zux-tag color="danger">Late</zux-tag>
      <zux-tag color="light-orange">Today</zux-tag>
      <zux-tag>To do</zux-tag>
    </zux-items>
  `,
});

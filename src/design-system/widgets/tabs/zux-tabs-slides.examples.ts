/*
 * Shows four titles, one of them long enough to meet the width limit, starting with the second
 * because `initialIndex` is 1.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-tabs-slides';

const tabs = ['To treat', 'Reduced today, to be sold before the evening', 'Withdrawn', 'Sold'].map((title) => ({ title }));

export default examples('zux-tabs-slides', {
  'The second in the middle': () => html`
    <zux-tabs-slides initialIndex="1" .tabs=${tabs}></zux-tabs-slides>
  `,
});

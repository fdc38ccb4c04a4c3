/*
 * Shows one card with an icon, a heading and a line below it, at a limited width.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-recap-link';

export default examples('zux-recap-link', {
  'To a mission': () => html`
    <zux-recap-link
      style="max-width:480px"
      icon="mission"
      heading="Summer window display"
      subheading="9 answers, 2 photos"
    ></zux-recap-link>
  `,
});

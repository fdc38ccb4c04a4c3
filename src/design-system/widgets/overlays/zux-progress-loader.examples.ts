/*
 * Shows the loader at 60 percent; the transform makes the box the frame for fixed positioning, so
 * the loader covers just this box.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-progress-loader';

export default examples('zux-progress-loader', {
  'An update on its way': () => html`
    <div style="position:relative;height:20rem;transform:translate(0)">
      <zux-progress-loader logo="./assets/tenants/marigold/assets/logo/default.svg" .progress=${60}></zux-progress-loader>
    </div>
  `,
});

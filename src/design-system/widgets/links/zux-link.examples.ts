/*
 * Shows `zux-link` in its three sizes, with an icon in the `start` slot, and disabled. The import
 * of `./zux-link` is what registers the element; without it the tags would stay plain unknown
 * elements.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../foundation/components/zux-icon';
import './zux-link';

export default examples('zux-link', {
  'Sizes, with an icon, disabled': () => html`
    <div style="display:grid;gap:16px;justify-items:start">
      <zux-link href="https://example.com" size="small">Terms of use</zux-link>
      <zux-link href="https://example.com">Terms of use</zux-link>
      <zux-link href="https://example.com" size="large">
        <zux-icon slot="start" name="document"></zux-icon>
        Terms of use
      </zux-link>
      <zux-link href="https://example.com" disabled>Terms of use</zux-link>
    </div>
  `,
});

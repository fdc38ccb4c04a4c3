/*
 * Shows zux-loader in its three sizes with a text, and as a veil over a block. The block is
 * positioned, since an `absolute` loader fills its nearest positioned ancestor.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-loader';

export default examples('zux-loader', {
  // `text` takes a key, which the loader translates itself.
  Sizes: () => html`
    ${['small', 'medium', 'large'].map(
      (size) => html`
        <zux-loader size=${size} text="LOADING"></zux-loader>
      `,
    )}
  `,
  'Over a block': () => html`
    <div style="position:relative;height:120px;padding:16px;border-radius:8px;background:var(--surface)">
      What stands below stays readable.
      <zux-loader class="absolute backdrop"></zux-loader>
    </div>
  `,
});

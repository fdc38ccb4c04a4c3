/*
 * Draws three values as barcodes; the last, "é", can't be written as one, so its place stays
 * blank.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-barcode';

export default examples('zux-barcode', {
  'Barcodes of products': () => html`
    <div style="display:flex;flex-wrap:wrap;gap:16px">
      ${['3017620422003', 'MARIGOLD-42', 'é'].map(
        (value) => html`
          <zux-barcode style="width:12rem;height:6rem" value=${value}></zux-barcode>
        `,
      )}
    </div>
  `,
});

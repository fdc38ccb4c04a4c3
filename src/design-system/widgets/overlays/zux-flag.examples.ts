import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-barcode';
import './zux-flag';

export default examples('zux-flag', {
  Shapes: () => html`
    <div style="display:flex;gap:16px;align-items:center">
      ${(['square', 'rectangular', 'circle'] as const).map((shape) =>
        ['FR', 'en', 'JP'].map(
          (country) => html`
            <zux-flag country=${country} shape=${shape} has-shadow></zux-flag>
          `,
        ),
      )}
    </div>
  `,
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

/*
 * Shows the sales field twice with the same entries, once to edit and once readonly with a period.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import type { SalesEntry } from './sales';
import './zux-form-products-sales';

/**
 * The first value is 7 times 9.9, which is 69.3. The second entry has no count, weight or value,
 * so both fields also show a product without sales figures.
 */
const entries: SalesEntry[] = [
  {
    productRef: 'blend',
    product: { _id: 'blend', title: 'House blend', reference: '3760123000007', price: 9.9, tags: ['Coffee'] },
    count: 7,
    weight: 2,
    value: 69.3,
  },
  { productRef: 'mug', product: { _id: 'mug', title: 'Mug', color: 'Blue', price: 12 } },
];

export default examples('zux-form-products-sales', {
  'What was sold, to change and to read': () => html`
    <div style="display:grid;gap:24px;max-width:480px">
      <zux-form-products-sales unit="EUR" isUnitCurrency .value=${entries}></zux-form-products-sales>
      <zux-form-products-sales
        readonly
        unit="EUR"
        isUnitCurrency
        .startDate=${'2026-03-01'}
        .endDate=${'2026-03-31'}
        .value=${entries}
      ></zux-form-products-sales>
    </div>
  `,
});

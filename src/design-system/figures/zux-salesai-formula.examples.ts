/*
 * Shows the formula once with a store in which the rule fails and once without a store. The second
 * example spreads the first item and overrides two fields, so a change to the item reaches both.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import type { SalesFormula } from './zux-salesai-formula';
import './zux-salesai-formula';

/**
 * "Rye loaf" appears twice by design: high in the pattern, none in the store named.
 */
const item: SalesFormula = {
  underperforming_store: '12 - Lyon Bellecour',
  underperforming_sku: 'Rye loaf',
  underperforming_quantity: '0 - No sales (quantity)',
  pattern_without_underperforming_stores_sales_quantities: [
    { sku: 'Chestnut honey', quantity: '2 - Medium sales (quantity)' },
    { sku: 'Rye loaf', quantity: '3 - High sales (quantity)' },
    { sku: 'Comté, 18 months', quantity: '3 - High sales (quantity)' },
  ],
};

export default examples('zux-salesai-formula', {
  'A rule and the store in which it fails': () => html`
    <zux-salesai-formula .item=${item}></zux-salesai-formula>
  `,
  'Without a conclusion': () => html`
    <zux-salesai-formula
      .item=${{ ...item, underperforming_store: undefined, underperforming_sku: 'Baguette' }}
    ></zux-salesai-formula>
  `,
});

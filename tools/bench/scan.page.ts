/*
 * Measures how soon a scanned code puts its product into the value of a catalogue field with
 * 10,000 products. `scan` sends the code as an event of the inner barcode element, then watches
 * the field's value; the field and the counter live on between runs.
 */
import '@design-system/foundation/components/zux-app';
import type { Product } from '@forms/goods/basket';
import '@forms/goods/zux-form-catalog';
import type { ZuxFormCatalog } from '@forms/goods/zux-form-catalog';
import type { Works } from './page';

const PRODUCTS = 10_000;

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'mobile';
const products: Product[] = Array.from({ length: PRODUCTS }, (_, at) => ({
  _id: `p${at}`,
  title: `Product ${at}`,
  reference: String(3_760_123_000_000 + at),
  price: (at % 90) / 10,
}));
const field = Object.assign(document.createElement('zux-form-catalog') as ZuxFormCatalog, { products });
root.append(field);
let scanned = 0;

export const works: Works = {
  /** Milliseconds from reading a code until its product is in the basket. */
  async scan() {
    // 7919 shares no factor with 10,000, so no product comes twice within 10,000 scans: 0, 7919,
    // 5838 and so on. A product already in the basket would end the wait below at once.
    const product = products[(scanned++ * 7919) % PRODUCTS];
    if (!product) throw new Error('There is no product');
    const detail = product.reference;
    await field.updateComplete;
    const start = performance.now();
    field.shadowRoot?.querySelector('zux-form-barcode')?.dispatchEvent(new CustomEvent('inputChanged', { detail }));
    // Yields to microtasks only, so that no frame or timer adds to the time.
    while (!(field.value as Record<string, number> | undefined)?.[product._id]) await Promise.resolve();
    await field.updateComplete;
    return performance.now() - start;
  },
};

/*
 * Checks the arithmetic of sold units directly and the sales field as a mounted element. The
 * helpers build entries with predictable ids, titles and a price of 2.5, so the expected sums can
 * be worked out by hand. The tests of the field act through its shadow root, by a click or by
 * events like those of its inner fields, wait until it has settled and then read its value back.
 * What was mounted is removed after each test.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import { type SalesEntry, listedEntries, totalOf, withCount } from './sales';
import './zux-form-catalog';
import './zux-form-products-sales';
import type { ZuxFormProductsSales } from './zux-form-products-sales';

/**
 * The extra fields are spread last, so a test can replace even the product or its reference.
 */
const entry = (number: number, more: SalesEntry = {}): SalesEntry => ({
  productRef: `p${number}`,
  product: { _id: `p${number}`, title: `Product ${number}`, price: 2.5 },
  ...more,
});
/**
 * Numbers start at 0: a length of 11 gives p0 to p10.
 */
const many = (length: number): SalesEntry[] => Array.from({ length }, (_, index) => entry(index));

describe('Sales', () => {
  afterEach(unmountAll);

  // Ten entries are still a short list, for which the selection does not matter. At eleven only p3
  // is left.
  it('list ten products, of more those that were chosen', () => {
    const lengths = [many(10), many(11)].map((entries) => listedEntries(entries, ['p3']).length);
    expect(lengths).toEqual([10, 1]);
  });

  // Three units at 2.5 come to 7.5 in a currency and to 3 in pieces. A negative count is raised to
  // 0 first, so its value is 0 too.
  it.each([
    [3, true, 7.5],
    [3, false, 3],
    [-1, true, 0],
  ])('%d units, of a currency: %s, come to %d', (count, isCurrency, value) => {
    expect(withCount(entry(1), count, isCurrency)).toMatchObject({ count: Math.max(count, 0), value });
  });

  it('count by the weight of each product in the total alone', async () => {
    // Only the array is frozen: a field that replaced an item in it would throw, while a change
    // within an entry would go unnoticed.
    const value = Object.freeze([entry(1, { weight: 2, count: 1, value: 2.5 }), entry(2)]);
    const field = await mount<ZuxFormProductsSales>(html`
      <zux-form-products-sales unit="EUR" isUnitCurrency .value=${value as SalesEntry[]}></zux-form-products-sales>
    `);
    await userEvent.click(field.shadowRoot!.querySelector('button[aria-label="MORENUMBER Product 1"]')!);
    await settled(field);
    // One press takes the count from 1 to 2, worth 2 * 2.5 = 5. The weight of 2 only shows in the
    // total, 5 * 2 = 10, and the untouched entry adds 0.
    expect(field.value?.map(({ count, value: sum }) => [count, sum])).toEqual([[2, 5], [undefined, undefined]]); // prettier-ignore
    expect(totalOf(field.value ?? [])).toBe(10);
    expect(field.shadowRoot!.querySelector('.total')?.textContent).toContain('10');
  });

  it('list what was sold, where the products are not given', async () => {
    const field = await mount<ZuxFormProductsSales>(html`
      <zux-form-products-sales allowAdd isUnitCurrency></zux-form-products-sales>
    `);
    await vi.waitFor(() => expect(field.shadowRoot!.querySelector('zux-form-catalog')?.shadowRoot).toBeTruthy());
    const choose = async (chosen: unknown) => {
      const picker = field.shadowRoot!.querySelector('zux-form-catalog')!.shadowRoot!.querySelector('zux-form-autocomplete')!;
      // The event has to be composed to leave the shadow root of the catalogue.
      picker.dispatchEvent(new CustomEvent('inputChanged', { detail: chosen, bubbles: true, composed: true }));
      await settled(field);
    };
    const [jar, tin] = [1, 2].map((number) => entry(number).product);
    await choose([jar, tin]);
    expect(field.value?.map(({ productRef, value }) => [productRef, value])).toEqual([['p1', 2.5], ['p2', 2.5]]); // prettier-ignore
    await choose([tin]);
    // The detail is the whole choice, so leaving p1 out of it takes p1 out of the value.
    expect(field.value?.map(({ productRef }) => productRef)).toEqual(['p2']);
  });

  it('drop from a long list what was taken out of it, and begin with what was counted', async () => {
    const value = many(12).map((each, index) => (index < 2 ? withCount(each, 5, false) : each));
    const field = await mount<ZuxFormProductsSales>(html`
      <zux-form-products-sales unit="pieces" .value=${value}></zux-form-products-sales>
    `);
    await vi.waitFor(() => expect(field.shadowRoot!.querySelector('zux-form-catalog')?.shadowRoot).toBeTruthy());
    const listed = () => Array.from(field.shadowRoot!.querySelectorAll('section strong'), ({ textContent }) => textContent);
    expect(listed()).toEqual(['Product 0', 'Product 1']);
    const catalog = field.shadowRoot!.querySelector('zux-form-catalog')!;
    catalog.dispatchEvent(new CustomEvent('inputChanged', { detail: { p1: 1, p3: 1 }, bubbles: true, composed: true }));
    await settled(field);
    // The 5 pieces of p0 left with it. Those of p1 stay, and p3 was shown without a count, so it
    // adds 0.
    expect([listed(), totalOf(field.value ?? [])]).toEqual([['Product 1', 'Product 3'], 5]);
  });
});

/*
 * Covers the price check from its two pure helpers up to the whole field. The field is fed with
 * recognised prices or through its dialog, and the tests compare its value, its extra data and
 * what it draws. Alert and modal controllers are mounted first where a test opens such an overlay.
 */
import { html } from 'lit';
import { registerElements } from '@design-system/element-registry';
import { modals } from '@design-system/foundation/overlays/controllers';
import '@design-system/foundation/overlays/zux-ion-alert-controller';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import type { HostBridge } from '@helpers/host-bridge';
import { getDelta, readPrice } from './price-check';
import './zux-form-price-check';
import type { ZuxFormPriceCheckComponent } from './zux-form-price-check';

// An empty loader suffices, as no test looks inside the entity cards.
beforeAll(() => registerElements({ 'zux-entity': () => Promise.resolve() }));
afterEach(unmountAll);

// From 8 to 9 is 12.5 %, rounded to 13. A catalogue price of 0 gives 0 instead of a division by
// zero.
it.each([
  [10, 12, 20],
  [10, 9, -10],
  [0, 9, 0],
  [8, 9, 13],
])('compares %d in the catalogue with %d in the store: %d %%', (catalogue, store, delta) => {
  expect(getDelta(catalogue, store)).toBe(delta);
});

// The last separator is the decimal one, so "1.299,90" loses its point and becomes 1299.9.
it.each([
  ['12,90 €', 12.9],
  ['1 299.90', 1299.9],
  ['1.299,90', 1299.9],
  ['none', undefined],
])('reads "%s"', (text, price) => expect(readPrice(text)).toBe(price));

it('records recognised prices of known products, and keeps them until somebody confirms that they go', async () => {
  const products = [
    { _id: 'tea', title: 'Tea', shortdescription: 'TEA', price: 10 },
    { _id: 'jam', title: 'Jam', shortdescription: 'JAM', price: 5 },
  ];
  await mount(html`
    <zux-ion-alert-controller></zux-ion-alert-controller>
  `);
  const extras: unknown[] = [];
  const field = await mount<ZuxFormPriceCheckComponent>(html`
    <zux-form-price-check
      required
      .products=${products}
      @extraDataChanged=${({ detail }: CustomEvent) => extras.push(detail)}
    ></zux-form-price-check>
  `);
  // The field is required and still empty, so the check fails.
  expect(await field.check()).toBe(false);
  // The keys are matched with `shortdescription`. JAM was found without a price and is recorded as
  // 0; SOAP belongs to no product and is dropped.
  await field.updateValues({ TEA: { price: 12 }, JAM: {}, SOAP: { price: 3 } });
  await settled(field);
  expect([field.value, field.validity]).toEqual([{ tea: 12, jam: 0 }, true]);
  expect(extras.at(-1)).toMatchObject({ perfs: { tea: { price: 12, edited: false }, jam: { price: 0 } } });
  expect([...field.renderRoot.querySelectorAll('.toolbar > div')].map(({ className }) => className)).toEqual([
    'success',
    'danger',
  ]);
  // A reader in another region has other products.
  field.products = null;
  await settled(field);
  // Both rows survive without the product list, because they are drawn from what was recorded.
  expect(field.renderRoot.querySelectorAll('article')).toHaveLength(2);
  const correct = vi.spyOn(field, 'editProduct').mockResolvedValue();
  field.renderRoot.querySelector<HTMLElement>('.edit')!.click();
  // There is no `shortdescription` in this product: it is rebuilt from the record, with the
  // catalogue price of 10.
  expect(correct).toHaveBeenCalledWith({ _id: 'tea', title: 'Tea', price: 10 });
  // Not awaited, because it waits for the answer to the alert that is given below.
  void field.clearProduct(products[0]!);
  const refuse = await vi.waitUntil(() => document.querySelector('zux-alert')?.shadowRoot?.querySelector<HTMLElement>('.danger'));
  refuse.click();
  expect(field.value).toEqual({ tea: 12, jam: 0 });
});

it('takes a price in the currency that the user reads, and keeps it in that of the company', async () => {
  // Rates are relative to the euro, the company's currency, while the user reads pounds.
  const currencies = [
    { _id: 'EUR', symbol: '€', rate: 1 },
    { _id: 'GBP', symbol: '£', rate: 0.86 },
  ];
  const session = { currencies, tenant: { currency: 'EUR' }, user: { currency: { _id: 'GBP' } } };
  const host = Object.assign(document.createElement('zux-app') as HTMLElement & HostBridge, { getSession: () => session });
  document.body.append(host);
  const tea = { _id: 'tea', title: 'Tea', price: 7.7 };
  await mount(html`
    <zux-ion-modal-controller></zux-ion-modal-controller>
  `);
  const field = await mount<ZuxFormPriceCheckComponent>(html`
    <zux-form-price-check .products=${[tea]}></zux-form-price-check>
  `);
  // The first round starts without a price. The second finds the stored one, which must come back
  // as 7.49 in pounds.
  for (const price of [undefined, 7.49]) {
    // The promise is kept and awaited after the dialog was dismissed; awaiting it here would block
    // the test.
    const asked = field.onOpenScanner(tea);
    const dialog = await vi.waitUntil(() => document.querySelector('zux-form-price-dialog.hydrated'));
    expect(dialog).toMatchObject({ price, sign: '£' });
    await modals.dismiss({ price: 7.49 });
    await asked;
    await settled(field);
    // Stored in euros, about 8.71. Against 7.70 in the catalogue that is 13 % more, the same as
    // 7.49 against 6.62 in pounds.
    expect(field.value).toEqual({ tea: 7.49 / 0.86 });
    expect(field.renderRoot.querySelector('.toolbar')?.textContent).toMatch(/£ 7.49\s+13 %/);
  }
  host.remove();
});

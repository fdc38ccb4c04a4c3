/*
 * Drives the catalogue field from outside: events in the name of its barcode and autocomplete
 * children, real keystrokes in the number picker, and a fake `zux-app` that delivers products or
 * fails. The tests then compare the value, the messages and the extra data of the field.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import '@design-system/cards/zux-entity';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import type { Product } from './basket';
import './zux-form-catalog';
import type { ZuxFormCatalog } from './zux-form-catalog';

/**
 * The jar has two barcodes, the crate is sold by six, and the tin is out of stock; each stands for
 * one branch of scanning.
 */
const products: Product[] = [
  { _id: 'jar', title: 'Jar', reference: '111', extraReferences: ['112'], price: 4 },
  { _id: 'crate', title: 'Crate', reference: '222', price: 1, step: 6 },
  { _id: 'tin', title: 'Tin', reference: '333', outofstock: true },
];

afterEach(unmountAll);

/**
 * Mounts the field with all products, then assigns `props`, which may replace them, and waits
 * until it has settled.
 */
async function open(props: Partial<ZuxFormCatalog> = {}) {
  const field = await mount<ZuxFormCatalog>(html`
    <zux-form-catalog .products=${products}></zux-form-catalog>
  `);
  Object.assign(field, props);
  await settled(field);
  // Stands in for a child of the field: the event starts at that child in the shadow root, as if
  // the user had scanned or chosen there.
  const tell = async (tag: string, detail: unknown) => {
    field
      .shadowRoot!.querySelector(tag)!
      .dispatchEvent(new CustomEvent('inputChanged', { detail, bubbles: true, composed: true }));
    await settled(field);
  };
  return {
    field,
    scan: (code: string) => tell('zux-form-barcode', code),
    choose: (chosen: unknown) => tell('zux-form-autocomplete', chosen),
  };
}

it('fills a basket with what is scanned and chosen, as long as there is some', async () => {
  const { field, scan, choose } = await open();
  await scan('111');
  await scan('112');
  // The jar is in the basket already, so choosing it adds nothing: 2 jars at 4 and 6 crates at 1
  // make 14.
  await choose([products[0], products[1]]);
  expect(field.value).toEqual({ jar: 2, crate: 6, total: 8, price: 14 });
  const message = () => field.shadowRoot!.querySelector('[role=alert]')?.textContent.trim() ?? '';
  await scan('333');
  expect(message()).toContain('Tin');
  await scan('999');
  expect(message()).toContain('999');
  await scan('222');
  // A successful scan clears the message of the failed one and adds a whole step, 6 + 6 = 12.
  expect([message(), field.value]).toEqual(['', { jar: 2, crate: 12, total: 14, price: 20 }]);
});

// With a step of 6, a 1 is raised to 6, while 8 stays and is judged invalid. Starting from 6, a
// typed 4 leads back to the same value, yet the input must still change. An emptied input returns
// to 12.
it.each([
  ['1', '6', true],
  ['4', '6', true, 6],
  ['8', '8', false],
  ['{Backspace}', '12', true],
])('corrects a quantity once it is typed, and judges what then stands there: %s', async (keys, stands, isValid, before = 12) => {
  const { field } = await open({ value: { crate: before } });
  const picker = field.shadowRoot!.querySelector('zux-form-number-picker')!;
  const input = picker.shadowRoot!.querySelector('zux-form-input')!.inputElement!;
  await userEvent.click(input);
  await userEvent.keyboard(`{Control>}a{/Control}${keys}`);
  await settled(field);
  // Nothing is corrected while typing. `{Backspace}` is the one entry longer than a character, and
  // it leaves the input empty.
  expect(input.value).toBe(keys.length > 1 ? '' : keys);
  await userEvent.keyboard('{Tab}');
  await vi.waitFor(() => expect(input.value).toBe(stands));
  // A validity that is still undefined counts as valid here.
  await vi.waitFor(() => expect([picker.validity !== false, field.validity !== false]).toEqual([isValid, isValid]));
});

it('lets a product go that was ticked by mistake, but none that was in the basket before', async () => {
  const { field, choose } = await open({ value: { jar: 2, total: 2, price: 8 } });
  await choose([products[1]]);
  await choose([products[1], products[0]]);
  // Unticking everything removes the crate, which was ticked in this session, but keeps the jars
  // from the initial value.
  await choose([]);
  expect(field.value).toEqual({ jar: 2, total: 2, price: 8 });
});

it('holds the product itself in a check', async () => {
  const { field, scan } = await open({ isCheck: true });
  await scan('222');
  expect(field.value).toEqual(products[1]);
});

it('shows the products of a basket that a colleague has filled meanwhile, and is empty without any', async () => {
  // Answers with the products whose ids are asked for, as the app would.
  const getAsyncExtraData = async ({ params }: { params: string[] }) => ({
    data: products.filter(({ _id }) => params.includes(_id)),
  });
  const app = Object.assign(document.createElement('zux-app'), { getAsyncExtraData });
  document.body.append(app);
  // The field starts without the jar, so the delete button with its title can appear only after
  // the jar was loaded.
  const { field } = await open({ products: products.slice(1) });
  field.value = { jar: 2, total: 2, price: 8 };
  const remove = await vi.waitUntil(() => field.shadowRoot!.querySelector<HTMLElement>('[aria-label="DELETE Jar"]'));
  remove.click();
  await settled(field);
  // Taking out the last product gives null, not a basket with sums of 0.
  expect(field.value).toBeNull();
  app.remove();
});

it('keeps names and prices of an order whose products cannot be loaded, and does not call a product unknown after a failure', async () => {
  const getAsyncExtraData = () => Promise.reject(new Error('No answer'));
  const app = Object.assign(document.createElement('zux-app'), { getAsyncExtraData });
  document.body.append(app);
  // With neither a product list nor an answer from the app, the name and price of the jar can come
  // from `extraData` alone.
  const { field, scan, choose } = await open({ products: null, extraData: { prices: { jar: 4 }, titles: { jar: 'Jar' } } });
  field.value = { jar: 2, total: 2, price: 8 };
  await settled(field);
  expect(field.shadowRoot!.querySelector('[aria-label="Jar"]')).not.toBeNull();
  await choose([products[1]]);
  expect(field.value).toEqual({ jar: 2, crate: 6, total: 8, price: 14 });
  expect(field.extraData).toEqual({ prices: { jar: 4, crate: 1 }, titles: { jar: 'Jar', crate: 'Crate' } });
  await scan('999');
  // The lookup failed, so the field cannot know whether the code exists and reports a general
  // error.
  expect(field.notFoundError).toBe('UNKNOWN_ERROR');
  app.remove();
});

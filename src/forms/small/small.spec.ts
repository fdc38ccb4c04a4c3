/*
 * Checks the small colour, QR code and search elements by mounting each one and acting on its
 * shadow DOM. The tests share no state, as everything mounted is removed after each of them. Where
 * an element renders or loads something later, the test waits for the result before it goes on.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import './zux-entity-search-recent';
import type { ZuxEntitySearchRecent } from './zux-entity-search-recent';
import './zux-form-color-field';
import type { ZuxFormColorField } from './zux-form-color-field';
import './zux-form-color-picker';
import './zux-form-qrcode';
import type { ZuxFormQrcode } from './zux-form-qrcode';

afterEach(unmountAll);

it('A colour is chosen from the palette', async () => {
  const box = await mount(html`
    <div>
      <zux-ion-modal-controller></zux-ion-modal-controller>
      <zux-form-color-field></zux-form-color-field>
    </div>
  `);
  const field = box.querySelector<ZuxFormColorField>('zux-form-color-field')!;
  await userEvent.click(field);
  // The field loads the panel's code only when it is opened, so the panel appears some time after
  // the click.
  const panel = await vi.waitUntil(() => document.querySelector('zux-color-panel.hydrated'));
  await userEvent.click(panel.shadowRoot!.querySelector('[aria-label="#3aa76d"]')!);
  await vi.waitFor(() => expect(field.value).toBe('#3aa76d'));
  // Without other colours allowed, a choice from the palette is final and takes the panel away.
  await vi.waitFor(() => expect(panel.isConnected).toBe(false));
});

// Each row holds the given colour and the one that the native input has to show. That input keeps
// its value as a hash and six lower-case digits, hence the lower-casing in the comparison; a name
// such as red is expected to end up as white.
it.each([
  ['#FCAE49', '#FCAE49'],
  ['#fff', '#ffffff'],
  ['red', '#ffffff'],
])('The device is asked for a colour other than %s with %s', async (color, shown) => {
  const picker = await mount(html`
    <zux-form-color-picker color=${color}></zux-form-color-picker>
  `);
  const input = picker.shadowRoot!.querySelector('input')!;
  expect(input.value).toBe(shown.toLowerCase());
  const chosen = vi.fn();
  picker.addEventListener('colorSelected', (event) => chosen((event as CustomEvent).detail));
  input.value = '#7577ff';
  // Setting the value from a script fires no event, so the test sends the one that a user's choice
  // would cause.
  input.dispatchEvent(new Event('input'));
  expect(chosen).toHaveBeenCalledWith('#7577ff');
});

it('A QR code goes with its text', async () => {
  const field = await mount<ZuxFormQrcode>(html`
    <zux-form-qrcode size="medium" .value=${'https://shop.example'}></zux-form-qrcode>
  `);
  const canvas = field.shadowRoot!.querySelector('canvas')!;
  // A canvas is 300 pixels wide by default, so a width of 100 shows that the code has been drawn
  // in the medium size.
  await vi.waitFor(() => expect(canvas.width).toBe(100));
  field.value = null;
  await settled(field);
  // The canvas found earlier is only hidden, or gone from the page; both count as not visible.
  expect(canvas.checkVisibility()).toBe(false);
});

it('Recent searches are shown while there are some', async () => {
  const list = await mount<ZuxEntitySearchRecent>(html`
    <zux-entity-search-recent></zux-entity-search-recent>
  `);
  expect(list.shadowRoot!.querySelector('button')).toBeNull();
  await list.setValues(['Lyon']);
  await settled(list);
  const selected = vi.fn();
  list.addEventListener('selected', (event) => selected((event as CustomEvent).detail));
  // The selector passes over the button in the header, which clears the list. If there were no
  // entry, nothing would be clicked and the next check would fail.
  list.shadowRoot!.querySelector<HTMLElement>('li button')?.click();
  expect(selected).toHaveBeenCalledExactlyOnceWith('Lyon');
});

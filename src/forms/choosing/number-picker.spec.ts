/*
 * Checks a number field in three respects: which values it accepts, what its step buttons do at
 * the bounds, and which numbers its dialog offers in the mobile layout. The cases go through
 * `draw`, which mounts the field and then sets its properties. Those about the dialog also need a
 * modal controller on the page before the field is clicked, and they look for the dialog in the
 * document, not within the field.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { modals } from '@design-system/foundation/overlays/controllers';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { holdsFieldContract } from '@design-system/testing/field-contract';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import './zux-form-number-picker';
import type { ZuxFormNumberPicker } from './zux-form-number-picker';
import type { ZuxFormNumberPickerDialog } from './zux-form-number-picker-dialog';

holdsFieldContract('zux-form-number-picker', { value: 7 });

describe('the number picker', () => {
  afterEach(unmountAll);

  const draw = async (props: Partial<ZuxFormNumberPicker>, layout?: 'mobile') => {
    const field = await mount<ZuxFormNumberPicker>(
      html`
        <zux-form-number-picker></zux-form-number-picker>
      `,
      layout,
    );
    Object.assign(field, props);
    await settled(field);
    return field;
  };

  // Bounds belong to the valid range, so 10 passes with `max` 10. With steps of 6 from 0, 12 fits
  // and 7 does not. In floating point 0.3 / 0.1 is slightly less than 3, so an exact remainder
  // would wrongly refuse 0.3. An empty field is valid even with a `min`.
  it.each<[Partial<ZuxFormNumberPicker>, boolean]>([
    [{ value: 10, max: 10 }, true],
    [{ value: 11, max: 10 }, false],
    [{ value: 12, min: 0, stepAmount: 6 }, true],
    [{ value: 7, min: 0, stepAmount: 6 }, false],
    [{ value: 0.3, stepAmount: 0.1 }, true],
    [{ value: null, min: 5 }, true],
  ])('%o is valid: %s', async (props, isValid) => {
    expect(await (await draw(props)).check()).toBe(isValid);
  });

  // Button 0 lowers and button 1 raises. At a bound the value stays and a message names the bound,
  // except in the small size. An empty field starts at its minimum: `min` 1 gives 1.
  it.each<[Partial<ZuxFormNumberPicker>, 0 | 1, number, string]>([
    [{ min: 0, value: 0 }, 0, 0, 'INVALIDENTRY MINVALUE 0'],
    [{ max: 10, value: 10, stepAmount: 2 }, 1, 10, 'INVALIDENTRY MAXVALUE 10'],
    [{ min: 0, max: 10, value: 4, stepAmount: 2 }, 1, 6, ''],
    [{ min: 0, value: 0, size: 'small' }, 0, 0, ''],
    [{ min: 1, max: 20 }, 0, 1, ''],
  ])('%o, stepped by button %s, gives %s and says "%s"', async (props, button, value, message) => {
    const field = await draw({ useButtons: true, ...props });
    await userEvent.click(field.shadowRoot!.querySelectorAll('button')[button]);
    // The element of the message has to exist even when there is nothing to say: a missing one
    // would give undefined, which is not ''.
    await vi.waitFor(() => expect(field.shadowRoot?.querySelector('.invalid-message')?.textContent?.trim()).toBe(message));
    expect(field.value).toBe(value);
  });

  // The first numbers expected follow the count. From 1 in steps of 2.5 up to 8 there are 1, 3.5
  // and 6, as 8.5 is too much. With only a `max` of -5, steps of 10 lie on multiples of ten, from
  // -9990 to -10, which makes 999.
  it.each<[Partial<ZuxFormNumberPicker>, number, ...number[]]>([
    [{ min: 1, max: 8, stepAmount: 2.5 }, 3, 1, 3.5, 6],
    [{ min: 1000, stepAmount: 1000 }, 1000, 1000, 2000],
    [{ max: -5, stepAmount: 10 }, 999, -9990],
  ])('%o offers %i numbers that it takes', async (props, count, ...first) => {
    await mount(html`
      <zux-ion-modal-controller></zux-ion-modal-controller>
    `);
    const field = await draw(props, 'mobile');
    await userEvent.click(field);
    // The class `hydrated` is awaited as well, because the tag can be in the document before the
    // dialog has its values.
    const dialog = await vi.waitUntil(() =>
      document.querySelector<ZuxFormNumberPickerDialog>('zux-form-number-picker-dialog.hydrated'),
    );
    expect([dialog.values.length, ...dialog.values.slice(0, first.length)]).toEqual([count, ...first]);
    await modals.dismiss();
  });

  it('offers all whole numbers between its bounds, draws those in view, and takes the one that is tapped', async () => {
    await mount(html`
      <zux-ion-modal-controller></zux-ion-modal-controller>
    `);
    const field = await draw({ max: 1_000_000, value: 500_000 }, 'mobile');
    await userEvent.click(field);
    const dialog = await vi.waitUntil(() => document.querySelector('zux-form-number-picker-dialog.hydrated'));
    // Zero counts too: 0 to 1,000,000 are 1,000,001 numbers.
    expect(dialog).toMatchObject({ values: { length: 1_000_001 } });
    const options = () => [...dialog.shadowRoot!.querySelectorAll<HTMLElement>('[role=option]')];
    expect(options().length).toBeLessThan(200);
    // Found only if the dialog opens around the present value, since fewer than 200 of the options
    // are drawn.
    const next = options().find((option) => option.textContent?.trim() === '500001');
    await userEvent.click(next!);
    await vi.waitFor(() => expect(field.value).toBe(500_001));
  });
});

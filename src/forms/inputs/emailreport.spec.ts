/*
 * Runs the recipients field through the shared field contract, then types real keys to see how it
 * splits, keeps and marks addresses.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { holdsFieldContract } from '@design-system/testing/field-contract';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import './zux-form-emailreport';
import type { ZuxFormEmailreport } from './zux-form-emailreport';

holdsFieldContract('zux-form-emailreport', {
  value: ['ida@shop.example'],
  enter: () => userEvent.keyboard('ida@shop.example{Enter}'),
});

describe('Recipients of a mail', () => {
  afterEach(unmountAll);

  it('end with a comma, when they are left and when they are sent; a wrong one stays marked', async () => {
    const field = await mount<ZuxFormEmailreport>(html`
      <zux-form-emailreport></zux-form-emailreport>
    `);
    await field.setFocus();
    // The comma and the semicolon both end an address, and the repeated one is kept once. "nobody"
    // has no sign behind it, so `finishInput` has to take it in.
    await userEvent.keyboard('a@b.example,a@b.example;nobody');
    await field.finishInput();
    await settled(field);
    expect(field.value).toEqual(['a@b.example', 'nobody']);
    expect([await field.check(), field.shadowRoot?.querySelector('.wrong')?.textContent?.trim()]).toEqual([false, 'nobody']);
    // Removes the wrong entry, after which the check passes.
    await userEvent.keyboard('{Backspace}');
    expect(await field.check()).toBe(true);
  });
});

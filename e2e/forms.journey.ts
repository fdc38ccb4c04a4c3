/** People create and change records; the form loses nothing of what they enter. */
import type { Page } from 'playwright/test';
import { type ClientOptions, expect, journey, untilTold, writeIn } from './journey';

const SAVE = /\/api\/contacts(\/replaceOrCreate)?$/;

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

async function openContacts(page: Page): Promise<void> {
  await expect(page).toHaveURL(/#\/menu\//);
  await page.evaluate(() => (location.hash = '#/menu/records/contacts'));
  await expect(button(page, 'New')).toBeVisible();
}

/** Closes the form without saving. The desktop asks for confirmation, the phone offers what to do. */
async function leave(page: Page, device: ClientOptions['device']): Promise<void> {
  await button(page, 'Close').click();
  await button(page, device === 'web' ? 'Yes' : 'Discard what I entered').click();
  await expect(page.getByLabel('First name')).toBeHidden();
}

for (const device of ['web', 'phone'] as const) {
  journey(`A contact is created and changed on the ${device}`, async ({ openClient }) => {
    const page = await openClient({ device, user: 'admin@marigold.example' });
    await openContacts(page);
    const firstName = page.getByLabel('First name');

    // The draft is there again when the form opens the next time.
    await button(page, 'New').click();
    await writeIn(firstName, 'Ida');
    await button(page, 'Close').click();
    await page.getByText('Save as a draft').click();
    await expect(firstName).toBeHidden();
    await button(page, 'New').click();
    await expect(firstName).toHaveValue('Ida');
    await expect(button(page, 'Save')).toBeDisabled();
    await writeIn(page.getByLabel('Last name'), `Of the ${device}`);
    await page.getByRole('combobox', { name: /^Store/ }).click();
    await page.getByRole('gridcell', { name: '0201 LPD' }).click();

    // A failed attempt keeps everything that was entered, and a double click saves only once.
    let calls = 0;
    await page.route(SAVE, (route) => (calls++ ? route.continue() : route.abort()));
    await button(page, 'Save').dblclick();
    await expect(page.getByText('Not saved yet')).toBeVisible();
    await button(page, 'OK').click();
    await expect(firstName).toHaveValue('Ida');
    await expect(page.getByRole('combobox', { name: /^Store/ })).toHaveText('0201 LPD');
    await button(page, 'Save').dblclick();
    const contact = button(page, `Ida Of the ${device}`);
    await expect(contact).toHaveCount(1);
    expect(calls).toBe(2);

    // Leaving the form without saving changes nothing.
    await contact.click();
    await writeIn(firstName, 'Nobody');
    await leave(page, device);
    await expect(contact).toBeVisible();
    await contact.click();
    await expect(firstName).toHaveValue('Ida');
    await button(page, 'Close').click();
    await expect(firstName).toBeHidden();

    await contact.click();
    await writeIn(firstName, 'Eda');
    await button(page, 'Save').click();
    await expect(button(page, `Eda Of the ${device}`)).toBeVisible();
  });
}

journey(
  'Contacts that are saved without a network stay on the phone, even a full one, and are sent later',
  async ({ openClient }) => {
    const page = await openClient({ device: 'phone', user: 'admin@marigold.example' });
    const network = (kind: 'none' | 'wifi') => page.evaluate((network) => window.playedPhone.set({ network }), kind);
    const fill = () =>
      page.evaluate(() => {
        IDBObjectStore.prototype.put = () => {
          throw new DOMException('Full', 'QuotaExceededError');
        };
      });
    await openContacts(page);
    for (const name of ['Noa', 'Nia']) {
      await button(page, 'New').click();
      await writeIn(page.getByLabel('First name'), name);
      await writeIn(page.getByLabel('Last name'), 'Network');
      await page.getByRole('combobox', { name: /^Store/ }).click();
      await page.getByRole('gridcell', { name: '0201 LPD' }).click();
      await network('none');
      const save = () => button(page, 'Save').click();
      if (name === 'Noa') await save();
      else await fill().then(() => untilTold(page, /Leave this page open until your work is sent/, save));
      await expect(button(page, `${name} Network`)).toBeVisible();
      const sent = page.waitForResponse((answer) => SAVE.test(answer.url()) && answer.ok());
      await network('wifi');
      await sent;
    }
  },
);

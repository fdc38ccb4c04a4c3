/** The queue of a store: customers wait, book, are served and leave, and all staff see it. */
import type { Page } from 'playwright/test';
import { connectCamera, holdBeforeCamera, qrPicture } from './camera';
import { expect, journey, writeIn } from './journey';
import { onThisMachine } from './offline';

const tab = (page: Page, name: string) => page.getByRole('tab', { name: new RegExp(`^${name}`) });
const countOf = async (page: Page, name: string): Promise<number> => Number(/\d+/.exec(await tab(page, name).innerText())?.[0]);
const row = (page: Page, name: string) => page.locator('app-grid .entry', { hasText: name });
const next = (page: Page, name: string) => row(page, name).locator('.top-actions button');
const closed = (page: Page) => expect(page.getByRole('button', { name: 'Save', exact: true })).toHaveCount(0);

journey('A store runs its queue on the phone, and a colleague at the desktop sees each step', async ({ openClient, backend }) => {
  const phone = await openClient({ user: 'store@marigold.example', device: 'phone' });
  await phone
    .getByText(/^Customer queue/)
    .first()
    .click();
  await expect(tab(phone, 'Waiting')).toBeVisible();
  const desk = await openClient({ user: 'store@marigold.example', path: 'menu/waitlist' });
  await expect(tab(desk, 'Waiting')).toBeVisible();
  const waiting = await countOf(desk, 'Waiting');

  const add = async (name: string, phoneNumber: string) => {
    await phone.getByRole('button', { name: 'Add visitor' }).last().click();
    await writeIn(phone.getByLabel('Name of the customer'), name);
    await writeIn(phone.getByRole('textbox', { name: 'Phone' }), phoneNumber);
    await phone.getByRole('button', { name: 'Save', exact: true }).click();
  };
  await add('Léa Bonnet', '06 39 98 77 01');
  await closed(phone);
  await expect(row(desk, 'Léa Bonnet')).toBeVisible();
  await expect(tab(desk, 'Waiting')).toContainText(String(waiting + 1));

  // When a customer is on the list already, the form keeps what was entered.
  await add('Léa again', '+33 6 39 98 77 01');
  await expect(phone.getByText('is already on the list')).toBeVisible();
  await phone.getByRole('button', { name: 'OK', exact: true }).click();
  await expect(phone.getByLabel('Name of the customer')).toHaveValue('Léa again');
  await writeIn(phone.getByRole('textbox', { name: 'Phone' }), '06 39 98 77 02');
  await phone.getByRole('button', { name: 'Save', exact: true }).click();
  await closed(phone);

  // "Undo" brings back a customer who was moved on by mistake.
  await next(phone, 'Léa Bonnet').click();
  await expect(row(desk, 'Léa Bonnet')).toHaveCount(0);
  await phone.getByRole('button', { name: 'Undo' }).click();
  await expect(row(desk, 'Léa Bonnet')).toBeVisible();
  await next(phone, 'Léa Bonnet').click();
  await expect(row(desk, 'Léa Bonnet')).toHaveCount(0);
  await tab(desk, 'Being served').click();
  await expect(row(desk, 'Léa Bonnet')).toBeVisible();
  await tab(phone, 'Being served').click();
  await row(phone, 'Léa Bonnet').click();
  await phone.locator('footer').getByRole('button', { name: 'Done' }).click();
  await expect(row(desk, 'Léa Bonnet')).toHaveCount(0);

  // Staff scan the customer's code at the door: the first time he comes in, the second time he leaves.
  const headers = { Authorization: `Bearer ${await backend.signIn('store@marigold.example')}` };
  const filter = encodeURIComponent(JSON.stringify({ where: { name: 'Léa again' } }));
  const answer = await fetch(`${onThisMachine(backend.addressOf('tolvarin'))}/api/waitlistZuvexaVisits?filter=${filter}`, {
    headers,
  });
  const [visit] = (await answer.json()) as { _id: string }[];
  await connectCamera(phone, await qrPicture(`mode=waitlist&id=${visit!._id}`));
  const scan = () => phone.getByRole('button', { name: 'Scan', exact: true }).first().click();
  await scan();
  await phone.getByRole('button', { name: 'Yes' }).click();
  await expect(phone.getByText('Léa again can come in').first()).toBeVisible();
  await expect(row(desk, 'Léa again')).toBeVisible();
  await holdBeforeCamera(phone, await qrPicture(`mode=waitlist&id=${visit!._id}`));
  await scan();
  await expect(phone.getByText('Léa again has left').first()).toBeVisible();
  await expect(row(desk, 'Léa again')).toHaveCount(0);

  // Also customers without a booking are found by the day on which they came.
  await tab(desk, 'History').click();
  await desk.getByRole('button', { name: 'Filters' }).click();
  await desk.locator('zux-form-filter-date').click();
  await desk.getByText('on', { exact: true }).click();
  await desk.locator('[aria-current=date]').click();
  await desk.getByRole('button', { name: 'Done', exact: true }).last().click();
  await expect(desk.getByText('2 Visits', { exact: true })).toBeVisible();
  await expect(row(desk, 'Léa Bonnet')).toBeVisible();
});

journey('Whoever closes a store hears how many have booked', async ({ openClient }) => {
  const page = await openClient({ user: 'store@marigold.example', path: 'menu/waitlist' });
  await page.getByRole('button', { name: 'Settings of the queue' }).click();
  await page.getByText('Close every day').click();
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByText(/booked (a time|times) at which the store is closed now/)).toBeVisible();
});

journey('Head office sees the visits of all stores and gets the codes of each', async ({ openClient }) => {
  const page = await openClient({ user: 'admin@marigold.example', path: 'menu/analyticswaitlist' });
  await expect(
    page
      .getByText('3,007 Visits')
      .or(page.getByText(/3,0\d\d Visits/))
      .first(),
  ).toBeVisible();
  await page.locator('app-waitlist-analytics-page').getByRole('button', { name: 'Share' }).first().click();
  const download = page.waitForEvent('download');
  await page.getByText('QR codes of all stores').click();
  expect((await download).suggestedFilename()).toBe('Customer queue.docx');
});

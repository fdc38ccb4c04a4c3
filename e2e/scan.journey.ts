/** Scanning with the camera: the codes of products and records, and dates on packages. */
import type { Page } from 'playwright';
import { barcodePicture, camerasOn, connectCamera, holdBeforeCamera, holdInFrame, qrPicture } from './camera';
import { cutNetwork, expect, journey, keptOnDevice, writeIn } from './journey';
import { onThisMachine } from './offline';

const KNOWN = '3760123000000';
const UNKNOWN = '4006381333931';

const dialogOf = (page: Page) => page.locator('zux-form-barcode-dialog');

async function openForm(page: Page) {
  await page.getByText('Short dates', { exact: true }).last().click();
  await page.locator('mission-detail-page zux-button.start, mission-detail-page zux-button.continue').click();
  return page.locator('mission-form-page');
}

for (const device of ['phone', 'web'] as const) {
  journey(`A store manager scans a product and its date, and fills a basket, on the ${device}`, async ({ openClient }) => {
    const page = await openClient({ device, user: 'store@marigold.example', path: 'menu/missions' });
    await connectCamera(page, barcodePicture(KNOWN));
    const form = await openForm(page);
    await form.getByRole('button', { name: 'The code of the product: Scan' }).click();
    await expect(form.getByText(KNOWN)).toBeVisible();

    await form.getByRole('button', { name: 'Scan a product: Scan' }).click();
    await expect(form.getByRole('spinbutton').first()).not.toHaveValue('0');

    await holdBeforeCamera(page, '');
    await form.getByRole('button', { name: 'Read the date with the camera' }).click();
    // This day does not exist, and the scanner must not guess another one.
    await expect(async () => {
      // The scanner's frame is still moving while its dialog opens: so hold the date to it again.
      await holdInFrame(page, '31-02-2027');
      await expect(dialogOf(page).locator('.wrong')).toBeVisible({ timeout: 3000 });
    }).toPass();
    await holdInFrame(page, '12-06-2027');
    await expect(form.getByRole('combobox', { name: 'The date printed on it' })).toHaveValue(/2027/);
    await expect(dialogOf(page)).toHaveCount(0);
    expect(await camerasOn(page)).toBe(0);
  });
}

journey('Without a network the products on the phone are found, and others are not asked for', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'store@marigold.example', isNew: true, hasWorker: true });
  await page.getByRole('button', { name: 'Skip' }).click();
  await page.getByRole('button', { name: 'Download now' }).click();
  await keptOnDevice(page);
  await connectCamera(page, barcodePicture(KNOWN));
  await page.getByText('Missions', { exact: true }).first().click();
  await expect(page.locator('zux-ion-modal').getByText('Short dates', { exact: true })).toBeVisible();
  const form = await openForm(page);
  await form.getByRole('button', { name: 'Scan a product: Scan' }).waitFor();
  await cutNetwork(page);
  const asked: string[] = [];
  page.on('request', (request) => /products/.test(request.url()) && asked.push(request.url()));
  await form.getByRole('button', { name: 'Scan a product: Scan' }).click();
  await expect(form.getByRole('spinbutton').first()).not.toHaveValue('0');
  await holdBeforeCamera(page, barcodePicture(UNKNOWN));
  await form.getByRole('button', { name: 'Scan a product: Scan' }).click();
  await expect(form.getByRole('alert').filter({ hasText: UNKNOWN })).toBeVisible();
  expect(asked).toEqual([]);
});

journey('Each code opens what it stands for', async ({ openClient, backend }) => {
  const headers = { Authorization: `Bearer ${await backend.signIn('store@marigold.example')}` };
  const find = async (collection: string, where: object): Promise<{ _id: string; title: string }> => {
    const filter = encodeURIComponent(JSON.stringify({ where, limit: 1 }));
    const answer = await fetch(`${onThisMachine(backend.addressOf('tolvarin'))}/api/${collection}?filter=${filter}`, { headers });
    return ((await answer.json()) as { _id: string; title: string }[])[0]!;
  };
  const request = await find('missiondescriptions', { title: 'An order for the shelf' });
  const store = await find('locations', {});
  const page = await openClient({ device: 'phone', user: 'store@marigold.example' });
  await connectCamera(page);
  for (const [code, title] of [
    [`https://shop.example/?mode=campaign&id=${request._id}`, 'What is missing?'],
    [`mode=location&id=${store._id}`, store.title],
  ] as const) {
    await holdBeforeCamera(page, await qrPicture(code));
    await page.getByRole('button', { name: 'Scan a code' }).click();
    await expect(page.locator('zux-ion-modal').getByText(title).first()).toBeVisible();
    await page.locator('zux-ion-modal').getByRole('button', { name: 'Close' }).first().click();
    await expect(page.locator('zux-ion-modal')).toHaveCount(0);
  }
  await holdBeforeCamera(page, await qrPicture('mode=other&id=1'));
  await page.getByRole('button', { name: 'Scan a code' }).click();
  await expect(page.getByText('Nothing in this app belongs to this code').first()).toBeVisible();
});

journey('A product that nobody knew is created from its code', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'store@marigold.example' });
  await connectCamera(page, barcodePicture(UNKNOWN));
  await page.getByRole('button', { name: 'Scan a code' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  // The first catalogue is chosen already.
  await expect(page.getByRole('combobox', { name: /^Catalogue/ })).toContainText('Food and drink');
  await writeIn(page.getByRole('textbox', { name: 'Title' }), 'Oat biscuits');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Product created : Oat biscuits').first()).toBeVisible();
  expect(await camerasOn(page)).toBe(0);
});

/** What people hold before the camera: the codes of products, and the dates printed on them. */
import type { Page } from 'playwright';
import { barcodePicture, camerasOn, connectCamera, holdBeforeCamera, printedPicture } from './camera';
import { expect, journey } from './journey';

const KNOWN = '3760123000000';
const UNKNOWN = '4006381333931';

const dialogOf = (page: Page) => page.locator('zux-form-barcode-dialog');

journey('A store manager scans a product and its date, and fills a basket by scanning', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'store@marigold.example' });
  await connectCamera(page, barcodePicture(KNOWN));
  await page.getByText('Missions', { exact: true }).first().click();
  await page.getByText('Short dates', { exact: true }).last().click();
  await page.locator('mission-detail-page zux-button.start, mission-detail-page zux-button.continue').click();
  const form = page.locator('mission-form-page');
  await form.getByRole('button', { name: 'The code of the product: Scan' }).click();
  await expect(form.getByText(KNOWN)).toBeVisible();

  await form.getByRole('button', { name: 'Scan a product: Scan' }).click();
  await expect(form.getByRole('spinbutton').first()).not.toHaveValue('0');

  await holdBeforeCamera(page, printedPicture('12-06-2027'));
  await form.getByRole('button', { name: 'Read the date with the camera' }).click();
  await expect(form.getByRole('combobox', { name: 'The date printed on it' })).toHaveValue(/2027/);
  await expect(dialogOf(page)).toHaveCount(0);
  expect(await camerasOn(page)).toBe(0);
});

journey('A product that nobody knew is created from its code', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'store@marigold.example' });
  await connectCamera(page, barcodePicture(UNKNOWN));
  await page.getByRole('button', { name: 'Scan a code' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await page.getByText('Choose a catalogue').click();
  await page.getByText('Food and drink').click();
  await page.getByRole('textbox', { name: 'Title' }).fill('Oat biscuits');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Product created : Oat biscuits').first()).toBeVisible();
  expect(await camerasOn(page)).toBe(0);
});

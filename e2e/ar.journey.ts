/** Pages over the picture of the phone's camera. */
import type { Page } from 'playwright/test';
import { expect, journey } from './journey';

/** What they ask of the played phone first. */
const AT_THE_STORE = { latitude: 48.8698, longitude: 2.3311 };

/** Opens the menu of things to create, and there what stands under "Augmented reality". */
async function openCamera(page: Page, entry: string): Promise<void> {
  await page.evaluate(
    (position) => (window as unknown as { playedPhone: { set(state: object): void } }).playedPhone.set({ position }),
    AT_THE_STORE,
  );
  await page.locator('app-create-button').tap();
  await page.getByText('Point the phone at a shelf').tap();
  await expect(page.getByText('Point the phone at a shelf')).toHaveCount(0);
  await page.getByText(entry, { exact: true }).tap();
}

journey('A seller points the phone at two products and reads about one', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await openCamera(page, 'Augmented reality');
  await page.getByText('Coffee and tea').tap();
  await page.getByText('Go', { exact: true }).tap();

  const camera = page.frameLocator('iframe');
  const products = camera.locator('.scene-target');
  const cubes = camera.locator('.scene-figure.box');
  await products.nth(0).tap();
  await products.nth(1).tap();
  await expect(cubes).toHaveCount(2);
  await expect(camera.getByRole('heading')).toHaveText('Single origin Huehuetenango 250 g');
  await products.nth(1).tap();
  await expect(cubes).toHaveCount(1);
  await expect(camera.getByText('9.90 €')).toBeVisible();

  await camera.getByRole('button', { name: 'Info' }).tap();
  await expect(page.getByText('Round and chocolaty, roasted every week.')).toBeVisible();
  await expect(page.locator('zux-videoplayer-core')).toBeVisible();
  await page.evaluate(() => document.dispatchEvent(new Event('backbutton', { cancelable: true })));
  await expect(cubes).toBeVisible();
  await camera.getByRole('button', { name: 'Close' }).tap();
  await expect(page.locator('iframe')).toHaveCount(0);
});

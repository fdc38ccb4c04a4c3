/** The augmented-reality pages, which show figures over the picture of the phone's camera. */
import type { Page } from 'playwright/test';
import { fingerOn } from './finger';
import { expect, journey, writeIn } from './journey';

/** The position of the played phone, which the pages ask for first. */
const AT_THE_STORE = { latitude: 48.8698, longitude: 2.3311 };

/** Opens one of the entries below "Look up a product" in the menu for creating things. */
async function openCamera(page: Page, entry: string): Promise<void> {
  await page.evaluate(
    (position) => (window as unknown as { playedPhone: { set(state: object): void } }).playedPhone.set({ position }),
    AT_THE_STORE,
  );
  await page.locator('app-create-button').tap();
  await page.getByText('Or measure a shelf, with the camera').tap();
  await expect(page.getByText('Or measure a shelf, with the camera')).toHaveCount(0);
  await page.getByText(entry, { exact: true }).tap();
}

journey('A seller points the phone at two products and reads about one', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await openCamera(page, 'Look up a product');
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

journey('A seller measures what coffee, tea and chocolate take of a shelf', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await openCamera(page, 'Measure a shelf');
  const camera = page.frameLocator('iframe');
  const press = (name: string) => camera.getByRole('button', { name, exact: true }).tap();
  const choose = async (category: string) => {
    await camera.getByRole('option', { name: category }).tap();
    await expect(camera.getByRole('heading', { name: category })).toBeVisible();
    await expect(camera.locator('zux-ion-modal')).toHaveCount(0);
  };
  const underline = async (y: number) => {
    await page.touchscreen.tap(80, y);
    await page.touchscreen.tap(280, y);
  };
  const lines = camera.locator('.scene-figure[data-key*=side]');

  await press('Got it');
  await press('Align Shelf');
  await choose('Coffee');
  await underline(300);
  const { width = 0 } = (await lines.boundingBox()) ?? {};
  // Touch a little beside the corner, as a thumb does.
  await (await fingerOn(page)).drag({ x: 290, y: 312 }, { x: 330, y: 300 });
  await expect.poll(async () => (await lines.boundingBox())?.width).toBeGreaterThan(width + 40);
  await press('New Area');
  await underline(420);
  await press('Next Category');
  await expect(camera.getByRole('option')).toHaveCount(3);
  await page.evaluate(() => document.dispatchEvent(new Event('backbutton', { cancelable: true })));
  await expect(camera.getByRole('option')).toHaveCount(0);
  for (const category of ['Tea', 'Chocolate', 'Coffee']) {
    await press('Next Category');
    await choose(category);
    await underline(200);
  }
  await expect(lines).toHaveCount(5);
  await press('Finish');
  await expect(page.getByText('You highlighted 3 categories!')).toBeVisible();
  await expect(page.locator('iframe')).toHaveCount(0);
});

journey('A seller covers a shelf with pictures and closes a gap', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await openCamera(page, 'Photograph a long shelf');
  const camera = page.frameLocator('iframe');
  const photo = camera.getByRole('button', { name: 'Photo' });
  const covered = camera.locator('.scene-figure polygon[fill="#67E300"]');
  const apart = camera.locator('.scene-figure polygon[fill=red]');
  const finger = await fingerOn(page);

  await photo.tap();
  await expect(covered).toHaveCount(1);
  await finger.drag({ x: 360, y: 500 }, { x: 10, y: 500 }, { rest: 0 });
  await photo.tap();
  await expect(apart).toHaveCount(1);
  await finger.drag({ x: 20, y: 500 }, { x: 200, y: 500 }, { rest: 0 });
  await photo.tap();
  await expect(apart).toHaveCount(0);
  await expect(covered).toHaveCount(1);
  await camera.getByRole('button', { name: 'Finish' }).tap();
  await expect(page.locator('iframe')).toHaveCount(0);
});

journey('The share of an outlined area among several is told without the client', async ({ openClient }) => {
  const page = await openClient({ device: 'phone' });
  await page.goto('/assets/ar/share_of_shelf/index.html');
  await expect(page.getByRole('button', { name: 'Got it' })).toBeVisible();
  await page.goto('/assets/ar/experience_ar_shapes/index.html');
  const press = (name: string) => page.getByRole('button', { name }).tap();
  const outline = async (left: number, top: number, right: number, bottom: number) => {
    await page.touchscreen.tap(left, top);
    await page.touchscreen.tap(right, top);
    await page.touchscreen.tap(right, bottom);
    await page.touchscreen.tap(left, bottom);
    await page.touchscreen.tap(left + 10, top);
  };
  await press('Start');
  await outline(60, 150, 260, 250);
  await expect(page.getByText('100 %')).toBeVisible();
  // The second click must not press the button that appears in the same place, which would start anew.
  await page.getByRole('button', { name: 'Next' }).dblclick();
  await outline(60, 300, 260, 600);
  await expect(page.getByText('25 %')).toBeVisible();
  await (await fingerOn(page)).drag({ x: 265, y: 590 }, { x: 260, y: 400 }, { rest: 0 });
  await expect(page.getByText('33 %')).toBeVisible();
  await press('Reset');
  await expect(page.getByText('Draw next shape')).toBeVisible();
});

journey('An administrator teaches the phone a new product', async ({ openClient }) => {
  const console = await openClient({ user: 'admin@marigold.example' });
  const dialog = console.getByRole('dialog').last();
  const learning = console.locator('zux-toast').getByText('Learning products…');
  const list = console.locator('app-configuration-page');
  await console.locator('zux-side-menu button.account').first().click();
  await console.getByText('Configuration', { exact: true }).click();

  await list.locator('zux-side-menu').getByText('Sets of products').click();
  await list.getByRole('button', { name: 'New set' }).click();
  await writeIn(dialog.getByRole('textbox', { name: 'Name' }), 'Breakfast');
  await dialog.getByRole('combobox', { name: 'Recognised by' }).click();
  await console.getByRole('option', { name: 'Picture' }).click();
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(list.getByText('Breakfast')).toBeVisible();

  await list.locator('zux-side-menu').getByText('Camera products').click();
  await list.getByRole('button', { name: 'New product' }).click();
  await dialog.getByRole('combobox', { name: 'Set of products' }).click();
  await console.getByText('Breakfast', { exact: true }).last().click();
  await dialog.getByRole('combobox', { name: 'Add products' }).click();
  await writeIn(console.getByRole('combobox', { name: 'Search' }), 'Apricot');
  await console.getByText('Apricot jam 320 g').last().click();
  await dialog.getByRole('button', { name: 'Add photo' }).click();
  await console.getByText('Choose from the library').click();
  const chooser = console.waitForEvent('filechooser');
  await console.getByText('Choose a file or drop it here').click();
  await (await chooser).setFiles('docs/client.png');
  await console.getByRole('button', { name: 'Insert 1' }).click();
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(learning).toBeVisible();
  await expect(learning).toHaveCount(0, { timeout: 60_000 });

  await list.locator('zux-side-menu').getByText('Sets of products').click();
  // Until this page has opened, the list of products has a row with that name, too.
  await list.getByRole('button', { name: 'New set' }).waitFor();
  const row = await list.locator('.ag-row', { hasText: 'Breakfast' }).first().getAttribute('row-id');
  await list.locator(`.ag-row[row-id="${row}"]`).getByRole('button').last().click();
  await console.getByText('Generate', { exact: true }).click();
  await expect(learning).toBeVisible();
  await expect(learning).toHaveCount(0, { timeout: 60_000 });

  const phone = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await openCamera(phone, 'Look up a product');
  await phone.getByText('Breakfast').tap();
  await phone.getByText('Go', { exact: true }).tap();
  const camera = phone.frameLocator('iframe');
  await camera.locator('.scene-target').tap();
  await expect(camera.getByRole('heading')).toHaveText('Apricot jam 320 g');
});

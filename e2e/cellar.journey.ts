/** People who start the client where there is no network still have the day's work. */
import type { Page } from 'playwright/test';
import { cutNetwork, expect, journey, keptOnDevice, restoreNetwork, typeKeys, untilQuiet, writeIn } from './journey';
import { TITLE, answerWindow, askForRepair, openMission, submit } from './missions';

journey('A phone that starts in the cellar does the work of the day, and brings it up', async ({ openClient }) => {
  journey.slow();
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example', isNew: true, hasWorker: true });
  await page.getByRole('button', { name: 'Skip' }).click();
  await page.getByRole('button', { name: 'Download now' }).click();
  await keptOnDevice(page);
  await expect(page.locator('zux-walkthrough')).toBeHidden();
  await cutNetwork(page);
  await page.goto('/assets/i18n/en.json');
  await page.goto('/?device=phone');
  await expect(page.getByText('You are offline')).toBeVisible();
  await openMission(page);
  await answerWindow(page);
  await submit(page);
  await askForRepair(page);
  await expect(page.getByText('2 entries will be sent')).toBeVisible();

  // The first attempt to send fails; the client must try again by itself.
  const isSending = (sent: { url(): string }): boolean => sent.url().includes('/missionFinish');
  await page.route('**/businesslogic/missionFinish*', (route) => route.abort('connectionreset'), { times: 1 });
  const broken = page.waitForEvent('requestfailed', isSending);
  await restoreNetwork(page);
  await broken;
  await expect(page.getByText(/entr(y|ies) (will be|is not|are not) sent/)).toHaveCount(0, { timeout: 15_000 });
  await expect(page.getByText(TITLE, { exact: true })).toHaveCount(0);
});

journey('A store manager runs the queue from the cellar, and undoes nothing of a colleague above', async ({ openClient }) => {
  journey.slow();
  const user = 'store@marigold.example';
  const desk = await openClient({ user, path: 'menu/waitlist' });
  const row = (page: Page, name: string) => page.locator('app-grid .entry', { hasText: name });
  const add = async (page: Page, name: string, last = page.getByRole('button', { name: 'Add visitor' }).last()) => {
    await last.click();
    await writeIn(page.getByLabel('Name of the customer'), name);
    await page.getByRole('button', { name: 'Save', exact: true }).click();
    await expect(page.getByRole('button', { name: 'Save', exact: true })).toHaveCount(0);
    await expect(row(page, name)).toBeVisible();
  };
  await desk.getByRole('tab', { name: /^Waiting/ }).click();
  for (const name of ['Ida Blanc', 'Jules Morel']) await add(desk, name);

  const phone = await openClient({ device: 'phone', user, hasWorker: true });
  await expect(phone.getByText(/^Customer queue/).first()).toBeVisible();
  await untilQuiet(phone);
  await cutNetwork(phone);
  await phone.goto('/assets/i18n/en.json');
  await phone.goto('/?device=phone');
  await expect(phone.getByText('You are offline')).toBeVisible();
  await phone
    .getByText(/^Customer queue - as of/)
    .first()
    .click();
  await expect(phone.getByText('The queue of your store, as of')).toBeVisible();
  const serve = (name: string) => row(phone, name).locator('.top-actions button').click();
  await add(phone, 'Karl Petit');
  await serve('Ida Blanc');
  await serve('Jules Morel');
  await expect(row(phone, 'Jules Morel')).toHaveCount(0);
  await phone.getByRole('tab', { name: 'Being served' }).click();
  await expect(row(phone, 'Ida Blanc')).toBeVisible();

  // Meanwhile a colleague with a network has served this customer, who has left.
  await row(desk, 'Jules Morel').getByRole('button', { name: 'Serve' }).click();
  await desk.getByRole('tab', { name: /^Being served/ }).click();
  await row(desk, 'Jules Morel').getByRole('button', { name: 'Done' }).click();
  await expect(row(desk, 'Jules Morel')).toHaveCount(0);
  await desk.getByRole('tab', { name: /^Waiting/ }).click();

  await restoreNetwork(phone);
  await expect(phone.getByText('Jules Morel: A colleague has gone on with this customer')).toBeVisible();
  await expect(row(desk, 'Karl Petit')).toBeVisible();
  await expect(row(desk, 'Ida Blanc')).toHaveCount(0);
  await phone.getByRole('button', { name: 'OK', exact: true }).click();
  await expect(row(phone, 'Ida Blanc')).toBeVisible();
  await expect(row(phone, 'Jules Morel')).toHaveCount(0);
  await expect(phone.getByText('The queue of your store, as of')).toHaveCount(0);
});

journey('What was read in the network is found and read again in the cellar', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'store@marigold.example', hasWorker: true });
  const viewer = page.locator('app-document-viewer-dialog');
  const readAll = async () => {
    await page.getByRole('button', { name: 'Search' }).first().click();
    await typeKeys(page.locator('zux-entity-search').getByRole('textbox'), 'window in spring');
    await page.getByText('Window in spring.jpg').click();
    await expect(viewer.locator('zux-photo-view')).toBeVisible();
    await viewer.getByRole('button', { name: 'Close' }).click();
    await page.getByText('Cancel', { exact: true }).click();
    await page.evaluate(() => (location.hash = '#/menu/questions/wiki'));
    await page.getByText('Opening the store', { exact: true }).click();
    await expect(page.getByText('Whoever opens writes his name on the board.')).toBeVisible();
  };
  await readAll();
  await untilQuiet(page);
  await cutNetwork(page);
  await page.goto('/assets/i18n/en.json');
  await page.goto('/?device=phone');
  await expect(page.getByText('You are offline')).toBeVisible();
  await readAll();
});

/** What people come for every day: their missions, with and without a network. */
import type { Page } from 'playwright';
import { expect, journey } from './journey';

const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);
const TITLE = 'Winter window display';
const formOf = (page: Page) => page.locator('mission-form-page');
const network = (page: Page, type: 'none' | 'wifi') => page.evaluate((name) => window.playedPhone.set({ network: name }), type);

async function openMission(page: Page, title = TITLE): Promise<void> {
  await page.getByText(title, { exact: true }).first().click();
  await page.locator('mission-detail-page zux-button.start, mission-detail-page zux-button.continue').click();
  await expect(formOf(page).locator('zux-form-dynamic')).toBeVisible();
}

async function answerWindow(page: Page): Promise<void> {
  const form = formOf(page);
  await form.getByRole('button', { name: 'Start' }).click();
  await form.getByRole('option', { name: 'Partly' }).click();
  await form.getByRole('button', { name: /Add photo/ }).click();
  const camera = page.waitForEvent('filechooser');
  await page.getByText('Take a photo').click();
  await (await camera).setFiles({ name: 'window.png', mimeType: 'image/png', buffer: PICTURE });
  await expect(form.getByText('1/1 taken')).toBeVisible();
  await form.getByRole('button', { name: 'Next' }).click();
  await form.getByRole('textbox', { name: 'Comment' }).fill('The garland is missing');
}

async function submit(page: Page): Promise<void> {
  await formOf(page).getByRole('button', { name: 'Submit' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
}

journey('A seller begins a mission, goes on with it later, sends it, and finds it in the history', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await openMission(page);
  await answerWindow(page);
  await formOf(page).getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(formOf(page)).toHaveCount(0);

  // Where it was left.
  await openMission(page);
  await expect(formOf(page).getByRole('textbox', { name: 'Comment' })).toHaveValue('The garland is missing');
  await formOf(page).getByRole('button', { name: '1. The window' }).click();
  await expect(formOf(page).getByRole('option', { name: 'Partly', selected: true })).toBeVisible();
  await expect(formOf(page).getByText('1/1 taken')).toBeVisible();
  await formOf(page).getByRole('button', { name: 'Next' }).click();
  await submit(page);
  await expect(page.getByText('Your answers have been sent')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(formOf(page)).toHaveCount(0);
  await expect(page.getByText(TITLE, { exact: true })).toHaveCount(0);
});

journey('Missions that are done without a network arrive when it returns, once and with their photos', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await page.locator('mission-detail-page, zux-entity').first().waitFor();
  await openMission(page);
  await network(page, 'none');
  await answerWindow(page);
  await submit(page);
  await expect(page.getByText('Saved on this device').first()).toBeVisible();
  await expect(formOf(page)).toHaveCount(0);

  // The app is closed and opened again before there is a network.
  const sent: string[] = [];
  page.on('request', (request) => {
    if (request.url().endsWith('missionFinish')) sent.push(request.postData() ?? '');
  });
  await page.reload();
  await expect(page.getByText('Not sent yet').first()).toBeVisible();
  await network(page, 'wifi');
  await expect.poll(() => sent.length, { timeout: 30_000 }).toBe(1);
  expect(sent[0]).toContain('cloudinary');
  expect(sent[0]).toContain('The garland is missing');
  await page.reload();
  await page.getByText('Good').first().waitFor();
  await expect(page.getByText(TITLE, { exact: true })).toHaveCount(0);
  expect(sent).toHaveLength(1);
});

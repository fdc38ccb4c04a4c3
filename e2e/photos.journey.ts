/** Photos in missions: stores take them on the phone, and head office looks at them. */
import type { Page } from 'playwright';
import { camerasOn, connectCamera } from './camera';
import { type ClientOptions, cutNetwork, expect, journey, restoreNetwork, writeIn } from './journey';
import { tagPhoto } from './missions';

const TITLE = 'Price labels, aisle 4';

/** Opens a mission with photo questions on a phone with a camera. */
async function onPhone(openClient: (options: ClientOptions) => Promise<Page>) {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await page.context().grantPermissions(['geolocation']);
  await page.context().setGeolocation({ latitude: 45.76, longitude: 4.85 });
  await connectCamera(page);
  const form = page.locator('mission-form-page');
  const open = async (): Promise<void> => {
    await page.getByText('Missions', { exact: true }).first().click();
    await page.locator('zux-ion-modal').last().getByText(TITLE, { exact: true }).first().click();
    await page.locator('mission-detail-page zux-button.start, mission-detail-page zux-button.continue').click();
  };
  const startPhoto = async (tile: RegExp): Promise<void> => {
    await form.getByRole('button', { name: tile }).click();
    await page.getByText('Take a photo').click();
  };
  const shoot = async (tag: string): Promise<void> => {
    await page.getByRole('button', { name: 'Take the photo' }).click();
    await tagPhoto(page, tag);
  };
  await open();
  return { page, form, startPhoto, shoot };
}

journey('A photo is back although the phone has closed the app while its camera was open', async ({ openClient }) => {
  const { page, form, startPhoto, shoot } = await onPhone(openClient);
  await form.getByRole('option', { name: 'Yes' }).first().click();
  await startPhoto(/Add photo/);
  await page.getByRole('button', { name: 'Take the photo' }).waitFor();
  // After the restart, the mission must open again by itself.
  await page.reload();
  await shoot('Top board');
  await expect(page.getByText('The photo that you had taken is back').first()).toBeVisible();
  await expect(form.getByText('1/5 maximum')).toBeVisible();
  await expect(form.getByRole('option', { name: 'Yes' }).first()).toHaveAttribute('aria-selected', 'true');
});

journey('A seller photographs the shelf, has it recognised, and sends it without a network', async ({ openClient }) => {
  const { page, form, startPhoto, shoot } = await onPhone(openClient);
  await form.getByRole('option', { name: 'Yes' }).first().click();
  for (const [tile, tag] of [
    [/Add photo/, 'Top board'],
    [/Add photo/, 'Eye level'],
    [/Add photo/, 'Bottom board'],
    [/Photo 1/, 'Eye level'],
  ] as const) {
    await startPhoto(tile);
    await shoot(tag);
  }
  await form.getByRole('button', { name: /Photo 2/ }).click();
  await page.getByText('Delete the photo').click();
  await expect(form.getByText('2/5 maximum')).toBeVisible();
  expect(await camerasOn(page)).toBe(0);

  await form.getByRole('button', { name: 'Recognise the photos' }).click();
  await page.getByRole('button', { name: /^Online/ }).click();
  await expect(page.getByText('No products found')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await cutNetwork(page);
  await form.getByRole('button', { name: 'Submit' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Not sent yet').first()).toBeVisible();
  const sending = page.waitForRequest((request) => request.url().endsWith('missionFinish'));
  await restoreNetwork(page);
  const { params } = (await sending).postDataJSON() as { params: { missiondata: Record<string, { extraData?: object }> } };
  const photos = Object.values(params.missiondata).find(({ extraData }) => extraData);
  const place = [4.85, 45.76];
  expect(photos).toMatchObject({
    value: [expect.stringContaining('cloudinary'), expect.stringContaining('cloudinary')],
    extraData: { 0: { tags: ['Eye level'] }, 1: { tags: ['Bottom board'] }, _geoloc: [place, place] },
  });
});

journey('A manager sees where a photo of an earlier answer was taken', async ({ openClient }) => {
  const page = await openClient({ device: 'web', user: 'store@marigold.example' });
  await expect(page).toHaveURL(/#\/menu\//);
  await page.evaluate(() => (location.hash = '#/menu/missions'));
  await page.getByRole('tab', { name: 'History' }).click();
  // Search, as other people may have finished many missions since.
  await writeIn(page.getByRole('textbox', { name: 'Search' }), 'Opening checklist');
  await page.getByText('Opening checklist').first().click();
  await page.locator('mission-results-page zux-form-capture .distance button').first().click();
  await expect(page.locator('zux-form-capture-map-dialog zux-map')).toBeVisible();
});

/** People flag and tag photos. */
import { readFileSync } from 'node:fs';
import { expect, journey, writeIn } from './journey';

const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);

const SOUND = Buffer.from('SUQzBAAAAAAAIlRTU0UAAAAOAAADTGF2ZjYwLjMuMTAwAAAAAAAAAAAAAAD/+1DEAAAAAAAAAAAAAAAAAAAAAAAA', 'base64');

journey('A photo keeps the flag and the tag that head office gave it', async ({ openClient }) => {
  const page = await openClient({ device: 'web', user: 'admin@marigold.example' });
  const photo = page.locator('zux-slides-media zux-ion-slide:not([inert])');
  const openFirst = async (): Promise<void> => {
    await expect(page).toHaveURL(/#\/menu\//);
    await page.evaluate(() => (location.hash = '#/menu/lists/photos'));
    // The address of the store.
    await page
      .getByText(/, \d{5} /)
      .first()
      .click();
  };
  await openFirst();
  await photo.getByRole('button', { name: 'Flag', exact: true }).click();
  await photo.getByRole('button', { name: 'Tag', exact: true }).click();
  await writeIn(photo.getByRole('searchbox', { name: 'Enter a tag' }), 'reflections');
  await page.keyboard.press('Enter');
  const saved = page.waitForResponse((response) => response.request().postData()?.includes('reflections') ?? false);
  await photo.getByRole('button', { name: 'Done' }).click();
  await saved;

  // The photo that was changed last comes first.
  await page.reload();
  await openFirst();
  await expect(photo.getByRole('button', { name: 'Remove the flag' })).toBeVisible();
  await expect(photo.getByText('reflections')).toBeVisible();
});

journey('A file of the computer and a stock photo are chosen in one dialog', async ({ openClient }) => {
  const page = await openClient({ device: 'web', user: 'admin@marigold.example' });
  await expect(page).toHaveURL(/#\/menu\//);
  const choose = (...acceptMode: string[]): Promise<string[]> =>
    page.evaluate(async (acceptMode) => {
      const app = document.querySelector('zux-app') as unknown as { getAsyncExtraData(request: object): Promise<unknown> };
      const params = { acceptMode, multiple: true };
      const answer = (await app.getAsyncExtraData({ type: 'file-uploader', params })) as { data: { value: string }[] } | null;
      return (answer?.data ?? []).map(({ value }) => value);
    }, acceptMode);
  const upload = async (name: string, mimeType: string, buffer: Buffer): Promise<void> => {
    const chooser = page.waitForEvent('filechooser');
    await page.getByRole('button', { name: 'Choose files or drop them here' }).click();
    await (await chooser).setFiles({ name, mimeType, buffer });
    await page.getByRole('button', { name: 'Insert 1' }).click();
  };
  const file = choose('image', 'unsplash');
  await upload('shelf.png', 'image/png', PICTURE);
  expect(await file).toEqual([expect.stringMatching(/^http.*\.png$/)]);

  // Browsers can't draw a photo as iPhones keep it.
  const phonePhoto = choose('image');
  await upload('IMG_0001.HEIC', 'image/heic', readFileSync('backend/media/photo.fixture.heic'));
  expect(await phonePhoto).toEqual([expect.stringMatching(/^http.*\.jpg$/)]);

  // A sound that somebody has uploaded can be chosen again.
  const sound = choose('audio');
  await upload('greeting.mp3', 'audio/mpeg', SOUND);
  const [address] = await sound;
  const again = choose('audio');
  await page.locator('app-media-picker-page zux-card-cell').first().click();
  await page.getByRole('button', { name: 'Insert 1' }).click();
  expect(await again).toEqual([address]);

  const photo = choose('image', 'unsplash');
  await page.getByRole('tab', { name: 'Stock photos' }).click();
  await page.locator('app-media-picker-page zux-card-cell').first().click();
  await page.getByRole('button', { name: 'Insert 1' }).click();
  expect(await photo).toEqual([expect.stringContaining('stock')]);
});

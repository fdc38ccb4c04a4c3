import sharp from 'sharp';
import { goodsOf, shelf } from '../backend/seed/drawings/scenes';
import { cutNetwork, expect, journey, keptOnDevice, writeIn } from './journey';
import { addPhoto, formOf, openMission, tagPhoto } from './missions';

const photoOf = async (word: string) => ({
  name: `${word}.jpg`,
  mimeType: 'image/jpeg',
  buffer: await sharp(Buffer.from(shelf('', word)))
    .jpeg()
    .toBuffer(),
});

journey('A seller has the products on a shelf recognised, also without a network', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example', isNew: true, hasWorker: true });
  await page.getByRole('button', { name: 'Skip' }).click();
  await page.getByRole('button', { name: 'Download now' }).click();
  await keptOnDevice(page);
  await cutNetwork(page);
  await page.getByText('Missions', { exact: true }).click();
  await openMission(page, 'Shelf share: coffee', page.locator('zux-ion-modal').last());
  await addPhoto(page, await photoOf('coffee'));
  const recognise = formOf(page).getByRole('button', { name: 'Recognise the photos' });
  await recognise.click();
  const products = formOf(page).getByRole('spinbutton', { name: /^Products on the shelf/ });
  const [coffee, tea] = [goodsOf('coffee').length, goodsOf('tea').length];
  await expect(products).toHaveValue(String(coffee));
  await expect(formOf(page).getByRole('button', { name: 'Show the results' })).toBeVisible();
  await addPhoto(page, await photoOf('tea'));
  await recognise.click();
  await expect(products).toHaveValue(String(coffee + tea));
  // The buttons return when the progress bar has ended.
  await expect(async () => {
    await formOf(page).getByRole('button', { name: 'Show the results' }).click();
    await expect(page.getByText('Our share of the surface', { exact: true })).toBeVisible({ timeout: 5000 });
  }).toPass();
  await expect(page.getByText('At eye level', { exact: true })).toHaveCount(0);
});

journey('The backend finds the same products as the device', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await page.getByText('Missions', { exact: true }).click();
  await openMission(page, 'Price labels, aisle 4', page.locator('zux-ion-modal').last());
  await addPhoto(page, await photoOf('honey'));
  await tagPhoto(page, 'Top board');
  const products = formOf(page).getByRole('spinbutton', { name: /^Products on the photos/ });
  const recognise = formOf(page).getByRole('button', { name: 'Recognise the photos' });
  for (const place of ['Online', 'Offline', 'Online']) {
    await recognise.click();
    await page.getByRole('button', { name: new RegExp(`^${place}`) }).click();
    await expect(products).toHaveValue(String(goodsOf('honey').length));
    await expect(page.getByText('The photos have been recognised').first()).toBeVisible();
    await expect(formOf(page).getByRole('button', { name: 'Show the results' })).toBeVisible();
    await writeIn(products, '0');
  }
});

/** What people hold before the camera: the codes of products. */
import { barcodePicture, camerasOn, connectCamera } from './camera';
import { expect, journey } from './journey';

const UNKNOWN = '4006381333931';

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

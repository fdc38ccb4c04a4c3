/** Managers draw, write and comment on the photos that stores send. */
import type { Locator, Page } from 'playwright';
import { connectCamera } from './camera';
import { expect, journey, typeKeys } from './journey';

const SPOTS = [
  [0.2, 0.3],
  [0.7, 0.35],
  [0.45, 0.8],
] as const;

/** Opens the photo of an earlier answer on the whole screen. */
async function openPhoto(page: Page, mission = 'Opening checklist'): Promise<void> {
  await page.getByRole('tab', { name: 'History' }).click();
  await page.getByText(mission).first().click();
  // The drawing lies over the photo and would take the click.
  await page.locator('mission-results-page zux-form-capture img').first().click({ force: true });
  await expect(page.locator('zux-slides-media zux-photo-view .photo').first()).toBeVisible();
}

async function openEditor(page: Page): Promise<Locator> {
  await page.locator('zux-slides-media').getByRole('button', { name: 'Draw and write' }).first().click();
  const editor = page.locator('zux-photo-editor');
  await expect(editor.getByRole('button', { name: 'Draw on the photo' })).toBeEnabled();
  return editor;
}

/** Draws a line with the mouse; the places are shares of the photo's width and height. */
async function draw(page: Page, editor: Locator, way: readonly (readonly [number, number])[]): Promise<void> {
  const { x, y, width, height } = (await editor.locator('.annotations-container').boundingBox())!;
  const [first, ...rest] = way.map(([left, top]) => [x + left * width, y + top * height] as const);
  await page.mouse.move(...first!);
  await page.mouse.down();
  for (const place of rest) await page.mouse.move(...place, { steps: 5 });
  await page.mouse.up();
}

/** The places of the comments, in percent of the photo's width and height. */
const spotsOf = (photo: Locator): Promise<number[][]> =>
  photo.evaluate((element) => {
    const frame = element.getBoundingClientRect();
    return [...element.querySelectorAll('.dot')].map((dot) => {
      const { left, top, width, height } = dot.getBoundingClientRect();
      const share = (at: number, start: number, size: number) => (100 * (at - start)) / size;
      return [share(left + width / 2, frame.left, frame.width), share(top + height / 2, frame.top, frame.height)];
    });
  });

journey('A manager writes on a photo, and it stands at the same spots on the phone', async ({ openClient }) => {
  const page = await openClient({ user: 'store@marigold.example', path: 'menu/missions', hasMotion: true });
  await openPhoto(page);
  const before = (await spotsOf(page.locator('zux-photo-view .photo').first())).length;
  const editor = await openEditor(page);
  const press = (name: string) => editor.getByRole('button', { name, exact: true }).click();
  await press('Draw on the photo');
  await editor.getByRole('radio', { name: 'Red' }).click();
  await editor.getByRole('slider').press('PageUp');
  await draw(page, editor, [[0.2, 0.2], [0.5, 0.5], [0.8, 0.2]]); // prettier-ignore
  await draw(page, editor, [[0.2, 0.8], [0.8, 0.8]]); // prettier-ignore
  await press('Undo');
  await expect(editor.getByRole('button', { name: 'Redo' })).toBeEnabled();
  await press('Done');

  await press('Comment on a spot');
  for (const [index, [left, top]] of SPOTS.entries()) {
    const { width, height } = (await editor.locator('.annotations-container').boundingBox())!;
    await editor.locator('.annotations-container').hover({ position: { x: left * width, y: top * height } });
    // Enlarges the photo, to hit the very spot.
    await page.mouse.wheel(0, -300);
    await page.mouse.down();
    await page.mouse.up();
    await expect(page.locator('.zux-tooltip-box .note')).toBeFocused();
    await typeKeys(page, `Comment ${index + 1}`);
    await page.locator('.zux-tooltip-box').getByRole('button', { name: 'Save' }).click();
    await expect(page.locator('.zux-tooltip-box')).toHaveCount(0);
  }
  await press('Done');
  await press('Write on the photo');
  await typeKeys(page, 'Well done');
  await press('Done');
  const stored = page.waitForResponse((answer) => /annotatePhoto/.test(answer.url()) && answer.request().method() !== 'GET');
  await press('Save');
  await expect(editor).toHaveCount(0);
  expect((await stored).ok()).toBe(true);

  const phone = await openClient({ device: 'phone', user: 'store@marigold.example', path: 'menu/missions' });
  await openPhoto(phone);
  const photo = phone.locator('zux-photo-view .photo').first();
  await expect(photo.getByText('Well done')).toBeVisible();
  const spots = (await spotsOf(photo)).slice(before);
  spots.forEach(([x, y], index) => {
    expect(Math.abs(x! - 100 * SPOTS[index]![0])).toBeLessThan(0.5);
    expect(Math.abs(y! - 100 * SPOTS[index]![1])).toBeLessThan(0.5);
  });
  expect(spots).toHaveLength(SPOTS.length);

  // Leaving before saving asks first; then nothing is stored.
  const again = await openEditor(phone);
  await again.getByRole('button', { name: 'Clear the drawing' }).click();
  await phone.getByRole('button', { name: 'Discard what I entered' }).click();
  await expect(again.locator('.dot')).toHaveCount(0);
  await phone.keyboard.press('Escape');
  await phone.getByRole('button', { name: 'Discard what I entered' }).click();
  await expect(again).toHaveCount(0);
  await expect(photo.getByText('Well done')).toBeVisible();
});

journey(
  'A store manager writes on a new photo, the region answers there, and both find all of it again',
  async ({ openClient }) => {
    const page = await openClient({ device: 'phone', user: 'store@marigold.example', path: 'menu/missions' });
    await connectCamera(page);
    await page.getByText('The closing round', { exact: true }).first().click();
    await page.locator('mission-detail-page zux-button.start, mission-detail-page zux-button.continue').click();
    const form = page.locator('mission-form-page');
    await form.getByRole('button', { name: 'Next' }).click();
    await form.getByRole('button', { name: /Add photo/ }).click();
    await page.getByText('Take a photo').click();
    await page.getByRole('button', { name: 'Take the photo' }).click();
    const editor = page.locator('zux-photo-editor');
    const open = async () => {
      await form.getByRole('button', { name: /: Photo$/ }).click();
      await page.getByText('Draw and write').click();
    };
    await open();
    await editor.getByRole('button', { name: 'Write on the photo' }).click();
    await typeKeys(page, 'Lights are off');
    await editor.getByRole('button', { name: 'Done' }).click();
    await editor.getByRole('button', { name: 'Save' }).click();
    await expect(editor).toHaveCount(0);
    await open();
    await expect(editor.getByText('Lights are off')).toBeVisible();
    await page.keyboard.press('Escape');
    await expect(editor).toHaveCount(0);
    await form.getByRole('button', { name: 'Submit' }).click();
    await page.getByRole('button', { name: 'Yes' }).click();
    await page.getByRole('button', { name: 'OK' }).click();

    // Head office answers on the photo, and the store hears of it.
    const region = await openClient({ user: 'region@marigold.example', path: 'menu/missions', hasMotion: true });
    await openPhoto(region, 'The closing round');
    const photo = (on: Page) => on.locator('zux-photo-view .photo').first();
    await expect(photo(region).getByText('Lights are off')).toBeVisible();
    const answer = await openEditor(region);
    await answer.getByRole('button', { name: 'Write on the photo' }).click();
    await typeKeys(region, 'Thank you');
    await answer.getByRole('button', { name: 'Done', exact: true }).click();
    await answer.getByRole('button', { name: 'Save', exact: true }).click();
    await page.locator('zux-toast').getByText('Your photo of The closing round').click();
    await page.locator('mission-results-page zux-form-capture img').first().click({ force: true });
    for (const words of ['Lights are off', 'Thank you']) await expect(photo(page).getByText(words)).toBeVisible();
    await region.reload();
    await openPhoto(region, 'The closing round');
    for (const words of ['Lights are off', 'Thank you']) await expect(photo(region).getByText(words)).toBeVisible();
  },
);

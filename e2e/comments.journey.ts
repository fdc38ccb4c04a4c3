/** Head office and stores talk about the work, beside it. */
import type { Locator, Page } from 'playwright';
import { expect, journey, typeKeys, untilQuiet, writeIn } from './journey';

const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);
const network = (page: Page, type: 'none' | 'wifi') => page.evaluate((name) => window.playedPhone.set({ network: name }), type);

async function openMission(page: Page): Promise<Locator> {
  await page.getByRole('tab', { name: 'History' }).click();
  await writeIn(page.locator('zux-grid input[placeholder=Search]').first(), 'All questions');
  await page.getByRole('row', { name: /All questions.*0201 LPD/ }).click();
  return page.locator('mission-results-page');
}

async function say(comments: Locator, text: string): Promise<void> {
  const box = comments.getByRole('textbox', { name: 'Add a comment' });
  await box.click();
  await typeKeys(box, text);
}

journey('Head office asks about a mission beside its answers, and the seller answers on the phone', async ({ openClient }) => {
  const seller = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await untilQuiet(seller);
  const office = await openClient({ user: 'office@marigold.example', path: 'menu/missions' });
  const mission = await openMission(office);
  const comments = mission.locator('app-comments-page');
  await mission.getByRole('button', { name: 'Comments 25' }).click();
  await expect(comments.getByText('It hides the lamp')).toBeVisible();

  await say(comments, 'Is the lamp new? <3 @');
  const people = office.locator('zux-ion-modal').last();
  await writeIn(people.locator('zux-grid input[placeholder=Search]'), "Margaux D'Angelo");
  await people.locator('.row.entry', { hasText: 'seller@marigold.example' }).click();
  await people.getByRole('button', { name: 'Done' }).click();
  await expect(comments.getByRole('textbox', { name: 'Add a comment' })).toBeFocused();
  // The notification is shown for a few seconds only, so wait for it before it comes.
  const told = seller.locator('zux-toast .message', { hasText: 'named you in a comment' }).click();
  await office.keyboard.press('Enter');
  await expect(comments.getByText("Is the lamp new? <3 @Margaux D'Angelo")).toBeVisible();
  await told;
  const talk = seller.locator('app-comments-page');
  await expect(talk.getByText('Is the lamp new?')).toBeVisible();

  await comments.getByRole('button', { name: 'Choose from the library' }).click();
  const picker = office.locator('app-media-picker-page');
  const chooser = office.waitForEvent('filechooser');
  // The second click comes before the dialog of the browser covers the page.
  await picker.getByText('Choose a file or drop it here').dblclick();
  await (await chooser).setFiles({ name: 'lamp.png', mimeType: 'image/png', buffer: PICTURE });
  await picker.getByRole('button', { name: /Insert/ }).click();
  await expect(comments.getByRole('button', { name: 'Photo', exact: true })).toBeVisible();
  await expect(mission.getByRole('button', { name: 'Comments 27' })).toBeVisible();
  await expect(talk.getByRole('button', { name: 'Photo', exact: true })).toBeVisible();

  await talk.locator('.row', { hasText: 'Is the lamp new?' }).getByRole('button', { name: 'Comment' }).click();
  await expect(talk.getByText('Answer to')).toBeVisible();
  await say(talk, 'It came on Monday');
  await talk.getByRole('button', { name: 'Post' }).click();
  await expect(office.locator('zux-toast .message', { hasText: 'answered your comment' })).toBeVisible();
  await expect(comments.getByText('It came on Monday')).toBeVisible();
  await expect(mission.getByRole('button', { name: 'Comments 28' })).toBeVisible();

  // Without a network the comment waits, and then arrives once.
  await network(seller, 'none');
  await say(talk, 'The old one is in the cellar');
  await talk.getByRole('button', { name: 'Post' }).click();
  await expect(talk.locator('.row', { hasText: 'in the cellar' })).toHaveCount(1);
  await network(seller, 'wifi');
  await expect(comments.getByText('The old one is in the cellar')).toHaveCount(1);
  await expect(seller.getByRole('tab', { name: 'Comments 29' })).toBeVisible();
  await expect(talk.locator('.row', { hasText: 'in the cellar' })).toHaveCount(1);
});

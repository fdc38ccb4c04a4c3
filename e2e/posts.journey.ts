/** Colleagues open a post and talk about it. */
import { expect, journey, typeKeys, writeIn } from './journey';

const edition = 'quelm';

journey('A manager and a seller talk below a post, and whoever is named is led there', async ({ openClient }) => {
  const seller = await openClient({ edition, user: 'seller@quill.example', device: 'phone' });
  await seller.waitForURL(/menu/);
  const region = await openClient({ edition, user: 'region@quill.example', path: 'menu/feeds' });
  const card = region.locator('.middle zux-card-feed', { hasText: 'What stands in front of the window' }).first();
  await card.locator('.description').click();
  const post = region.locator('app-feed-dialog-page');
  // Comment with a video.
  await post.getByRole('button', { name: 'Choose from the library' }).click();
  const picker = region.locator('app-media-picker-page');
  const chooser = region.waitForEvent('filechooser');
  await picker.getByText('Choose a file or drop it here').click();
  await (await chooser).setFiles('backend/seed/files/demo-full-shelf.webm');
  await picker.getByRole('button', { name: /Insert/ }).click();
  await expect(post.locator('.row zux-videoplayer-core')).toBeVisible();

  const box = post.getByRole('textbox', { name: 'Add a comment' });
  await box.click();
  await typeKeys(box, 'Show us yours @');
  const people = region.locator('zux-ion-modal').last();
  await writeIn(people.locator('zux-grid input[placeholder=Search]'), 'seller@quill');
  await people.locator('.row.entry', { hasText: 'seller@quill.example' }).click();
  await people.getByRole('button', { name: 'Done' }).click();
  await expect(box).toBeFocused();
  await region.keyboard.press('Enter');
  const said = post.locator('.row', { hasText: 'Show us yours' });
  await expect(said).toBeVisible();

  // The notification leads her to the post, where she answers.
  await seller.locator('zux-toast .message', { hasText: 'named you in the news' }).click();
  const read = seller.locator('app-feed-dialog-page');
  await read.locator('.row', { hasText: 'Show us yours' }).getByRole('button', { name: 'Comment' }).tap();
  await expect(read.getByText('Answer to')).toBeVisible();
  await typeKeys(read.getByRole('textbox'), 'Tomorrow');
  await read.getByRole('button', { name: 'Post' }).tap();
  await expect(read.locator('.row', { hasText: 'Tomorrow' })).toBeVisible();
  await expect(post.locator('.row', { hasText: 'Tomorrow' })).toBeVisible();

  // An answer to a comment that has been deleted meanwhile is refused: the text returns to its field, and a message says why.
  await read.locator('.row', { hasText: 'Show us yours' }).getByRole('button', { name: 'Comment' }).tap();
  await typeKeys(read.getByRole('textbox'), 'Or on Monday');
  await said.getByRole('button', { name: 'More' }).click();
  await region.getByText('Delete', { exact: true }).click();
  await region.getByRole('button', { name: 'Yes' }).click();
  await expect(said).toHaveCount(0);
  await read.getByRole('button', { name: 'Post' }).tap();
  await expect(seller.getByText('This comment has been deleted meanwhile.')).toBeVisible();
  await seller.getByRole('button', { name: 'OK', exact: true }).tap();
  await expect(read.getByRole('textbox')).toHaveText('Or on Monday');
});

journey('Photos of a post fill the screen of the phone, and its comments are a tap away', async ({ openClient }) => {
  const page = await openClient({ user: 'seller@marigold.example', device: 'phone', path: 'menu/feeds' });
  const card = page.locator('.posts zux-card-feed', { hasText: 'The new window goes up' }).first();
  await card.locator('.media.photo').tap();
  const detail = page.locator('app-feed-detail-page');
  const words = detail.getByText('View all 3 comments');
  await expect(words).toBeVisible();
  await detail.locator('zux-photo-view').first().tap();
  await expect(words).toBeHidden();
  await detail.locator('zux-photo-view').first().tap();
  await words.tap();
  const comments = page.locator('app-feed-comments-page');
  await expect(comments.getByText('it leaves tomorrow with the second truck')).toBeVisible();
  await comments.getByRole('button', { name: 'Close' }).tap();
  await expect(card).toBeInViewport();
});

journey('An editor tells of an article in the news, and a seller opens it there', async ({ openClient }) => {
  const title = 'Gift wrapping in four steps';
  const page = await openClient({ edition, user: 'office@quill.example', path: 'menu/questions/wiki' });
  await page.getByRole('article').filter({ hasText: title }).getByRole('button', { name: 'More' }).click();
  await page.getByText('Write a post about it').click();
  await page.getByRole('button', { name: 'Post', exact: true }).click();
  await expect(page.locator('zux-toast').getByText('Your post is published')).toBeVisible();

  const reader = { edition, user: 'seller@quill.example', device: 'phone', path: 'menu/feeds', language: 'fr' } as const;
  const seller = await openClient(reader);
  await seller.locator('.feed-wiki', { hasText: title }).first().tap();
  await expect(seller.getByText('A ribbon hides what went wrong')).toBeVisible();
});

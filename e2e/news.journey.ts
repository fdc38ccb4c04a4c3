import { cutNetwork, expect, journey, restoreNetwork, writeIn } from './journey';

journey('A seller reads the news, likes, answers an invitation and confirms what she has read', async ({ openClient }) => {
  const page = await openClient({ user: 'seller@quill.example', edition: 'quelm', device: 'phone', path: 'menu/feeds' });
  const banner = page.locator('app-post-banners');
  await expect(banner.getByText('2 posts to read')).toBeVisible();
  const post = (text: string) => page.locator('app-feeds-page zux-card-feed', { hasText: text }).first();
  const poll = post('What stands in front of the window this week?');
  await poll.scrollIntoViewIfNeeded();
  await expect(poll.getByText('86 votes')).toBeVisible();

  // A like counts at once, and the people who like the post can be searched by name.
  const likes = poll.getByRole('button', { name: /\d+ likes/ });
  const before = parseInt((await likes.textContent()) ?? '');
  await poll.getByRole('button', { name: 'Like', exact: true }).click();
  await expect(likes).toHaveText(new RegExp(`${before + 1} likes`));
  await likes.click();
  const people = page.locator('app-entity-action-page');
  await expect(people.getByText(`${before + 1} likes`)).toBeVisible();
  await writeIn(people.getByRole('textbox', { name: 'Search' }), 'Emily Hughes');
  await expect(people.locator('zux-card-list')).toHaveCount(1);
  await expect(people.getByText('1 like')).toBeVisible();
  await people.getByRole('button', { name: 'Close' }).click();

  const opening = post('We open again after three weeks of works');
  await opening.scrollIntoViewIfNeeded();
  await opening.getByRole('button', { name: 'Participate (16)' }).click();
  await expect(opening.getByText('Participate (17)')).toBeVisible();

  const french = post('Une cliente est revenue');
  await french.scrollIntoViewIfNeeded();
  await french.getByRole('button', { name: 'See the translation' }).click();
  await expect(french.getByText(/^A customer came back only to say thank you/)).toBeVisible();

  await page.reload();
  await banner.getByRole('button', { name: 'See all' }).click();
  const unread = page.locator('app-feeds-filter-page');
  await expect(unread.locator('zux-card-feed')).toHaveCount(2);
  await unread.getByRole('button', { name: 'Confirm reading' }).first().click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(unread.locator('zux-card-feed')).toHaveCount(1);
  await unread.getByRole('button', { name: /Close|Back/ }).click();
  await expect(banner.getByText('1 post to read')).toBeVisible();
});

journey('Head office narrows the news, and a region hears at once of its event', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example', path: 'menu/feeds' });
  const news = page.locator('app-feeds-page');
  const menu = news.locator('app-filter-menu');
  const all = news.locator('.middle > zux-ion-content zux-card-feed');
  await expect(all.first()).toBeVisible();
  const filtered = news.locator('.filtered');
  await menu.getByRole('button', { name: /window/ }).click();
  await expect(filtered.getByText('4 posts')).toBeVisible();
  await menu.getByRole('button', { name: /Marigold Stores/ }).click();
  await expect(filtered.getByText(/^\s*\d\d posts/)).toBeVisible();
  await menu.getByRole('button', { name: /Marigold Stores/ }).click();
  await expect(filtered).toBeHidden();

  const region = await openClient({ user: 'region@marigold.example', path: 'menu/feeds' });
  const posts = region.locator('app-feeds-page .middle zux-card-feed');
  await expect(posts.first()).toBeVisible();
  await page.goto(`${page.url().split('#')[0]}#/menu/calendar`);
  await page.locator('calendar-page').getByRole('button', { name: 'Create' }).click();
  await writeIn(page.getByRole('textbox', { name: 'Title' }), 'Round of the windows');
  await page.getByText('Private', { exact: true }).click();
  await page.getByText('Public', { exact: true }).last().click();
  await page.getByRole('button', { name: 'Create' }).last().click();
  await region.getByRole('button', { name: '1 new post' }).click();
  await expect(posts.filter({ hasText: 'Round of the windows' })).toBeVisible();
  await expect(region.getByRole('button', { name: '1 new post' })).toBeHidden();
});

journey('A poll that is answered in a dead spot counts the answer once the network is back', async ({ openClient }) => {
  const page = await openClient({ user: 'store@marigold.example', device: 'phone', path: 'menu/feeds' });
  const poll = page.locator('app-feeds-page zux-card-feed', { hasText: 'What stands in front of the window this week?' }).first();
  await poll.getByRole('button', { name: 'Answer' }).click();
  await page.getByRole('option', { name: 'The plant' }).click();
  await page.getByRole('button', { name: 'Submit' }).click();
  await cutNetwork(page);
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(page.getByText('1 entry will be sent')).toBeVisible();
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await restoreNetwork(page);
  await expect(poll.getByText('87 votes')).toBeVisible();
});

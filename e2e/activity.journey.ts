/** Notifications: what is new for somebody, and what he has read. */
import { expect, journey } from './journey';

journey('A seller reads what is new, and what was read stays so', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example', path: 'menu/activity' });
  const inbox = page.locator('app-activity-page');
  // The class marks what is unread, so the count falls from four to three when one of them is
  // opened.
  const unread = inbox.locator('zux-card-notification.unread');
  await expect(unread).toHaveCount(4);
  await inbox.getByText('New task', { exact: true }).click();
  await expect(unread).toHaveCount(3);

  await page.reload();
  await inbox.getByRole('button', { name: 'Unread', exact: true }).click();
  await expect(inbox.getByText('New mission', { exact: true })).toBeVisible();
  // Checked after another notification is visible, since a list that is still empty would have
  // none of this title either.
  await expect(inbox.getByText('New task', { exact: true })).toHaveCount(0);
  await inbox.getByRole('button', { name: 'More' }).click();
  await page.getByText('Mark all as read', { exact: true }).click();
  await expect(inbox.getByText('You have read everything')).toBeVisible();
});

journey('The photo of a post that a notification opens is closed by its cross', async ({ openClient }) => {
  const page = await openClient({ user: 'seller@marigold.example', device: 'iphone', path: 'menu/activity' });
  await page.getByRole('button', { name: 'Unread', exact: true }).tap();
  await page.getByText('News from head office').first().tap();
  const post = page.locator('zux-feed-detail');
  await post.getByRole('button', { name: 'Close' }).tap();
  // The cross has to close the whole post and not just the photo, so the element itself must be
  // gone.
  await expect(post).toHaveCount(0);
  await expect(page.getByText('News from your region')).toBeVisible();
  // Opening the post has made it read, so the filter for unread ones drops it, while the other
  // news stays.
  await expect(page.getByText('News from head office')).toHaveCount(0);
});

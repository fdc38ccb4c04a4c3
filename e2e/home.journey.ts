import type { Page } from 'playwright/test';
import { expect, journey } from './journey';

const namesOf = (page: Page) => page.locator('app-home-widget zux-grid .title');

async function goTo(page: Page, path: string): Promise<void> {
  await page.waitForURL(/menu/);
  await page.goto(`${page.url().split('#')[0]}#/menu/${path}`);
}

journey('Somebody ticks a task and closes its list at once', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'store@marigold.example' });
  const lists = page.locator('app-memos-grid');
  await expect(lists.getByText('1/3')).toBeVisible();
  await lists.getByText('Store', { exact: true }).click();
  await page.locator('memo-list-page zux-memo-list').first().locator('zux-form-checkbox:not([disabled])').first().click();
  await page.locator('memo-list-page').getByRole('button', { name: 'Close' }).click();
  await expect(lists.getByText('2/3')).toBeVisible();
  await page.reload();
  await expect(lists.getByText('2/3')).toBeVisible();
});

journey('Somebody arranges the home page on the phone and finds it so on the web', async ({ openClient }) => {
  const user = { edition: 'quelm', user: 'store@quill.example' } as const;
  const page = await openClient({ ...user, device: 'phone' });
  await goTo(page, 'home');
  await expect(namesOf(page).first()).toHaveText('Missions');
  await page.getByText('Arrange this page').click();
  const [shown, hidden] = [0, 1].map((index) => page.locator('zux-section-list section').nth(index));
  await shown.locator('.item', { hasText: 'My tasks' }).getByRole('button', { name: 'More' }).click();
  await page.getByText('Hide', { exact: true }).click();
  await expect(hidden.getByText('My tasks')).toBeVisible();
  await shown.getByRole('button', { name: 'Move Polls' }).press('ArrowUp');
  await page.getByText('Save', { exact: true }).click();
  await expect(page.locator('app-memos-grid')).toHaveCount(0);

  const web = await openClient(user);
  await goTo(web, 'managerhome');
  await expect(web.locator('app-requests-grid')).toBeVisible();
  await expect(web.locator('app-memos-grid')).toHaveCount(0);
  await expect(namesOf(web)).toHaveText(['Missions', 'Polls', 'Requests']);
});

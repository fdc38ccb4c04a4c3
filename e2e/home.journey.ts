import type { Page, Route } from 'playwright/test';
import { swipe } from './finger';
import { expect, journey } from './journey';

const namesOf = (page: Page) => page.locator('app-home-widget zux-grid .title');

async function goTo(page: Page, path: string): Promise<void> {
  await page.waitForURL(/menu/);
  await page.goto(`${page.url().split('#')[0]}#/menu/${path}`);
}

journey('Somebody ticks a task and closes its list at once, while another list fails', async ({ openClient }) => {
  const calls = { '**/api/contacts?*': (route: Route) => route.fulfill({ status: 500 }) };
  const page = await openClient({ device: 'phone', user: 'store@marigold.example', calls });
  await expect(page.locator('app-contacts-grid').getByRole('button', { name: 'Try again' })).toBeVisible();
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
  // The list also contains other widgets; these are in this order.
  await expect(namesOf(web)).toContainText(['Missions', 'Polls', 'Requests', 'Contacts']);
});

journey('A seller looks at a mission, schedules it and begins it from the list, which is read again', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  const row = (title: string) => page.locator('app-missions-grid zux-grid .entry', { hasText: title });
  const mission = page.locator('mission-detail-page');
  await row('Price labels, aisle 4').getByText('Price labels, aisle 4').tap();
  await expect(mission.getByRole('button', { name: 'Start' })).toBeVisible();
  // Colleagues may have done others meanwhile.
  const reading = page.waitForRequest((request) => /"collectionName":"missions".*\["mission"\]/.test(request.postData() ?? ''));
  await mission.getByRole('button', { name: 'Close' }).tap();
  await reading;

  await swipe(page, row('Price labels, aisle 4'));
  await row('Price labels, aisle 4').getByRole('button', { name: 'Schedule' }).tap();
  await page.getByRole('button', { name: 'Save' }).tap();
  await expect(page.getByText('The mission has its new date.').first()).toBeVisible();
  // Decline to add the mission to the phone's own calendar.
  await page.getByRole('button', { name: 'No', exact: true }).tap();

  await row('Price labels, aisle 4').getByText('Price labels, aisle 4').tap();
  await mission.getByRole('button', { name: 'Start' }).tap();
  await page.locator('mission-form-page').getByRole('button', { name: 'Close' }).tap();
  await expect(row('Price labels, aisle 4').getByText('Booked')).toBeVisible();
});

/** Head office starts a challenge for sales. A seller reports hers on the phone, and everybody sees the ranking. */
import type { Page } from 'playwright';
import { expect, journey, writeIn } from './journey';

const field = (page: Page, name: string) => page.locator(`[attr-name="f-${name}"]`);
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click();
const picker = (page: Page) => page.locator('zux-form-autocomplete-dialog');

/** Chooses an entry in the picker of a field; `at` is the picker's number within the field. */
async function pick(page: Page, name: string, title: string, at = 0): Promise<void> {
  await field(page, name).locator('button[role=combobox]').nth(at).click();
  await writeIn(picker(page).getByPlaceholder('Search').last(), title);
  await picker(page).getByText(title, { exact: true }).first().click();
  await page.keyboard.press('Escape');
  await expect(picker(page)).toHaveCount(0);
}

async function choose(page: Page, name: string, title: string): Promise<void> {
  await field(page, name).click();
  await picker(page).getByText(title, { exact: true }).click();
  await expect(picker(page)).toHaveCount(0);
}

async function chooseDay(page: Page, name: string, month: 'Previous' | 'Next'): Promise<void> {
  await field(page, name).locator('.input-container').click();
  const calendar = page.locator('zux-calendar').last();
  await calendar.getByRole('button', { name: month }).click();
  await calendar.getByText('20', { exact: true }).first().click();
  await page.keyboard.press('Escape');
  await expect(page.locator('zux-calendar')).toHaveCount(0);
}

async function addTarget(page: Page, at: number, ...texts: string[]): Promise<void> {
  await press(page, 'Add a target');
  const inputs = field(page, 'targets').locator('article').nth(at).locator('input');
  for (const [index, text] of texts.entries()) await writeIn(inputs.nth(index), text);
}

journey('Two teams sell for rewards: one reports, the other device shows the new ranking', async ({ openClient }) => {
  const office = await openClient({ edition: 'quelm', user: 'office@quill.example', path: 'menu/incentives' });
  await press(office, 'New incentive');
  await writeIn(field(office, 'title').locator('input'), 'Stories for winter');
  await chooseDay(office, 'startDate', 'Previous');
  await chooseDay(office, 'endDate', 'Next');
  await press(office, 'Next');
  await choose(office, 'type', 'Targets');
  await addTarget(office, 0, 'Large stores', '100', 'A day off');
  await addTarget(office, 1, 'Small stores', '50', 'Cake');
  await press(office, 'Next');
  await pick(office, 'products', 'Salt and Small Hours');
  await press(office, 'Next');
  await choose(office, 'partType', 'Teams');
  await pick(office, 'participants', 'Lancaster', 0);
  await pick(office, 'participants', 'Bloomsbury', 1);
  await press(office, 'Save');
  await office.getByText('Stories for winter', { exact: true }).click();
  await expect(office.locator('zux-card-incentive-rank')).toHaveCount(2);

  const seller = await openClient({ device: 'phone', edition: 'quelm', user: 'seller@quill.example', path: 'menu/incentives' });
  await seller.getByText('Stories for winter', { exact: true }).click();
  const detail = seller.locator('incentive-detail-page');
  await expect(detail.getByText('£ 50 left')).toBeVisible();
  await press(seller, 'Report sales');
  const more = seller.getByRole('button', { name: 'More Salt and Small Hours' });
  await more.click();
  await more.click();
  // When the network fails, the entered sales must not get lost.
  await seller.route('**/api/incentivesKpi/**', (route) => route.abort());
  await press(seller, 'Send');
  await press(seller, 'OK');
  await seller.unroute('**/api/incentivesKpi/**');
  await expect(more).toBeVisible();
  await press(seller, 'Send');
  await expect(detail.getByText('£ 28.02 left')).toBeVisible();
  await press(seller, 'Report sales');
  await press(seller, 'Reported so far');
  await expect(seller.locator('incentive-submissions-page').getByText('Salt and Small Hours')).toBeVisible();

  const store = await openClient({ device: 'phone', edition: 'quelm', user: 'store@quill.example', path: 'menu/incentives' });
  await store.getByText('Stories for winter', { exact: true }).click();
  await expect(store.locator('zux-card-incentive-rank').first()).toContainText(/1\s*Bloomsbury\s*44%/);

  const path = office.locator('zux-breadcrumbs').getByText('Incentives', { exact: true });
  await path.click();
  const row = office.getByRole('row').filter({ has: office.getByText('Stories for winter', { exact: true }) });
  for (const [action, tab] of [
    ['Archive', 'Archived'],
    ['Bring back', 'All'],
  ] as const) {
    await row.first().getByRole('button').last().click();
    await office.getByText(action, { exact: true }).last().click();
    await press(office, 'Yes');
    await office.getByRole('tab', { name: tab, exact: true }).click();
    await expect(row).toHaveCount(1);
  }
});

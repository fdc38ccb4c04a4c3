/** "Select all" must choose exactly as many entries as the bar says, and every action must change all of them with one request. */
import type { Page } from 'playwright/test';
import { cutNetwork, expect, journey, restoreNetwork, writeIn } from './journey';

/** Opens a page. The former page stays until this one is ready, so wait for its title. */
async function goTo(page: Page, path: string, title: string): Promise<void> {
  await page.goto(`${page.url().split('#')[0]}#/menu/${path}`);
  await expect(page.getByRole('heading', { name: title, exact: true, level: 1 })).toBeVisible();
}

/** Presses "Select all". Answers how many chosen entries the bar counts. */
async function selectAll(page: Page): Promise<number> {
  const bar = page.getByText(/^\d+ entr(y|ies) chosen$/);
  await page.getByRole('button', { name: 'Select all' }).click();
  await expect(bar).toBeVisible();
  return Number.parseInt((await bar.textContent()) ?? '', 10);
}

/** Collects the requests to matching addresses, with what they send. */
function listen(page: Page, name: RegExp): { params: Record<string, unknown> }[] {
  const calls: { params: Record<string, unknown> }[] = [];
  page.on('request', (request) => {
    if (name.test(request.url()) && request.method() === 'POST') calls.push(request.postDataJSON() as (typeof calls)[number]);
  });
  return calls;
}

journey('Head office validates, books and plans all missions of a list, and publishes all campaigns', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example' });
  await page.waitForURL(/menu/);
  const calls = listen(page, /businesslogic\/(missions(Validate|Book|Schedule)|generateCampaigns)$/);
  const idsOf = (call?: { params: Record<string, unknown> }) => (call?.params['ids'] as string[] | undefined)?.length;

  await goTo(page, 'missions?activeTab=tovalidate', 'Missions');
  const toValidate = await selectAll(page);
  expect(toValidate).toBeGreaterThan(20);
  await page.getByRole('button', { name: 'Validate' }).click();
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByText('Nothing here for now').or(page.locator('zux-grid.empty'))).toBeVisible();
  expect(calls.map(idsOf)).toEqual([toValidate]);

  await goTo(page, 'missions?activeTab=mymissions', 'Missions');
  const mine = await selectAll(page);
  await page.getByRole('button', { name: 'Book', exact: true }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect.poll(() => calls.map(idsOf)).toEqual([toValidate, mine]);
  // Others have finished some of the missions meanwhile; these stay chosen.
  await expect(page.getByText(`${mine - 4} of ${mine} are done.`)).toBeVisible();
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await expect(page.getByText('4 entries chosen')).toBeVisible();

  await page.reload();
  const planned = await selectAll(page);
  await page.getByRole('button', { name: 'Schedule', exact: true }).last().click();
  await page.locator('app-schedule-page').getByRole('button', { name: 'Save' }).click();
  await expect.poll(() => calls.map(idsOf)).toEqual([toValidate, mine, planned]);
  await page.getByRole('button', { name: 'OK', exact: true }).click();

  await goTo(page, 'campaigns', 'Campaigns');
  const campaigns = await selectAll(page);
  expect(campaigns).toBeGreaterThan(5);
  await page.getByRole('button', { name: 'Publish' }).last().click();
  await page.getByText('New stores', { exact: true }).click();
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText(/campaigns published, with \d+ missions/).first()).toBeVisible();
  expect(calls).toHaveLength(4);
});

journey('All contacts but one are tagged and deleted, also while nobody has counted them yet', async ({ openClient }) => {
  let count = () => {};
  const isCounted = new Promise<void>((resolve) => (count = resolve));
  const calls = { '**/contacts/count': async (route: import('playwright/test').Route) => (await isCounted, route.continue()) };
  const page = await openClient({ user: 'admin@marigold.example', path: 'menu/lists/contacts', calls });
  const dialog = page.locator('zux-ion-modal');
  const changes = listen(page, /contacts\/(updateAll|deleteAll)/);

  await page.getByText('Create', { exact: true }).click();
  await writeIn(dialog.locator('[attr-name="f-firstName"] input'), 'Wanda');
  await writeIn(dialog.locator('[attr-name="f-lastName"] input'), 'Quist');
  await dialog.getByText('Choose a store').click();
  await page.locator('zux-form-autocomplete-dialog zux-entity').first().click();
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(page.locator('app-grid .row').filter({ hasText: 'Wanda Quist' })).toBeVisible();
  await page.getByRole('button', { name: 'Select all' }).click();
  await expect(page.getByText('Everything is chosen')).toBeVisible();
  count();
  const bar = page.getByText(/^\d+ entries chosen$/);
  await expect(bar).toBeVisible();
  const all = Number.parseInt((await bar.textContent()) ?? '', 10);
  expect(all).toBeGreaterThan(20);

  await page.locator('app-grid .row').filter({ hasText: 'Wanda Quist' }).locator('.mark').click();
  await page.getByRole('button', { name: 'Tags', exact: true }).last().click();
  await dialog.getByText('Choose tags').first().click();
  await page.getByRole('option', { name: 'repairs' }).click();
  await page.keyboard.press('Escape');
  // When the network fails, the chosen tags must stay in the form.
  await cutNetwork(page);
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Everything you entered is still here')).toBeVisible();
  await restoreNetwork(page);
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await expect(dialog.getByText('repairs')).toBeVisible();
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect.poll(() => changes.length).toBe(1);
  await page.getByRole('button', { name: 'Delete' }).click();
  await expect(page.getByText(`Delete ${all - 1} entries?`)).toBeVisible();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.locator('app-grid .row')).toHaveCount(1);
  await expect(page.getByText('Wanda Quist')).toBeVisible();
  expect(changes).toHaveLength(2);
});

import { cutNetwork, expect, journey, restoreNetwork, typeKeys, untilQuiet } from './journey';

journey('A manager picks a colleague among all by typing', async ({ openClient }) => {
  const page = await openClient({ user: 'admin@marigold.example' });
  await page.waitForURL(/menu/);
  await page.goto(`${page.url().split('#')[0]}#/menu/lists/user`);
  await page.getByText('Pick a person').click();
  const dialog = page.locator('zux-ion-modal');
  const save = dialog.getByRole('button', { name: 'Continue' });
  await expect(dialog.locator('zux-entity').nth(5)).toBeVisible();
  // The start writes to the user's own record, after which lists of people are read again.
  await untilQuiet(page);
  const searches: string[] = [];
  page.on('request', (request) => {
    if (/\/api\/user\?.*"like"/.test(decodeURIComponent(request.url()))) searches.push(request.url());
  });
  await typeKeys(dialog.locator('zux-grid input').first(), 'chl');
  const found = dialog.locator('zux-entity', { hasText: 'Chloé' }).first();
  await found.click();
  await save.click();
  await expect(page.locator('output')).toHaveText('Chloé');
  expect(searches).toHaveLength(1);
});

journey('Chosen stores are still chosen when the list opens again, also all but some', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'admin@marigold.example' });
  await page.waitForURL(/menu/);
  await page.goto(`${page.url().split('#')[0]}#/menu/lists/locations`);
  const dialog = page.locator('zux-ion-modal');
  const rows = dialog.locator('zux-entity');
  const open = () => page.getByText('Pick stores').click();
  const save = () => dialog.getByRole('button', { name: 'Save' }).click();
  await open();
  for (const index of [0, 2, 3]) await rows.nth(index).click();
  await save();
  await expect(page.locator('output')).toContainText('3: {"_id":{"inq":');
  await open();
  await expect(dialog.getByText('3 selected')).toBeVisible();
  await dialog.getByText('Select all').click();
  for (const index of [0, 1]) await rows.nth(index).click();
  await save();
  await expect(page.locator('output')).toContainText(/^58: .*"nin"/);
  await open();
  await expect(dialog.getByText('58 selected')).toBeVisible();
});

journey('Rows stay when the network goes while scrolling, and the list goes on from there', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'admin@marigold.example' });
  await page.waitForURL(/menu/);
  await page.goto(`${page.url().split('#')[0]}#/menu/lists/missions`);
  // The former page only goes when this one is ready, so look for the list of this page.
  const list = page.locator('app-lists-page zux-grid');
  const count = () => list.evaluate((element: HTMLElement & { items?: unknown[] }) => element.items?.length);
  await expect.poll(count).toBe(20);
  await untilQuiet(page);
  await cutNetwork(page);
  await list.locator('zux-entity').nth(19).scrollIntoViewIfNeeded();
  await expect(list.getByText('Try again')).toBeVisible();
  expect(await count()).toBe(20);
  await restoreNetwork(page);
  await expect.poll(count).toBeGreaterThanOrEqual(40);
});

journey(
  'A filter joined by "or" adds photos to those of the first, also where that is about their stores',
  async ({ openClient }) => {
    const page = await openClient({ user: 'office@marigold.example', path: 'menu/photos' });
    const count = async (): Promise<number> => Number(/\/(\d+) items/.exec(await page.getByText(/\/\d+ items/).innerText())?.[1]);
    const add = async (field: string, value: string): Promise<void> => {
      await page.getByRole('button', { name: 'Add a filter' }).last().click();
      await page.getByText(field, { exact: true }).last().click();
      await page.getByRole('combobox', { name: field }).click();
      await page.getByRole('option', { name: value }).click();
      await page.keyboard.press('Escape');
    };
    const all = await count();
    await page.getByRole('button', { name: 'Filters' }).click();
    await add('Store: Tags', 'open on Sunday');
    await expect.poll(count).toBeLessThan(all);
    const ofStores = await count();
    await add('Flagged', 'Yes');
    await expect.poll(count).not.toBe(ofStores);
    expect(await count()).toBeGreaterThan(ofStores);
    await page.getByRole('button', { name: 'Select all' }).click();
    await expect(page.getByText(`${await count()} entries chosen`)).toBeVisible();
  },
);

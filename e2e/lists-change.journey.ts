import { expect, journey, writeIn } from './journey';

journey('A contact is created, changed and deleted in its list, and several are tagged at once', async ({ openClient }) => {
  const page = await openClient({ user: 'admin@marigold.example' });
  await page.waitForURL(/menu/);
  await page.goto(`${page.url().split('#')[0]}#/menu/lists/contacts`);
  const dialog = page.locator('zux-ion-modal');
  const rows = page.locator('app-grid .row');
  const mine = rows.filter({ hasText: 'Wanda Quist' });
  const changes: { url: string; body: string }[] = [];
  page.on('request', (request) => {
    if (/contacts\/(updateAll|deleteAll)/.test(request.url()))
      changes.push({ url: request.url(), body: request.postData() ?? '' });
  });

  await page.getByText('Create', { exact: true }).click();
  await writeIn(dialog.locator('[attr-name="f-firstName"] input'), 'Wanda');
  await writeIn(dialog.locator('[attr-name="f-lastName"] input'), 'Quist');
  await dialog.getByText('Choose a store').click();
  await page.locator('zux-form-autocomplete-dialog zux-entity').first().click();
  await dialog.getByRole('button', { name: 'Save' }).dblclick();
  await expect(mine).toHaveCount(1);

  await mine.click();
  await expect(dialog.getByText('Quist').first()).toBeVisible();
  await dialog.getByRole('button', { name: 'Close' }).click();
  await mine.hover();
  await mine.getByRole('button', { name: 'Edit' }).click();
  await writeIn(dialog.locator('[attr-name="f-company"] input'), 'Quist & Daughters');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(mine).toContainText('Quist & Daughters');

  await rows.nth(0).locator('.mark').click();
  await rows.nth(2).locator('.mark').click();
  await page.getByRole('button', { name: 'Delete' }).click();
  await expect(page.getByText('Delete 2 entries?')).toBeVisible();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(mine).toHaveCount(0);
  expect(changes).toHaveLength(1);
  expect((JSON.parse(changes[0].body) as { where: { _id: { inq: string[] } } }).where._id.inq).toHaveLength(2);
});

journey('A view of a list finds the same stores for a colleague', async ({ openClient }) => {
  const open = async (user: string) => {
    const page = await openClient({ user });
    await page.waitForURL(/menu/);
    await page.goto(`${page.url().split('#')[0]}#/menu/lists/locations`);
    await expect(page.locator('app-grid zux-entity').nth(3)).toBeVisible();
    return page;
  };
  const page = await open('admin@marigold.example');
  const bar = page.locator('zux-entity-query-builder');
  await bar.getByRole('button', { name: 'Filters' }).click();
  const title = bar.locator('[attr-name="f-title"]');
  await title.locator('.field').click();
  await title.getByText('contains', { exact: true }).click();
  await writeIn(title.locator('.operand input'), 'marseille');
  await page.keyboard.press('Enter');
  await expect(page.locator('app-grid .row')).toHaveCount(2);
  await page.getByRole('button', { name: 'Saved views' }).click();
  await page.getByText('Save as a new view').click();
  const dialog = page.locator('zux-ion-modal');
  await writeIn(dialog.locator('[attr-name="f-name"] input'), 'Stores of Marseille');
  await dialog.locator('[attr-name="f-public"]').getByRole('switch').click();
  await dialog.locator('[attr-name="f-group"]').click();
  await writeIn(page.locator('zux-form-autocomplete-dialog').getByRole('textbox', { name: 'Search' }), 'Marigold');
  await page.locator('zux-form-autocomplete-dialog').getByText('Marigold Stores').first().click();
  await page.keyboard.press('Escape');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('button', { name: 'Saved views' }).click();
  await page.getByText('Leave view').click();
  await expect(page.locator('app-grid .row').nth(5)).toBeVisible();

  const colleague = await open('office@marigold.example');
  await colleague.getByRole('button', { name: 'Saved views' }).click();
  await colleague.getByText('My views').click();
  await colleague.getByText('Stores of Marseille').click();
  await expect(colleague.locator('app-grid .row')).toHaveCount(2);
});

import { expect, journey } from './journey';

journey('Records are changed where they stand in a table, and grouped with all that there are', async ({ openClient }) => {
  const page = await openClient({ user: 'admin@marigold.example' });
  await page.waitForURL(/menu/);
  const open = (collection: string) => page.goto(`${page.url().split('#')[0]}#/menu/lists/${collection}`);
  const table = page.locator('zux-ag-grid');
  const editor = table.locator('.cell-editor');

  await open('contacts');
  await expect(page.locator('app-grid .row').nth(2)).toBeVisible();
  await page.getByRole('button', { name: 'Change display' }).click();
  await page.getByText('Table', { exact: true }).click();
  const company = table.locator('[row-index="1"] [col-id="company"]');
  const change = async (text: string, button: string) => {
    await company.click();
    await editor.locator('input').fill(text);
    await editor.getByText(button, { exact: true }).click();
    await expect(editor).toHaveCount(0);
  };
  await change('Quist & Daughters', 'Save');
  await expect(company).toHaveText('Quist & Daughters');
  await change('Nobody', 'Cancel');
  await expect(company).toHaveText('Quist & Daughters');

  // The next list stays a table.
  await open('missions');
  await expect(table.getByText('Price labels, aisle 4').first()).toBeVisible();
  await table.getByText('Columns', { exact: true }).click();
  await table.locator('aside select').first().selectOption({ label: 'Campaign' });
  const group = table.locator('.group', { hasText: 'Honey tasting table' });
  await expect(group).toContainText('60');
});

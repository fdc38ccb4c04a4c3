import { readFileSync } from 'node:fs';
import { expect, journey, writeIn } from './journey';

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
    await writeIn(editor.locator('input'), text);
    await editor.getByText(button, { exact: true }).click();
    await expect(editor).toHaveCount(0);
  };
  await change('Quist & Daughters', 'Save');
  await expect(company).toHaveText('Quist & Daughters');
  await change('Nobody', 'Cancel');
  await expect(company).toHaveText('Quist & Daughters');
  // Going on to another cell saves, too, and opens that one.
  await company.click();
  await writeIn(editor.locator('input'), 'Quist & Sons');
  await table.locator('[row-index="4"] [col-id="company"]').click();
  await expect(company).toHaveText('Quist & Sons');
  await editor.getByText('Cancel', { exact: true }).click();
  // What is not valid is not dropped: its cell opens again.
  await table.locator('[row-index="1"] [col-id="lastName"]').click();
  await editor.locator('input').fill('');
  await company.click();
  await expect(page.getByText('1 answer is missing or wrong').first()).toBeVisible();
  await expect(editor.getByRole('textbox', { name: 'Last name' })).toHaveValue('');
  await editor.getByText('Cancel', { exact: true }).click();
  await expect(editor).toHaveCount(0);

  // Other lists are now shown as tables, too.
  await open('missions');
  await expect(table.getByText('Price labels, aisle 4').first()).toBeVisible();
  await table.getByText('Columns', { exact: true }).click();
  await table.locator('aside select').first().selectOption({ label: 'Campaign' });
  const group = table.locator('.group', { hasText: 'Honey tasting table' });
  await expect(group).toContainText('60');
});

journey(
  'A table set up with the mouse is so again the next day, and leaves as a file in its own words',
  async ({ openClient }) => {
    const page = await openClient({ user: 'admin@marigold.example', path: 'menu/lists/missions' });
    const table = page.locator('zux-ag-grid');
    const head = (id: string) => table.locator(`.ag-header-cell[col-id="${id}"]`);
    const boxOf = async (id: string) => (await head(id).boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
    const drag = async (from: number, to: number) => {
      const y = (await boxOf('status')).y + 15;
      await page.mouse.move(from, y);
      await page.mouse.down();
      await page.mouse.move((from + to) / 2, y, { steps: 5 });
      await page.mouse.move(to, y, { steps: 5 });
      await page.mouse.up();
    };
    const showTable = async () => {
      await page.getByRole('button', { name: 'Change display' }).click();
      await page.getByText('Table', { exact: true }).click();
      await expect(table.locator('.ag-row').first()).toBeVisible();
    };
    await showTable();
    const before = await boxOf('status');
    await drag(before.x + before.width - 1, before.x + before.width + 69);
    await expect.poll(async () => (await boxOf('status')).width).toBeCloseTo(before.width + 70, -1);
    const [type, campaign] = [await boxOf('type'), await boxOf('description')];
    await drag(type.x + 30, campaign.x + 20);
    await expect.poll(async () => (await boxOf('type')).x < (await boxOf('description')).x).toBe(true);

    await page.reload();
    await showTable();
    await expect.poll(async () => (await boxOf('status')).width).toBeCloseTo(before.width + 70, -1);
    expect((await boxOf('type')).x).toBeLessThan((await boxOf('description')).x);

    await table.locator('.ag-row .mark').nth(1).click();
    await table.locator('.ag-row .mark').nth(2).click();
    await page.getByRole('button', { name: 'Export' }).click();
    await page.getByText('CSV', { exact: true }).click();
    await expect(page.getByText('2 entries go into a file.')).toBeVisible();
    const download = page.waitForEvent('download');
    await page.getByRole('button', { name: 'Yes' }).click();
    const lines = readFileSync(await (await download).path(), 'utf8')
      .trim()
      .split('\n');
    expect(lines).toHaveLength(3);
    expect(lines[0]).toContain('Title;Campaign');
    expect(lines[1]).toMatch(/;(Available|Booked|Finished);/);
  },
);

journey('Groups open as a tree', async ({ openClient }) => {
  const page = await openClient({ user: 'admin@marigold.example', path: 'menu/lists/groups' });
  const rows = page.locator('zux-ag-grid .ag-row');
  await rows.filter({ hasText: 'Marigold Stores' }).locator('.arrow').click();
  await rows.filter({ hasText: 'Alsace and Burgundy' }).locator('.arrow').click();
  await expect(rows.filter({ hasText: 'Colmar Tanneurs' })).toBeVisible();
});

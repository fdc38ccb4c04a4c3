import { readFileSync } from 'node:fs';
import { read, utils } from '@e965/xlsx';
import type { Locator, Page } from 'playwright';
import { stableId } from '../backend/database/ids';
import { expect, journey } from './journey';

const path = `menu/dashboard/${stableId(stableId('tenant', 'marigold'), 'dashboard', 'monday')}`;
const cardOf = (page: Page, title: string): Locator =>
  page.locator('app-kpi').filter({ has: page.getByRole('heading', { name: title, exact: true }) });

journey('Head office arranges the table of all missions, and a region finds it so and takes it away', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example', path });
  await page.getByRole('tab', { name: 'Tables' }).click();
  const table = cardOf(page, 'All missions');
  const region = table.locator('.group', { hasText: 'Lyon and Alps' });
  await expect(region).toContainText(/\d %/);
  await table.getByRole('button', { name: 'Columns' }).first().click();
  await table
    .locator('aside')
    .getByRole('checkbox', { name: /^Conformity/ })
    .uncheck();
  await table.locator('aside').getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByRole('button', { name: 'Save' })).toBeDisabled();

  const other = await openClient({ user: 'region@marigold.example', path });
  await other.getByRole('tab', { name: 'Tables' }).click();
  const found = cardOf(other, 'All missions');
  const group = found.locator('.group').first();
  await expect(group).toContainText(/\d %/);
  await expect(found.locator('.ag-header-cell[col-id="progress"]')).toBeVisible();
  await expect(found.locator('.ag-header-cell[col-id="conformityprogress"]')).toHaveCount(0);
  await group.locator('.opens').click();
  await expect(other.locator('zux-ion-modal').last().locator('app-grid')).toBeVisible();
  await other.keyboard.press('Escape');
  await expect(other.locator('zux-ion-modal')).toHaveCount(0);

  await found.getByRole('button', { name: 'More' }).click();
  const download = other.waitForEvent('download');
  await other.getByText('Export as Excel').click();
  const book = read(readFileSync(await (await download).path()));
  const [groups, missions] = book.SheetNames.map((name) => utils.sheet_to_json<unknown[]>(book.Sheets[name]!, { header: 1 }));
  expect(groups![0]).toContain('Finished');
  expect(missions!.length).toBeGreaterThan(groups!.length);
});

journey('New kinds of charts are added from their own forms, and stand on the phone as well', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example', path });
  await page.getByRole('tab', { name: 'Quality' }).click();
  const add = async (kind: string, fill?: (form: Locator) => Promise<void>): Promise<void> => {
    await page.getByRole('button', { name: 'Add a chart' }).first().click();
    await page.getByText(kind, { exact: true }).click();
    await page.getByRole('button', { name: 'Next' }).click();
    const form = page.locator('zux-ion-modal').last();
    await expect(form.getByRole('textbox', { name: 'Title' })).toHaveValue(kind);
    await fill?.(form);
    await form.getByRole('button', { name: 'Save' }).click();
    await expect(page.locator('zux-ion-modal')).toHaveCount(0);
  };
  await add('Where requests wait');
  await add('Column of a dataset', async (form) => {
    await form.getByText('Which dataset?').click();
    await page.getByText('Tools and devices', { exact: true }).click();
    // The dataset's columns load a moment after it was chosen.
    await expect(async () => {
      await form.getByText('Choose a question').click();
      await page.getByText('In what state?', { exact: true }).click({ timeout: 3000 });
    }).toPass();
  });
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByRole('button', { name: 'Save' })).toBeDisabled();

  const phone = await openClient({ user: 'region@marigold.example', device: 'phone', path, language: 'fr' });
  await phone.getByRole('tab', { name: 'Quality' }).tap();
  for (const [title, text] of [
    ['Where requests wait', 'The region decides'],
    ['Column of a dataset', 'Worn'],
  ]) {
    const card = cardOf(phone, title);
    await card.scrollIntoViewIfNeeded();
    await expect(card.locator('zux-chart svg').getByText(text).first()).toBeVisible();
  }
});

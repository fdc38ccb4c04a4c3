/** What a tenant defines itself, and what comes from spreadsheets. */
import { readFileSync, writeFileSync } from 'node:fs';
import { read, utils, write } from '@e965/xlsx';
import type { Page } from 'playwright/test';
import type { RunningBackend } from './backend';
import { expect, journey } from './journey';
import { onThisMachine } from './offline';

const towns = { Lyon: '[4.83, 45.76]', Nantes: '[-1.55, 47.21]' };
const sheet = Array.from({ length: 2000 }, (_, at) => {
  const [town, place] = Object.entries(towns)[at % 2]!;
  return `${String(at).padStart(5, '0')};Fridge ${at};${town};${at % 50};${place}`;
});

async function choose(page: Page, path: string): Promise<void> {
  const choosing = page.waitForEvent('filechooser');
  await page.getByText('Choose a file').click();
  await (await choosing).setFiles(path);
}

/** Other journeys count what there is. */
async function takeBack(backend: RunningBackend, collection: string, where: object): Promise<void> {
  const Authorization = `Bearer ${await backend.signIn('admin@marigold.example')}`;
  const answer = await fetch(`${onThisMachine(backend.addressOf('tolvarin'))}/api/${collection}/deleteAll`, {
    ...{ method: 'POST', headers: { Authorization, 'Content-Type': 'application/json' } },
    body: JSON.stringify({ where }),
  });
  expect(answer.status).toBe(200);
}

journey(
  'Head office makes a dataset from a spreadsheet, and changes its fields in one',
  async ({ openClient, backend }, info) => {
    const [rows, fields] = ['rows.csv', 'fields.xlsx'].map((name) => info.outputPath(name)) as [string, string];
    writeFileSync(rows, ['Code;Name;Town;Count;_geoloc', ...sheet].join('\n'));
    const page = await openClient({ user: 'office@marigold.example', path: 'menu/dataset' });
    const datasets = page.locator('app-dataset-page');
    await page.getByRole('button', { name: 'New dataset' }).click();
    await page.getByRole('textbox', { name: 'Title' }).fill('Fridges');
    await choose(page, rows);
    await page.getByRole('button', { name: 'Save' }).click();
    await expect(datasets.getByText('/ 2,000')).toBeVisible();
    // Codes keep their zeros.
    await expect(datasets.getByText('00001')).toBeVisible();

    await datasets.getByText('Manage', { exact: true }).click();
    const row = datasets.locator('zux-entity', { hasText: 'Fridges' });
    const act = async (name: string) => {
      await row.hover();
      await datasets.getByRole('button', { name: 'More' }).locator('visible=true').click();
      await page.getByText(name).click();
    };
    const downloading = page.waitForEvent('download');
    await act('Export the fields');
    await (await downloading).saveAs(fields);
    const book = read(readFileSync(fields));
    const cells = utils.sheet_to_json<unknown[]>(book.Sheets['Slides']!, { header: 1 });
    cells.find((row) => row[3] === 'Name')![3] = 'Name on the door';
    book.Sheets['Slides'] = utils.aoa_to_sheet(cells);
    writeFileSync(fields, write(book, { type: 'buffer', bookType: 'xlsx' }) as Buffer);
    await act('Import fields');
    await choose(page, fields);
    await page.getByRole('button', { name: 'Import', exact: true }).click();
    await page.getByRole('button', { name: 'Yes' }).click();
    await row.click();
    await datasets.getByText('00001').click();
    const record = page.locator('zux-ion-modal').last();
    await expect(record.getByText('Name on the door')).toBeVisible();
    await expect(record.getByText('Fridge 1', { exact: true })).toBeVisible();
    await takeBack(backend, 'custommodels', { title: 'Fridges' });
  },
);

journey('Stores come from a sheet, whose bad rows are named', async ({ openClient, backend }, info) => {
  const path = info.outputPath('stores.csv');
  const stores = Array.from(
    { length: 300 },
    (_, at) => `Aa shop ${at},"${at + 1} Rue Victor Hugo, 69002 Lyon, France",from a sheet`,
  );
  stores[40] = ',Lyon,';
  writeFileSync(path, ['title,address,tags', ...stores].join('\n'));
  const page = await openClient({ user: 'office@marigold.example', path: 'menu/locations' });
  await expect(page.getByText('/ 60')).toBeVisible();
  await page.getByRole('button', { name: 'Import stores' }).click();
  await choose(page, path);
  await page.getByRole('button', { name: 'Import', exact: true }).click();
  await expect(page.getByText('L42: “title” is missing')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(page.getByText('/ 359')).toBeVisible();
  await takeBack(backend, 'locations', { tags: 'from a sheet' });
});

journey('A store manager finds a store, a colleague and a document by one word each', async ({ openClient }) => {
  const page = await openClient({ user: 'store@marigold.example', device: 'phone' });
  const asked: string[] = [];
  page.on('request', (request) => request.url().endsWith('textSearch') && asked.push(request.postData()!));
  await page.getByRole('button', { name: 'Search' }).click();
  const search = page.locator('zux-entity-search');
  await search.getByRole('searchbox').or(search.getByRole('textbox')).pressSequentially('Lyon', { delay: 100 });
  await expect(search.getByText('Lyon Part-Dieu').first()).toBeVisible();
  expect(asked).toHaveLength(1);
  await search.getByRole('searchbox').or(search.getByRole('textbox')).fill('Rousseau');
  await expect(search.getByText('Victor Rousseau')).toBeVisible();
  await search.getByRole('searchbox').or(search.getByRole('textbox')).fill('price list');
  await search
    .getByText(/price list/i)
    .first()
    .click();
  await expect(
    page
      .locator('zux-ion-modal')
      .last()
      .getByText(/price list/i),
  ).toBeVisible();
});

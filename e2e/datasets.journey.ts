/** Datasets, which a tenant defines itself and fills from spreadsheets. */
import { readFileSync, writeFileSync } from 'node:fs';
import { read, utils, write } from '@e965/xlsx';
import type { Page } from 'playwright/test';
import { blocksOf, openSettings, paletteBlock } from './creator';
import { expect, journey, typeKeys, untilTold, writeIn } from './journey';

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

/** A PDF form with a text and three kinds of fields to fill in. */
function paperForm(): string {
  const blank = (member: string, at: number) => `<</Subtype/Widget ${member}/Rect[60 ${at} 300 ${at + 20}]>>`;
  const text = 'BT /F 18 Tf 60 780 Td (Check of the fridges) Tj ET';
  const objects = [
    '<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[6 0 R 7 0 R 8 0 R]>>>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>/Annots[6 0 R 7 0 R 8 0 R]>>',
    `<</Length ${text.length}>>\nstream\n${text}\nendstream`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
    blank('/FT/Ch/Ff 131072/T(Result)/Opt[(Cold enough)(Too warm)]', 620),
    blank('/FT/Tx/T(Checked by)', 700),
    blank('/FT/Btn/T(Cleaned)/AS/Off/AP<</N<</Yes 9 0 R/Off 9 0 R>>>>', 660),
    '<</Type/XObject/Subtype/Form/BBox[0 0 20 20]/Length 0>>\nstream\n\nendstream',
  ].map((object, at) => `${at + 1} 0 obj${object}\nendobj\n`);
  const head = '%PDF-1.7\n';
  const placeOf = (at: number) => head.length + objects.slice(0, at).join('').length;
  const places = objects.map((_, at) => `${String(placeOf(at)).padStart(10, '0')} 00000 n \n`);
  const size = objects.length + 1;
  return `${head}${objects.join('')}xref\n0 ${size}\n0000000000 65535 f \n${places.join('')}trailer<</Size ${size}/Root 1 0 R>>\nstartxref\n${placeOf(size)}\n%%EOF`;
}

journey('Head office makes a dataset from a spreadsheet, and changes its fields in one', async ({ openClient }, info) => {
  const [rows, fields, paper] = ['rows.csv', 'fields.xlsx', 'paper.pdf'].map((name) => info.outputPath(name)) as [string, string, string]; // prettier-ignore
  writeFileSync(rows, ['Code;Name;Town;Count;_geoloc', ...sheet].join('\n'));
  const page = await openClient({ user: 'office@marigold.example', path: 'menu/dataset' });
  const datasets = page.locator('app-dataset-page');
  await page.getByRole('button', { name: 'New dataset' }).click();
  await writeIn(page.getByRole('textbox', { name: 'Title' }), 'Fridges');
  await choose(page, rows);
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(datasets.getByText('2,000 items')).toBeVisible();
  // Codes keep their leading zeros.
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
  await record.getByRole('button', { name: 'Close' }).first().click();

  // The fields of a PDF form replace the dataset's fields, also in Safari, which can't go through a stream with "for await".
  await page.evaluate(() => Reflect.deleteProperty(ReadableStream.prototype, Symbol.asyncIterator));
  writeFileSync(paper, paperForm());
  await datasets.getByText('Manage', { exact: true }).click();
  await act('Import fields');
  await choose(page, paper);
  await page.getByRole('button', { name: 'Import', exact: true }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await row.click();
  await page.getByRole('button', { name: 'New entry' }).click();
  const form = page.locator('app-form-dynamic').last();
  for (const text of ['Check of the fridges', 'Checked by', 'Cleaned', 'Result'])
    await expect(form.getByText(text, { exact: true })).toBeVisible();
});

journey('Head office types the fields of a dataset, and writes the first entry', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example', path: 'menu/dataset' });
  const datasets = page.locator('app-dataset-page');
  const row = datasets.locator('zux-entity', { hasText: 'Tools and devices' });
  const design = async () => {
    await datasets.getByText('Manage', { exact: true }).click();
    // The list may be drawn anew under the mouse.
    await expect(async () => {
      await row.hover();
      await datasets.getByRole('button', { name: 'Design' }).locator('visible=true').click({ timeout: 5000 });
    }).toPass();
  };
  const add = async (kind: string, title: string) => {
    await paletteBlock(page, kind).first().click();
    await writeIn((await openSettings(page)).getByRole('textbox', { name: 'Title' }), title);
  };
  const save = page.getByRole('button', { name: 'Save', exact: true }).last();
  await design();
  await add('Text', 'Length');
  await add('Choice of one', 'Colour of the handle');
  // It has no choices yet.
  await expect(blocksOf(page).last().locator('.block.invalid.open')).toBeVisible();
  await expect(save).toBeDisabled();
  await writeIn((await openSettings(page)).locator('zux-form-multi-input input'), 'Red');
  await page.keyboard.press('Enter');
  await typeKeys(page, 'Blue');
  await save.click();
  await expect(page.locator('zux-toast').getByText('saved')).toBeVisible();
  await page.getByRole('button', { name: 'Close', exact: true }).last().click();
  await design();
  await expect(blocksOf(page).filter({ hasText: 'Length' })).toBeVisible();
  // A choice is called otherwise, and the one beside it is gone.
  await blocksOf(page).filter({ hasText: 'In what state?' }).click();
  const states = (await openSettings(page)).locator('zux-form-multi-input');
  await writeIn(states.locator('input').first(), 'Like new');
  await states.getByRole('button', { name: 'Remove' }).first().click();
  await untilTold(page, 'saved', () => save.click());
  await page.getByRole('button', { name: 'Close', exact: true }).last().click();

  await row.click();
  await expect(datasets.getByText('Like new').first()).toBeVisible();
  await page.getByRole('button', { name: 'New entry' }).click();
  const entry = page.locator('app-form-dynamic').last();
  await writeIn(entry.getByRole('textbox', { name: 'What is it?' }), 'Long ladder');
  await writeIn(entry.getByRole('spinbutton', { name: 'How many?' }), '1');
  await writeIn(entry.getByRole('textbox', { name: 'Length' }), 'Three metres');
  await save.click();
  await datasets.getByText('Long ladder').click();
  await expect(page.locator('zux-ion-modal').last().getByText('Three metres')).toBeVisible();
});

journey('Stores come from a sheet, whose bad rows are named', async ({ openClient }, info) => {
  const path = info.outputPath('stores.csv');
  const stores = Array.from(
    { length: 300 },
    (_, at) => `Aa shop ${at},"${at + 1} Rue Victor Hugo, 69002 Lyon, France",Lyon and Alps,from a sheet`,
  );
  stores[40] = ',Lyon,Lyon and Alps,';
  writeFileSync(path, ['title,address,group,tags', ...stores].join('\n'));
  const page = await openClient({ user: 'office@marigold.example', path: 'menu/locations' });
  await expect(page.getByText('/ 60')).toBeVisible();
  await page.getByRole('button', { name: 'Import stores' }).click();
  await choose(page, path);
  await page.getByRole('button', { name: 'Import', exact: true }).click();
  await expect(page.getByText('L42: “title” is missing')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(page.getByText('/ 359')).toBeVisible();
});

journey('A store manager finds a store, a colleague and a document by one word each', async ({ openClient }) => {
  const page = await openClient({ user: 'store@marigold.example', device: 'phone' });
  const asked: string[] = [];
  page.on('request', (request) => request.url().endsWith('textSearch') && asked.push(request.postData()!));
  await page.getByRole('button', { name: 'Search' }).click();
  const search = page.locator('zux-entity-search');
  await typeKeys(search.getByRole('searchbox').or(search.getByRole('textbox')), 'Lyon');
  await expect(search.getByText('0201 LPD').first()).toBeVisible();
  expect(asked).toHaveLength(1);
  await search.getByText('Users', { exact: true }).first().click();
  await writeIn(search.getByRole('searchbox').or(search.getByRole('textbox')), 'victor rousseau');
  await expect(search.getByText('Victor Rousseau').locator('visible=true').first()).toBeVisible();
  await search.getByText('All', { exact: true }).click();
  await writeIn(search.getByRole('searchbox').or(search.getByRole('textbox')), 'price list');
  await search
    .getByText(/price list/i)
    .first()
    .click();
  await expect(
    page
      .locator('zux-ion-modal')
      .last()
      .getByText(/price list/i)
      .first(),
  ).toBeVisible();
});

/** The demo brings its own readers and references. Here people make everything themselves, and look for what colleagues have made. */
import { writeFileSync } from 'node:fs';
import type { Page } from 'playwright/test';
import type { RunningBackend } from './backend';
import { ADMIN, act, choose, dialog, list, openList, rowOf, search } from './console';
import { expect, journey } from './journey';
import { onThisMachine } from './offline';

journey.setTimeout(360_000);

const PASSWORD = 'journey on foot';
const CODE = '5012345678900';
const save = (page: Page): Promise<void> => page.getByRole('button', { name: 'Save', exact: true }).last().click();
const isSaved = (page: Page): Promise<void> => expect(page.getByRole('dialog')).toHaveCount(1);

/** It begins below the group of the whole company. */
async function makeGroup(page: Page, title: string, above?: string): Promise<void> {
  await page.getByRole('button', { name: 'New group' }).click();
  await dialog(page).getByRole('textbox', { name: 'Title' }).fill(title);
  if (above) await choose(page, /^Belongs to the Groups/i, above, 'Marigold Stores');
  await save(page);
  await isSaved(page);
}

async function makePerson(page: Page, name: string, role: string): Promise<void> {
  await page.getByRole('button', { name: 'New user' }).click();
  const entries = { 'First name': name, 'Last name': 'Munro', 'User name': name.toLowerCase() };
  for (const [field, value] of Object.entries(entries)) await dialog(page).getByRole('textbox', { name: field }).fill(value);
  await choose(page, /^Store/, 'Pitlochry Mill');
  await choose(page, /^Access role/, role);
  await choose(page, /^Groups/, 'Pitlochry');
  await page.keyboard.press('Escape');
  await save(page);
  await isSaved(page);
  await act(page, name, 'Reset password');
  await dialog(page).getByLabel('New password').fill(PASSWORD);
  await dialog(page).getByRole('button').last().click();
  await isSaved(page);
}

/** On the phone what is chosen comes up from below. */
async function pick(page: Page, field: RegExp, name: string): Promise<void> {
  await page.getByRole('combobox', { name: field }).last().click();
  const choices = page.locator('zux-form-autocomplete-dialog');
  await choices.locator('input').last().fill(name);
  await choices.getByText(name).last().click();
}

async function invite(page: Page, field: RegExp, name: string): Promise<void> {
  await pick(page, field, name);
  await page.getByRole('button', { name: 'Done' }).last().click();
}

/** Rows of datasets are told apart by their dataset alone. */
const MADE = {
  locations: { title: 'Pitlochry Mill' },
  aisles: { title: 'Honey shelf' },
  products: { title: 'Heather honey' },
  productbatch: { productTitle: 'Heather honey' },
  notes: { text: 'The kettle whistles' },
  custommodels: { title: 'Kettles' },
  custommodelinstances: { custommodelRef: '' },
  calendarEvents: { title: 'Tasting evening' },
  memos: { title: 'Sweep the porch' },
};

async function find(backend: RunningBackend, collection: string, where: object, token: string): Promise<{ _id: string }[]> {
  const answer = await fetch(`${onThisMachine(backend.addressOf('tolvarin'))}/api/${collection}/query`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
    body: JSON.stringify({ where }),
  });
  return (await answer.json()) as { _id: string }[];
}

journey(
  'A company is made from nothing: colleagues find what is made in their store, and others do not',
  async ({ openClient, backend }, info) => {
    const page = await openClient({ user: ADMIN });
    await openList(page, 'Groups');
    await makeGroup(page, 'Highlands');
    await makeGroup(page, 'Pitlochry', 'Highlands');

    await openList(page, 'Stores');
    await page.getByRole('button', { name: 'New store' }).click();
    await dialog(page).getByRole('textbox', { name: 'Title' }).fill('Pitlochry Mill');
    await dialog(page)
      .getByRole('combobox', { name: /^Address/ })
      .click();
    // The search of the open choice has the cursor.
    await expect(page.getByText(/United Kingdom/).first()).toBeVisible();
    await page.keyboard.type('Pitlochry');
    await page.getByText('Pitlochry, United Kingdom').last().click();
    await choose(page, /^Groups/, 'Pitlochry');
    await page.keyboard.press('Escape');
    await save(page);
    await isSaved(page);

    await openList(page, 'Users');
    await makePerson(page, 'Moira', 'Store manager');
    await makePerson(page, 'Ailsa', 'Seller');
    await makePerson(page, 'Rory', 'Seller');

    await openList(page, 'Database');
    await list(page).getByRole('combobox').first().click();
    await page.getByText('Catalogues', { exact: true }).last().click();
    await expect(rowOf(page, 'Food and drink')).toBeVisible();
    await page.getByRole('button', { name: 'Create' }).click();
    await dialog(page).getByRole('textbox', { name: 'Title' }).fill('Highland larder');
    await choose(page, /^Groups/, 'Highlands');
    await page.keyboard.press('Escape');
    await save(page);
    await isSaved(page);

    const sheet = info.outputPath('kettles.csv');
    writeFileSync(sheet, 'Name;Litres\nCopper;3');
    await page.getByRole('button', { name: 'Close' }).first().click();
    await page.evaluate(() => (location.hash = '#/menu/dataset'));
    await page.getByRole('button', { name: 'New dataset' }).click();
    await page.getByRole('textbox', { name: 'Title' }).fill('Kettles');
    // It begins with the groups of whoever makes it.
    await choose(page, /^Groups/, 'Pitlochry', 'Marigold Stores');
    const choosing = page.waitForEvent('filechooser');
    await page.getByText('Choose a file').click();
    await (await choosing).setFiles(sheet);
    await save(page);
    await expect(page.locator('app-dataset-page').getByText('1 item', { exact: true })).toBeVisible();

    const moira = await openClient({ device: 'phone', user: 'moira', password: PASSWORD, path: 'menu/home' });
    await moira.getByRole('button', { name: 'New aisle' }).click();
    await moira.getByRole('textbox', { name: 'Title' }).fill('Honey shelf');
    await moira
      .getByRole('spinbutton', { name: /^Withdraw/ })
      .last()
      .fill('1');
    await save(moira);
    await moira.locator('app-productbatch-grid zux-entity', { hasText: 'Honey shelf' }).click();
    await moira.getByRole('button', { name: 'Scan', exact: true }).last().click();
    await moira.locator('zux-form-barcode-dialog').getByText('Keyboard').click();
    await moira.locator('zux-form-barcode-dialog').getByRole('textbox').fill(CODE);
    await moira.getByRole('button', { name: 'Done', exact: true }).last().click();
    await moira.getByRole('button', { name: 'Yes', exact: true }).last().click();
    await moira.getByText('Choose a catalogue').click();
    await moira.locator('zux-ion-modal').last().getByText('Highland larder').click();
    await moira.getByRole('textbox', { name: 'Title' }).last().fill('Heather honey');
    await save(moira);
    const control = moira.locator('zux-ion-modal', { has: moira.locator('zux-form-product-batch') });
    await control.getByText('Out of stock', { exact: true }).click();
    await save(moira);
    await expect(control).toBeHidden();
    await moira.getByRole('button', { name: 'Close', exact: true }).last().click();

    await moira.getByRole('button', { name: 'New task' }).click();
    await pick(moira, /^List/, 'Opening');
    await moira.getByRole('textbox', { name: 'Task' }).fill('Sweep the porch');
    await invite(moira, /^Users/, 'Ailsa Munro');
    await save(moira);
    await moira.evaluate(() => (location.hash = '#/menu/notes'));
    await moira.getByRole('button', { name: 'New note' }).click();
    await moira.getByRole('textbox', { name: 'Note' }).last().fill('The kettle whistles');
    await save(moira);
    await expect(moira.getByText('The kettle whistles')).toBeVisible();
    await moira.getByRole('button', { name: 'Calendar' }).click();
    await moira.getByRole('button', { name: 'Create', exact: true }).click();
    await moira.getByRole('textbox', { name: 'Title' }).last().fill('Tasting evening');
    await invite(moira, /^Guests/, 'Ailsa Munro');
    await moira.getByRole('button', { name: 'Create', exact: true }).last().click();
    await expect(moira.getByText('Tasting evening').first()).toBeVisible();

    const [dataset] = await find(backend, 'custommodels', MADE.custommodels, await backend.signIn(ADMIN));
    MADE.custommodelinstances.custommodelRef = dataset!._id;
    const foundBy = async (user: string, password?: string): Promise<string> => {
      const token = await backend.signIn(user, password);
      const names = Object.entries(MADE).map(async ([name, where]) =>
        (await find(backend, name, where, token)).length ? [name] : [],
      );
      return (await Promise.all(names)).flat().join(' ');
    };
    const everything = Object.keys(MADE).join(' ');
    const ofStore = everything.replace(' calendarEvents memos', '');
    expect(await foundBy('ailsa', PASSWORD)).toBe(everything);
    expect(await foundBy('rory', PASSWORD)).toBe(ofStore);
    expect(await foundBy('seller@marigold.example')).toBe('');
    const ailsa = await openClient({ device: 'phone', user: 'ailsa', password: PASSWORD, path: 'menu/notes' });
    await expect(ailsa.getByText('The kettle whistles')).toBeVisible();

    await page.evaluate(() => (location.hash = '#/menu/home'));
    await openList(page, 'Users');
    await search(page, 'Ailsa');
    await expect(list(page).locator('.ag-row[row-index="0"]', { hasText: 'Ailsa' }).first()).toBeVisible();
    await act(page, 'Ailsa', 'Edit');
    await choose(page, /^Store/, 'Annecy Courier');
    await choose(page, /^Groups/, 'Pitlochry', 'Annecy Courier');
    await save(page);
    await isSaved(page);
    expect(await foundBy('ailsa', PASSWORD)).toBe('calendarEvents memos');
    expect(await foundBy('rory', PASSWORD)).toBe(ofStore);
    await ailsa.reload();
    await expect(ailsa.getByText('The kettle whistles')).toHaveCount(0);
    await expect(ailsa.locator('zux-entity').first()).toBeVisible();
  },
);

/**
 * The records of the demo come with everything that refers to them. Here people create everything themselves, and look for
 * what colleagues have created.
 */
import { writeFileSync } from 'node:fs';
import type { Page } from 'playwright/test';
import type { RunningBackend } from './backend';
import { ADMIN, act, agree, choose, dialog, list, openList, rowOf, search } from './console';
import { paletteBlock } from './creator';
import { expect, journey, typeKeys, untilTold, writeIn } from './journey';
import { ADA, PASSWORD, makeCompany } from './new-company';
import { onThisMachine } from './offline';

journey.setTimeout(360_000);

const CODE = '5012345678900';
const OPERATOR = 'operator@zuvexa.example';
const save = (page: Page): Promise<void> => page.getByRole('button', { name: 'Save', exact: true }).last().click();
const isSaved = (page: Page): Promise<void> => expect(page.getByRole('dialog')).toHaveCount(1);

/** Fills in the form of a new store. */
async function describeStore(page: Page, title: string, group: string): Promise<void> {
  await writeIn(dialog(page).getByRole('textbox', { name: 'Title' }), title);
  await dialog(page)
    .getByRole('combobox', { name: /^Address/ })
    .click();
  // Once the options are shown, the search field has the focus.
  await expect(page.getByText(/United Kingdom/).first()).toBeVisible();
  await typeKeys(page, 'Pitlochry');
  await page.getByText('Pitlochry, United Kingdom').last().click();
  await choose(page, /^Groups/, group);
  await page.keyboard.press('Escape');
}

/** Creates a group. Its form begins with the group of the whole company as the one above. */
async function makeGroup(page: Page, title: string, above?: string): Promise<void> {
  await page.getByRole('button', { name: 'New group' }).click();
  await writeIn(dialog(page).getByRole('textbox', { name: 'Title' }), title);
  if (above) await choose(page, /^Belongs to the Groups/i, above, 'Marigold Stores');
  await save(page);
  await isSaved(page);
}

/** The form puts the person into the group of the store. */
async function makePerson(page: Page, name: string, role: string, store = 'Pitlochry Mill'): Promise<void> {
  await page.getByRole('button', { name: 'New user' }).click();
  const entries = { 'First name': name, 'Last name': 'Munro', 'User name': name.toLowerCase() };
  for (const [field, value] of Object.entries(entries)) await writeIn(dialog(page).getByRole('textbox', { name: field }), value);
  await choose(page, /^Store/, store);
  await choose(page, /^Access role/, role);
  await save(page);
  await isSaved(page);
  await act(page, name, 'Reset password');
  await writeIn(dialog(page).getByLabel('New password'), PASSWORD);
  await dialog(page).getByRole('button').last().click();
  await isSaved(page);
}

/** Chooses an option on the phone, which shows the options in a sheet from below. */
async function pick(page: Page, field: RegExp, name: string): Promise<void> {
  await page.getByRole('combobox', { name: field }).last().click();
  const choices = page.locator('zux-form-autocomplete-dialog');
  await writeIn(choices.locator('input').last(), name);
  await choices.getByText(name).last().click();
}

async function invite(page: Page, field: RegExp, name: string): Promise<void> {
  await pick(page, field, name);
  await page.getByRole('button', { name: 'Done' }).last().click();
}

/**
 * A record of each collection that the journey has created, by the field that names it. Rows of datasets are found by their
 * dataset.
 */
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

async function find<Found = { _id: string }>(
  backend: RunningBackend,
  collection: string,
  where: object,
  token: string,
): Promise<Found[]> {
  const answer = await fetch(`${onThisMachine(backend.addressOf('tolvarin'))}/api/${collection}/query`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
    body: JSON.stringify({ where }),
  });
  return (await answer.json()) as Found[];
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
    await describeStore(page, 'Pitlochry Mill', 'Pitlochry');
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
    await writeIn(dialog(page).getByRole('textbox', { name: 'Title' }), 'Highland larder');
    await choose(page, /^Groups/, 'Highlands');
    await page.keyboard.press('Escape');
    await save(page);
    await isSaved(page);

    const sheet = info.outputPath('kettles.csv');
    writeFileSync(sheet, 'Name;Litres\nCopper;3');
    await page.getByRole('button', { name: 'Close' }).first().click();
    await page.evaluate(() => (location.hash = '#/menu/dataset'));
    await page.getByRole('button', { name: 'New dataset' }).click();
    await writeIn(page.getByRole('textbox', { name: 'Title' }), 'Kettles');
    // The form begins with the groups of the user who creates the dataset.
    await choose(page, /^Groups/, 'Pitlochry', 'Marigold Stores');
    const choosing = page.waitForEvent('filechooser');
    await page.getByText('Choose a file').click();
    await (await choosing).setFiles(sheet);
    await save(page);
    await expect(page.locator('app-dataset-page').getByText('1 item', { exact: true })).toBeVisible();

    const moira = await openClient({ device: 'phone', user: 'moira', password: PASSWORD, path: 'menu/home' });
    await moira.getByRole('button', { name: 'New aisle' }).click();
    await writeIn(moira.getByRole('textbox', { name: 'Title' }), 'Honey shelf');
    await writeIn(moira.getByRole('spinbutton', { name: /^Withdraw/ }).last(), '1');
    await save(moira);
    await moira.locator('app-productbatch-grid zux-entity', { hasText: 'Honey shelf' }).click();
    await moira.getByRole('button', { name: 'Scan', exact: true }).last().click();
    await moira.locator('zux-form-barcode-dialog').getByText('Keyboard').click();
    await writeIn(moira.locator('zux-form-barcode-dialog').getByRole('textbox'), CODE);
    await moira.getByRole('button', { name: 'Done', exact: true }).last().click();
    await moira.getByRole('button', { name: 'Yes', exact: true }).last().click();
    await moira.getByRole('combobox', { name: /^Catalogue/ }).click();
    await moira.locator('zux-ion-modal').last().getByText('Highland larder').click();
    await writeIn(moira.getByRole('textbox', { name: 'Title' }).last(), 'Heather honey');
    await save(moira);
    const control = moira.locator('zux-ion-modal', { has: moira.locator('zux-form-product-batch') });
    await control.getByText('Out of stock', { exact: true }).click();
    await save(moira);
    await expect(control).toBeHidden();
    await moira.getByRole('button', { name: 'Close', exact: true }).last().click();

    await moira.getByRole('button', { name: 'New task' }).click();
    await pick(moira, /^List/, 'Opening');
    await writeIn(moira.getByRole('textbox', { name: 'Task' }), 'Sweep the porch');
    await invite(moira, /^Users/, 'Ailsa Munro');
    await save(moira);
    await moira.evaluate(() => (location.hash = '#/menu/notes'));
    await moira.getByRole('button', { name: 'New note' }).click();
    await writeIn(moira.getByRole('textbox', { name: 'Note' }).last(), 'The kettle whistles');
    await save(moira);
    await expect(moira.getByText('The kettle whistles')).toBeVisible();
    await moira.getByRole('button', { name: 'Calendar' }).click();
    await moira.getByRole('button', { name: 'Create', exact: true }).click();
    await writeIn(moira.getByRole('textbox', { name: 'Title' }).last(), 'Tasting evening');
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
    await choose(page, /^Store/, '0240 ANN');
    await expect(dialog(page).getByRole('combobox', { name: /^Groups/ })).toContainText('0240 ANN');
    await save(page);
    await isSaved(page);
    expect(await foundBy('ailsa', PASSWORD)).toBe('calendarEvents memos');
    expect(await foundBy('rory', PASSWORD)).toBe(ofStore);
    await ailsa.reload();
    await expect(ailsa.getByText('The kettle whistles')).toHaveCount(0);
    await expect(ailsa.locator('zux-entity').first()).toBeVisible();
  },
);

journey(
  'The first store of a company made in the console has a look of its own, and a customer books a call there',
  async ({ openClient, backend }) => {
    const operator = await openClient({ user: OPERATOR, path: 'menu/webhome' });
    await dialog(operator).getByRole('button', { name: 'Close' }).click();
    await openList(operator, 'Companies');
    await operator.getByRole('button', { name: 'New company' }).click();
    for (const field of ['Name', 'Title']) await writeIn(dialog(operator).getByRole('textbox', { name: field }), 'Acorn Foods');
    await save(operator);
    await isSaved(operator);
    const [company] = await find(backend, 'tenants', { title: 'Acorn Foods' }, await backend.signIn(OPERATOR));
    await makeCompany(backend, company?._id);
    const page = await openClient({ user: ADA, password: PASSWORD, path: 'menu/webhome' });
    await page.locator('zux-side-menu').getByRole('button', { name: 'Stores' }).click();
    await page.getByRole('button', { name: 'New store' }).click();
    await describeStore(page, 'Oak Street', 'Acorn Foods');
    const form = dialog(page);
    await form.getByRole('tab', { name: 'Customer queue' }).click();
    await form.getByRole('switch', { name: 'Calls can be booked' }).click();
    const takePicture = async (field: RegExp, icon: string): Promise<void> => {
      await form.getByRole('button', { name: field }).click();
      await page.getByText('Choose from the library').last().click();
      const choosing = page.waitForEvent('filechooser');
      await page.getByText('Choose a file or drop it here').click();
      await (await choosing).setFiles(`src/assets/variants/${icon}/assets/icons/icon-192x192.png`);
      await page.getByRole('button', { name: 'Insert 1' }).click();
      await expect(form.getByRole('button', { name: field })).toHaveAccessibleName(/: Photo/);
    };
    await takePicture(/^Logo/, 'app');
    await takePicture(/^Picture beside/, 'quelm');
    await form.getByRole('button', { name: /^Main colour/ }).click();
    await page.getByRole('radio', { name: '#8b5a3c' }).click();
    await save(page);
    await isSaved(page);

    // A store gets its link once it is saved.
    const token = await backend.signIn(ADA, PASSWORD);
    const findStore = () =>
      find<{ waitlistUrl: string; logoUrl: string; imagePortraitUrl: string }>(
        backend,
        'locations',
        { waitlistUrl: { exists: true } },
        token,
      );
    await expect.poll(findStore).toHaveLength(1);
    const [store] = await findStore();
    const { pathname } = new URL(store!.waitlistUrl);
    const customer = await openClient({ device: 'phone' });
    await customer.goto(pathname);
    await expect(customer.getByRole('heading', { name: 'Oak Street' })).toBeVisible();
    await expect(customer.locator('.logo')).toHaveCSS('background-image', new RegExp(new URL(store!.logoUrl).pathname));
    await expect(customer.locator('.picture')).toHaveCSS(
      'background-image',
      new RegExp(new URL(store!.imagePortraitUrl).pathname),
    );
    await expect(customer.locator('html')).toHaveCSS('--app-color', '#8b5a3c');
    await customer.getByRole('button', { name: 'Book a call' }).click();
    await customer.getByRole('button', { name: 'Next' }).click();
    await customer.getByRole('gridcell', { disabled: false }).last().click();
    await customer.getByRole('button', { name: '10:00 am' }).click();
    await customer.getByRole('button', { name: 'Next' }).last().click();
    await writeIn(customer.getByLabel('Your name'), 'Léa Bonnet');
    await writeIn(customer.getByRole('textbox', { name: 'Phone' }), '020 7946 0001');
    await customer.getByRole('button', { name: 'Confirm' }).click();
    await expect(customer.getByText('We will call you')).toBeVisible();
  },
);

journey(
  'The first campaign of a new company passes the manager, and its result is a figure of the store',
  async ({ openClient, backend }) => {
    const make = await makeCompany(backend);
    for (const [title, roleType, ...aclPermissionsRef] of [
      ['Store manager', 'STOREMANAGER', 'team', 'storemanager'],
      ['Seller', 'STORE', 'team'],
    ]) {
      const list = await make('aclPermissionList', { title, aclPermissionsRef });
      await make('aclRole', { title, roleType, aclPermissionListsRef: [list] });
    }
    const [group] = await find(backend, 'groups', {}, await backend.signIn(ADA, PASSWORD));
    await make('locations', { title: 'Oak Street', address: 'Pitlochry, United Kingdom', group: [group!._id] });
    const page = await openClient({ user: ADA, password: PASSWORD, path: 'menu/webhome' });
    await openList(page, 'Users');
    await makePerson(page, 'Otto', 'Store manager', 'Oak Street');
    await makePerson(page, 'Sam', 'Seller', 'Oak Street');
    await openList(page, 'Company');
    await page.getByRole('button', { name: 'Edit', exact: true }).click();
    await page.getByRole('button', { name: 'Add a row' }).first().click();
    const figure = page.getByRole('dialog', { name: 'Add a row' });
    await writeIn(figure.getByRole('textbox', { name: 'Title' }), 'How it is doing');
    await writeIn(figure.getByRole('textbox', { name: 'Category' }), 'healthscore');
    await save(page);
    await isSaved(page);
    await save(page);
    await expect(page.getByRole('button', { name: 'Edit', exact: true })).toBeVisible();
    await page.getByRole('button', { name: 'Close' }).first().click();

    await page.getByRole('button', { name: /^5 First campaign/ }).click();
    await page.getByRole('button', { name: 'Create' }).last().click();
    await page.getByText('Mission', { exact: true }).last().click();
    await writeIn(dialog(page).getByRole('textbox', { name: 'Title' }), 'The window');
    await save(page);
    await page.getByText('Which stores get it?').click();
    await dialog(page).getByText('Oak Street').click();
    await dialog(page).getByRole('button', { name: 'Next' }).click();
    await save(page);
    await page.getByText('What is asked?').click();
    const creator = page.locator('zux-form-creator');
    await paletteBlock(page, 'Yes or no').getByRole('button').click();
    await writeIn(creator.getByRole('textbox', { name: 'Title' }), 'Is it tidy?');
    await creator.locator('nav').getByRole('button', { name: 'With steps' }).click();
    const steps = page.locator('zux-workflow');
    await steps.getByText('Use steps').click();
    await steps.getByText('Begin').click();
    for (const [step, who] of [['A look at it'], ['A second look', 'The manager of whoever did the step before']]) {
      await steps.getByRole('button', { name: 'Add a step' }).last().click();
      await page.getByText('Add a step', { exact: true }).last().click();
      await writeIn(dialog(page).getByRole('textbox', { name: 'Title' }), step!);
      if (who) await dialog(page).getByText(who).click();
      await save(page);
      await expect(steps.getByText(step!)).toBeVisible();
    }
    await untilTold(page, 'saved', () => save(page));
    await page.getByRole('button', { name: 'Close', exact: true }).click();
    await page.getByRole('button', { name: 'Publish' }).click();
    await untilTold(page, 'published', () => agree(page));

    for (const user of ['sam', 'otto']) {
      const phone = await openClient({ device: 'phone', user, password: PASSWORD, path: 'menu/home' });
      await phone.getByText('The window').first().click();
      await phone.locator('mission-detail-page').getByRole('button', { name: 'Start' }).click();
      const form = phone.locator('mission-form-page');
      if (user === 'sam') await form.getByText('Is it tidy?').click();
      await form.getByRole('button', { name: 'Confirm' }).click();
      await phone.getByRole('button', { name: 'Yes', exact: true }).click();
      await phone.getByRole('button', { name: 'OK', exact: true }).click();
    }
    await page.evaluate(() => (location.hash = '#/menu/campaigns'));
    await page.locator('campaigns-page').getByText('The window').click();
    await expect(page.getByText('1 store has answered')).toBeVisible();
    await page.evaluate(() => (location.hash = '#/menu/locations'));
    // The store's figure is computed a moment after the last answer.
    await expect(async () => {
      await page.getByRole('button', { name: 'Refresh' }).click();
      const store = page.locator('zux-entity', { hasText: 'Oak Street' });
      await expect(store).toContainText(/How it is doing\s+100/, { timeout: 3000 });
    }).toPass();
  },
);

/** Head office handles many things at once: the settings of a campaign, missions, photos. */
import { readFile } from 'node:fs/promises';
import { unzipSync } from 'fflate';
import type { Page, Route } from 'playwright';
import { expect, journey, untilTold, writeIn } from './journey';

const agree = (page: Page) => page.getByRole('button', { name: 'Yes' }).click();
const goTo = (page: Page, path: string) => page.goto(`${page.url().split('#')[0]}#/menu/${path}`);

journey('Head office sets up a campaign, publishes it, and lets it come again', async ({ openClient }) => {
  const office = await openClient({ device: 'web', user: 'office@marigold.example' });
  await office.waitForURL(/menu/);
  await goTo(office, 'campaigns');
  await office.getByRole('tab', { name: 'Templates' }).click();
  await office.getByText('Price labels, aisle 4', { exact: true }).first().click();
  await agree(office);
  await expect(office.getByRole('tab', { name: 'Campaigns' })).toHaveAttribute('aria-selected', 'true');
  await office.getByRole('row', { name: 'Price labels, aisle 4' }).first().click();
  await office.waitForURL(/campaigneditor/);

  const part = (name: string | RegExp) => office.locator('zux-campaign-editor-recap').getByRole('button', { name });
  await expect(part(/Choose its stores first/)).toBeVisible();
  await part(/Which stores get it/).click();
  const dialog = office.getByRole('dialog').last();
  await writeIn(dialog.getByRole('textbox', { name: 'Search' }), '0202 LBC');
  await expect(dialog.getByRole('row')).toHaveCount(1);
  await dialog.getByText('0202 LBC').click();
  await dialog.getByRole('button', { name: 'Next' }).click();
  await dialog.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(part(/^1 Which stores get it/)).toBeVisible();

  await office.getByRole('button', { name: 'Publish', exact: true }).click();
  await agree(office);
  await expect(office.getByText('“Price labels, aisle 4”: 1 mission published').first()).toBeVisible();
  await expect(office.getByRole('button', { name: 'Publish again' })).toBeVisible();

  // A campaign that repeats each week.
  await goTo(office, 'campaigns');
  await office.getByRole('row', { name: 'Opening checklist' }).click();
  await office.locator('campaign-page zux-navbar').getByRole('button', { name: 'More' }).click();
  await office.getByText('Edit', { exact: true }).click();
  await office.getByRole('button', { name: 'Stop repeating' }).click();
  await expect(office.getByText(/no longer repeats/).first()).toBeVisible();
  await office.getByRole('button', { name: 'Activate' }).click();
  await expect(office.getByText(/repeats automatically, next on Monday/).first()).toBeVisible();
});

journey('What was changed in a campaign outlasts a refusal, in each of its editors', async ({ openClient }) => {
  let isRefused = false;
  const refuse = (route: Route) =>
    isRefused && route.request().method() === 'PATCH' ? route.fulfill({ status: 503, json: {} }) : route.continue();
  const office = await openClient({ user: 'office@marigold.example', calls: { '**/api/missiondescriptions/*': refuse } });
  await office.waitForURL(/menu/);
  await goTo(office, 'campaigns');
  await office.getByRole('row', { name: 'The closing round' }).click();
  await office.locator('campaign-page zux-navbar').getByRole('button', { name: 'More' }).click();
  await office.getByText('Edit', { exact: true }).click();
  const openPart = (name: RegExp) => office.locator('zux-campaign-editor-recap').getByRole('button', { name }).click();
  const dialog = office.getByRole('dialog').last();
  const save = () => office.getByRole('button', { name: 'Save', exact: true }).click();
  const toggle = (name: string) => dialog.getByRole('switch', { name });
  const title = dialog.getByRole('textbox').first();
  // The page with the stores, which is about to close, has such a field, too: look only within the dialog.
  const roles = dialog.getByRole('combobox', { name: 'Who may fill it in' });
  const choosePeople = async () => {
    await dialog.getByRole('button', { name: 'Next' }).click();
    await roles.click();
    await office.getByRole('option', { name: 'Store manager' }).click();
    await office.keyboard.press('Escape');
  };
  const findPeople = async () => {
    await dialog.getByRole('button', { name: 'Next' }).click();
    await expect(roles).toHaveText(/Store manager/);
  };
  const parts: [name: RegExp, change: () => Promise<unknown>, find: () => Promise<unknown>][] = [
    [/Which stores get it/, choosePeople, findPeople],
    [/When, and how often/, () => toggle('With a due date').click(), () => expect(toggle('With a due date')).not.toBeChecked()],
    [/What do the results show/, () => toggle('Scores').click(), () => expect(toggle('Scores')).not.toBeChecked()],
    [/What is it called/, () => writeIn(title, 'The last round'), () => expect(title).toHaveValue('The last round')],
  ];
  for (const [name, change, find] of parts) {
    await openPart(name);
    await change();
    isRefused = true;
    await save();
    await office.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
    isRefused = false;
    await find();
    await save();
    await expect(dialog).toHaveCount(0);
  }
  await expect(office.getByRole('heading', { name: 'The last round', level: 2 })).toBeVisible();

  // The questions open in the form creator.
  const asked = office.locator('zux-campaign-editor-recap').getByRole('button', { name: /What is asked/ });
  const count = parseInt(await asked.innerText());
  await asked.click();
  const stars = office.locator('zux-form-creator-field-selector .category-block-selection').filter({ hasText: 'Stars' });
  await stars.getByRole('button').click();
  const question = office.locator('zux-form-creator').getByRole('textbox', { name: 'Title' }).filter({ visible: true });
  await writeIn(question, 'How was the day?');
  isRefused = true;
  await untilTold(office, /saving failed/, save);
  isRefused = false;
  await untilTold(office, 'Mission saved', save);
  await dialog.getByRole('button', { name: 'Close', exact: true }).click();
  await expect(asked).toContainText(`${count + 1}`);
  await expect(office.locator('zux-form-creator-live-preview').getByText('How was the day?')).toBeVisible();
});

journey(
  'A store asks for posters, head office answers, and the request passes through the tabs of both',
  async ({ openClient }) => {
    const [store, office] = await Promise.all(
      ['store', 'office'].map((name) => openClient({ user: `${name}@marigold.example`, path: 'menu/requests' })),
    );
    const tab = (page: Page, name: string) => page.getByRole('tab', { name }).click();
    // The list is a table at head office and cards in the stores; both have rows.
    const request = (page: Page) =>
      page.getByRole('row', { name: /Posters and price rails/ }).filter({ hasText: /New|Available|To be validated/ });
    const form = (page: Page) => page.locator('mission-form-page');
    const submit = async (page: Page) => {
      await form(page).getByRole('button', { name: 'Submit' }).click();
      await agree(page);
      await page.getByRole('button', { name: 'OK', exact: true }).click();
    };
    await tab(store!, 'Sent');
    await store!.getByRole('button', { name: 'New request' }).click();
    await store!.getByRole('dialog').getByText('Posters and price rails').click();
    await form(store!).getByText('Posters', { exact: true }).click();
    await writeIn(form(store!).getByRole('spinbutton'), '4');
    await submit(store!);
    await expect(request(store!)).toBeVisible();

    await writeIn(office!.getByRole('textbox', { name: 'Search' }), '0201 LPD');
    const received = request(office!).filter({ hasText: '0201 LPD' });
    await received.click();
    await office!.locator('mission-detail-page zux-button.start').click();
    await form(office!)
      .getByRole('option', { name: /on its way/ })
      .click();
    await submit(office!);
    await expect(received).toHaveCount(0);
    await tab(office!, 'History');
    await expect(received.first()).toBeVisible();

    await tab(store!, 'Received');
    await tab(store!, 'Sent');
    await expect(store!.getByText('No open requests')).toBeVisible();
    await tab(store!, 'History');
    await expect(request(store!)).toBeVisible();
  },
);

journey('Head office judges ten missions at once, and reads why two were not taken', async ({ openClient }) => {
  let asked = 0;
  const refuseTwo = async (route: Route) => {
    asked++;
    const { params } = route.request().postDataJSON() as { params: { ids: string[] } };
    const [first, second, ...ids] = params.ids;
    const error = { name: 'Conflict', message: 'Somebody else has judged it' };
    const refused = [first, second].map((_id) => ({ mission: { _id, title: 'Store audit' }, error }));
    const done = ids.map((_id) => ({ _id, type: 'mission', validated: true }));
    await route.fulfill({ json: { data: { done, refused } } });
  };
  const calls = { '**/businesslogic/missionsValidate': refuseTwo };
  const office = await openClient({ device: 'web', user: 'office@marigold.example', calls });
  await office.waitForURL(/menu/);
  await goTo(office, 'missions?activeTab=tovalidate');
  const boxes = office.locator('zux-ag-grid .ag-row .mark');
  await expect(boxes.nth(9)).toBeVisible();
  for (let row = 0; row < 10; row++) await boxes.nth(row).click();
  await expect(office.getByText('10 entries chosen')).toBeVisible();
  await office.getByRole('button', { name: 'Validate' }).click();
  await office.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(office.getByText('8 of 10')).toBeVisible();
  await expect(office.getByText('Somebody else has judged it').first()).toBeVisible();
  expect(asked).toBe(1);
  // The missions that were refused stay chosen, so that the user can try again.
  await office.getByRole('button', { name: 'OK' }).click();
  await expect(office.getByText('2 entries chosen')).toBeVisible();
});

journey('Head office looks for photos that are there twice, and takes them along', async ({ openClient }) => {
  const isRefused = { once: true };
  const refuseFirst = (route: Route) => (isRefused.once ? route.fulfill({ status: 503, json: {} }) : route.continue());
  const calls = { '**/businesslogic/downloadPhotosZip': refuseFirst };
  const office = await openClient({ device: 'web', user: 'office@marigold.example', calls });
  await office.waitForURL(/menu/);
  await goTo(office, 'photos');
  const photos = office.locator('zux-grid').getByRole('row');
  await expect(photos.first()).toBeVisible();
  await office.locator('app-page-header').getByRole('button', { name: 'More' }).click();
  await office.getByText('Duplicates only').click();
  const pictureOf = (row: number) =>
    photos
      .nth(row)
      .locator('zux-img.image')
      .evaluate((image) => (image as HTMLElement & { src: string }).src);
  await expect.poll(async () => (await pictureOf(0)) === (await pictureOf(1))).toBe(true);

  for (const row of [0, 1]) await photos.nth(row).getByRole('checkbox').click();
  const pack = async () => {
    await office.getByRole('button', { name: 'Download as ZIP' }).click();
    await office.getByRole('button', { name: 'Save', exact: true }).click();
  };
  await pack();
  await office.getByRole('button', { name: 'OK' }).click();
  // After the error the page can be used again.
  isRefused.once = false;
  await pack();
  const fetched = office.waitForEvent('download');
  await office.getByRole('link', { name: 'Download' }).click();
  const names = Object.keys(unzipSync(await readFile(await (await fetched).path())));
  expect(names).toHaveLength(2);
  expect(new Set(names.map((name) => name.split('/')[0])).size).toBe(2);
});

journey('Whoever judges missions finds one after the other, also beyond the first page', async ({ openClient }) => {
  const office = await openClient({ user: 'office@marigold.example' });
  await office.waitForURL(/menu/);
  await goTo(office, 'missions?activeTab=tovalidate');
  const stores = office.locator('zux-ag-grid .ag-row [col-id="location"]');
  const count = office.locator('zux-ag-grid').getByRole('status');
  const total = Number((await count.innerText()).split('/')[1]);
  await stores.first().click();
  const panel = office.locator('quickview-mission-page');
  for (let judged = 1; judged <= 22; judged++) {
    let next = '';
    // The row is there before its text.
    await expect.poll(async () => (next = (await stores.nth(1).innerText()).trim().split('\n')[0]!)).not.toBe('');
    await panel.getByRole('button', { name: 'Validate', exact: true }).click();
    await office.getByRole('dialog').getByRole('button', { name: 'Save', exact: true }).click();
    await expect(count).toHaveText(`20 / ${total - judged}`);
    await expect(panel.getByText(next).first()).toBeVisible();
  }
});

/** The larger fields of forms, with which people answer, plan and share. */
import type { Page } from 'playwright/test';
import { campaignRow, chooseFor, openCampaigns } from './campaigns';
import { cutNetwork, expect, journey, untilQuiet, writeIn } from './journey';
import { addPhoto } from './missions';

const dialogOf = (page: Page) => page.locator('zux-ion-modal').last();
const goTo = async (page: Page, path: string): Promise<void> => {
  await page.waitForURL(/menu/);
  await page.goto(`${page.url().split('#')[0]}#/menu/${path}`);
};

/** The last Friday of this month or of a later one, at nine o'clock. */
const lastFridayAtNine = (monthsLater: number): Date => {
  const now = new Date();
  const day = new Date(now.getFullYear(), now.getMonth() + monthsLater + 1, 0, 9);
  day.setDate(day.getDate() - ((day.getDay() + 2) % 7));
  return day;
};

journey('A seller reports sales and what broke, and a colleague gets what is left to do', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await page.getByText('Missions', { exact: true }).first().click();
  await page.locator('zux-ion-modal').last().getByText('The closing round', { exact: true }).first().click();
  await page.locator('mission-detail-page zux-button.start').click();
  const form = page.locator('mission-form-page');
  await form.getByText('The day').click();

  await form.getByText('Add products').click();
  await page.getByText('House blend').click();
  await page.getByText('Earl Grey').click();
  await page.getByRole('button', { name: 'Done', exact: true }).click();
  await expect(form.getByText('EUR 15.3')).toBeVisible();
  await form.getByRole('button', { name: /^More.*Earl Grey/ }).click();
  await expect(form.getByText('EUR 20.7')).toBeVisible();

  await form.getByRole('button', { name: 'Add a row' }).dblclick();
  await writeIn(dialogOf(page).getByRole('textbox', { name: 'What is it?' }), 'Label printer');
  await writeIn(dialogOf(page).getByLabel('How many?'), '1');
  await dialogOf(page).getByRole('button', { name: 'Save' }).click();
  await expect(form.getByRole('cell', { name: 'Label printer', exact: true })).toBeVisible();
  await form.getByRole('button', { name: 'Next' }).click();

  await addPhoto(page);
  await form.getByRole('button', { name: 'Add an action' }).dblclick();
  await writeIn(dialogOf(page).getByRole('textbox', { name: 'Description' }), 'Mend the shutter');
  await dialogOf(page)
    .getByRole('combobox', { name: /^Assigned to/ })
    .click();
  const people = page.locator('zux-form-autocomplete-dialog');
  await writeIn(people.getByRole('textbox', { name: 'Search' }), 'store@marigold');
  await people.getByText('Samir Barbier').click();
  await dialogOf(page).getByRole('button', { name: 'Save' }).click();
  await expect(form.getByText('Mend the shutter')).toBeVisible();
  await form.getByRole('button', { name: 'Submit' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Your answers have been sent')).toBeVisible();

  // To-dos without a date are at the end of the list.
  const colleague = await openClient({ device: 'phone', user: 'store@marigold.example' });
  await colleague.getByText('Missions', { exact: true }).first().tap();
  await expect(colleague.locator('zux-ion-modal').last().getByText("To-do list - Margaux D'Angelo")).toBeVisible();
});

journey(
  'Head office picks three stores by search, over the whole page too, and keeps them without a network',
  async ({ openClient }) => {
    const page = await openClient({ user: 'office@marigold.example' });
    await goTo(page, 'missions');
    await page.getByRole('button', { name: 'Filters' }).click();
    const field = page.getByRole('combobox', { name: /^Store/ }).first();
    await field.click();
    const stores = page.locator('zux-form-autocomplete-dialog');
    const pick = async (name: string) => {
      await writeIn(stores.getByRole('textbox', { name: 'Search' }), name);
      await expect(stores.getByRole('row')).toHaveCount(1);
      await stores.getByText(name).click();
    };
    await pick('0240 ANN');
    await pick('Lille Wazemmes');
    await stores.getByRole('button', { name: 'Show over the whole page' }).click();
    await expect(stores).toHaveCSS('width', `${page.viewportSize()!.width}px`);
    await expect(stores).toHaveCSS('opacity', '1');
    await pick('Nancy Saint-Jean');
    await stores.getByRole('button', { name: 'Done' }).click();
    await expect(field).toHaveText('3 stores chosen');
    await cutNetwork(page);
    await field.click();
    for (const name of ['0240 ANN', 'Lille Wazemmes', 'Nancy Saint-Jean']) await expect(stores.getByText(name)).toBeVisible();
  },
);

journey('An administrator lets a store open earlier on Tuesdays, with a break', async ({ openClient }) => {
  const page = await openClient({ user: 'admin@marigold.example' });
  await goTo(page, 'records/locations');
  const store =
    (await page
      .getByRole('button', { name: /^(0201|0240|Marseille|Nantes|Toulouse) / })
      .first()
      .textContent()) ?? '';
  const openTuesday = async () => {
    await page.getByRole('button', { name: store }).click();
    await dialogOf(page).getByText('Customer queue').click();
    return page.locator('zux-form-openinghours section').filter({ hasText: 'Tuesday' });
  };
  const tuesday = await openTuesday();
  const choose = async (name: RegExp, time: string) => {
    await tuesday.getByRole('button', { name }).click();
    await page.locator('zux-form-autocomplete-dialog').getByText(time, { exact: true }).click();
  };
  await choose(/^Opens/, '8:00 am');
  await choose(/^Closes/, '6:00 pm');
  await tuesday.getByRole('button', { name: 'Add' }).click();
  await expect(tuesday.locator('.period')).toHaveText([/8:00 am\s*–\s*6:00 pm/, /7:00 pm\s*–\s*8:00 pm/]);
  const saved = page.waitForResponse((answer) => /\/api\/locations/.test(answer.url()) && answer.request().method() !== 'GET');
  await dialogOf(page).getByRole('button', { name: 'Save' }).click();
  expect((await saved).ok()).toBe(true);
  await expect(tuesday).toHaveCount(0);
  // The list still has the store as it was before, until it is loaded again.
  await page.reload();
  await openTuesday();
  await expect(tuesday.locator('.period')).toHaveText([/8:00 am\s*–\s*6:00 pm/, /7:00 pm\s*–\s*8:00 pm/]);
});

journey(
  'Head office plans every last Friday, sees it by the clock of Tokyo, and gives the campaign away',
  async ({ openClient }) => {
    const page = await openClient({ user: 'office@marigold.example' });
    await openCampaigns(page);
    await chooseFor(page, 'Price labels, aisle 4', 'When, and how often?');
    const dialog = dialogOf(page);
    const choose = async (field: ReturnType<typeof dialog.getByRole>, name: string) => {
      await field.click();
      await page.getByRole('option', { name, exact: true }).click();
    };
    await choose(dialog.getByRole('combobox', { name: /^How often/ }), 'At regular intervals');
    const lists = dialog.locator('zux-form-recurrence').getByRole('combobox');
    await choose(lists.nth(0), 'Month');
    await choose(lists.nth(4), 'Last');
    await choose(lists.nth(4), 'Friday');
    await lists.last().click();
    await page.locator('zux-calendar .day:not(.diff-month)').last().click();
    await page.getByRole('button', { name: 'Done', exact: true }).click();
    await dialog.getByRole('button', { name: 'Preview' }).click();
    const preview = page.locator('zux-form-recurrence-preview');
    await preview.getByRole('combobox').click();
    await writeIn(page.locator('zux-form-autocomplete-dialog').getByPlaceholder('Search'), 'Tokyo');
    await page.getByRole('option', { name: 'Asia/Tokyo' }).click();
    // If the test runs far in the west, nine o'clock on Friday is already Saturday in Tokyo.
    const [friday] = [0, 1].map(lastFridayAtNine).filter((day) => day > new Date());
    const there = (part: Intl.DateTimeFormatOptions) => friday!.toLocaleString('en-GB', { timeZone: 'Asia/Tokyo', ...part });
    const dayThere = preview
      .getByRole('table')
      .last()
      .getByRole('row', { name: new RegExp(`^${there({ weekday: 'short' })}`) });
    await expect(dayThere.first()).toContainText(there({ hour: '2-digit', minute: '2-digit' }));
    await preview.getByRole('button', { name: 'Save' }).click();
    await expect(preview).toBeHidden();
    await dialog.getByRole('button', { name: 'Save' }).click();
    await expect(dialog).toHaveCount(0);

    await campaignRow(page, 'Price labels, aisle 4').click();
    const openMenu = async () => {
      await page.locator('campaign-page zux-navbar').getByRole('button', { name: 'More' }).click();
      await expect(page.getByText('Archive', { exact: true })).toBeVisible();
    };
    await openMenu();
    await page.getByText('Share', { exact: true }).click();
    await page.getByRole('button', { name: 'Add people' }).click();
    await writeIn(dialogOf(page).getByRole('textbox', { name: 'Search' }), 'region@marigold');
    await dialogOf(page).getByText('Victor Rousseau').click();
    await dialogOf(page).getByRole('button', { name: 'Save' }).click();
    await choose(page.getByRole('button', { name: 'Role: Victor Rousseau' }), 'Owner');
    await expect(page.getByRole('button', { name: 'Role: Clément Bernard' })).toHaveText('Can edit');
    await page.getByRole('button', { name: 'Save', exact: true }).click();
    await expect(page.locator('zux-form-permissions')).toHaveCount(0);
    // Only the new owner may share the record now.
    await untilQuiet(page);
    await page.reload();
    await openMenu();
    await expect(page.getByText('Share', { exact: true })).toHaveCount(0);
  },
);

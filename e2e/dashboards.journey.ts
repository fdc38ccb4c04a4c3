import type { Locator, Page } from 'playwright';
import { stableId } from '../backend/database/ids';
import { expect, journey, writeIn } from './journey';

const path = `menu/dashboard/${stableId(stableId('tenant', 'marigold'), 'dashboard', 'monday')}`;
const cardOf = (page: Page, title: string): Locator =>
  page.locator('app-kpi').filter({ has: page.getByRole('heading', { name: title, exact: true }) });

journey('A chart leads to the missions behind it', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example', path });
  const table = cardOf(page, 'Stores');
  await page.getByRole('tab', { name: 'Tables' }).click();
  await table.scrollIntoViewIfNeeded();
  await table.getByText('AIX-EN-PROVENCE MIRABEAU').click();
  const list = page.locator('zux-ion-modal').last();
  await expect(list.getByText('Aix-en-Provence Mirabeau').first()).toBeVisible();
});

journey('Head office adds a chart to a dashboard, and a region finds it on the phone', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example', path });
  await expect(cardOf(page, 'Missions finished').locator('svg').first()).toBeVisible();
  await page.getByRole('tab', { name: 'Quality' }).click();
  await page.getByRole('button', { name: 'Add a chart' }).click();
  await page.getByText('Stores that take part').click();
  await page.getByRole('button', { name: 'Next' }).click();
  const form = page.locator('zux-ion-modal').last();
  await writeIn(form.getByRole('textbox', { name: 'Title' }), 'Who is with us');
  // The preview beside the form follows what is typed.
  await expect(form.getByRole('heading', { name: 'Who is with us' })).toBeVisible();
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(cardOf(page, 'Who is with us')).toBeAttached();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByRole('button', { name: 'Save' })).toBeDisabled();

  const phone = await openClient({ user: 'region@marigold.example', device: 'phone', path });
  await phone.getByRole('tab', { name: 'Quality' }).tap();
  const card = cardOf(phone, 'Who is with us');
  await expect(async () => {
    // A moment after its tab was chosen, the page goes to its top.
    await card.scrollIntoViewIfNeeded();
    await expect(card.getByText('Visited')).toBeVisible({ timeout: 3000 });
  }).toPass();
  // On the phone a tap on the card shows the chart in full.
  await card.locator('.kpi-container').tap();
  await expect(phone.getByText('Press a part of the chart')).toBeVisible();
});

journey('A chart is duplicated once', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example', path });
  const cards = cardOf(page, 'Missions finished');
  await cards.getByRole('button', { name: 'More' }).click();
  await page.getByText('Duplicate', { exact: true }).click();
  await page.getByText('On this tab').click();
  await expect(cards).toHaveCount(2);
});

journey('Head office begins a dashboard, and finds it among the others', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example', path: 'menu/dashboards' });
  await page.getByRole('button', { name: 'New dashboard' }).click();
  await page.getByText('You add the charts yourself').click();
  await writeIn(page.getByRole('textbox', { name: 'Title' }), 'Spring windows');
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  await expect(page.getByText('This tab is still empty')).toBeVisible();
  await page.getByText('All', { exact: true }).click();
  await expect(page.getByRole('heading', { name: 'Dashboards', level: 1 })).toBeVisible();
  await page.locator('app-dashboards-page').getByText('Spring windows').click();
  await expect(page.getByRole('button', { name: 'Add a chart' }).first()).toBeVisible();
  // A reload shows the same dashboard again.
  await page.reload();
  await expect(page.getByText('This tab is still empty')).toBeVisible();
});

journey('The charts of a campaign become a dashboard, which an editor changes and a reader narrows', async ({ openClient }) => {
  const office = await openClient({ user: 'office@marigold.example', path: 'menu/dashboards' });
  await office.getByRole('button', { name: 'New dashboard' }).click();
  await office.getByText('Choose a campaign').click();
  await office.getByText('Weekly cold-chain check').click();
  await expect(office.getByRole('textbox', { name: 'Title' })).toHaveValue('Weekly cold-chain check');
  await writeIn(office.getByRole('textbox', { name: 'Title' }), 'Are our fridges cold?');
  await office.getByRole('button', { name: 'Create', exact: true }).click();
  await expect(cardOf(office, 'Missions per store')).toBeAttached();
  await expect(office.getByRole('tab', { name: 'Fridges' })).toBeVisible();

  await office.getByText('All', { exact: true }).click();
  await office.locator('app-dashboards-page').getByText('Are our fridges cold?').hover();
  await office.getByRole('button', { name: 'Share', exact: true }).click();
  const people = office.locator('zux-form-permissions');
  await people.getByRole('button', { name: 'Add people' }).click();
  const picker = office.getByRole('dialog').last();
  // People whose roles do not give them dashboards are not offered.
  await writeIn(picker.getByRole('textbox', { name: 'Search' }), 'store@marigold');
  await expect(picker.locator('zux-empty-state')).toBeVisible();
  await expect(picker.getByText('Samir Barbier')).toHaveCount(0);
  await writeIn(picker.getByRole('textbox', { name: 'Search' }), 'region@marigold');
  await picker.getByText('Victor Rousseau').click();
  await picker.getByRole('button', { name: 'Save' }).click();
  await expect(people.getByText('Victor Rousseau')).toBeVisible();
  await people.getByRole('button', { name: 'Role: Victor Rousseau' }).click();
  await office.getByRole('option', { name: 'Can edit' }).click();
  await people.getByRole('button', { name: 'Save' }).click();
  await expect(office.locator('zux-ion-modal')).toHaveCount(0);

  const editor = await openClient({ user: 'region@marigold.example', path: 'menu/dashboards' });
  await editor.locator('app-dashboards-page').getByText('Are our fridges cold?').click();
  await cardOf(editor, 'Missions per store').getByRole('button', { name: 'List' }).click();
  await editor.getByRole('button', { name: 'Save' }).click();
  await expect(editor.getByRole('button', { name: 'Save' })).toBeDisabled();

  const reader = await openClient({ user: 'region@marigold.example', device: 'phone', path: 'menu/dashboards' });
  await reader.getByText('Are our fridges cold?').tap();
  await expect(cardOf(reader, 'Finished missions over time')).toBeVisible();
  await reader.getByRole('button', { name: 'Filters' }).tap();
  const filters = reader.locator('zux-ion-modal').last();
  await filters.getByText('Choose an entry').tap();
  await reader.getByText('Store', { exact: true }).last().tap();
  await filters.getByRole('button', { name: 'Apply to this tab' }).tap();
  await expect(reader.getByText('The charts are filtered')).toBeVisible();
  await reader.getByRole('button', { name: 'Close' }).first().tap();
  await expect(reader.getByText('Are our fridges cold?')).toBeVisible();
  await expect(reader.locator('zux-alert, [role=alertdialog]')).toHaveCount(0);
});

journey('Two people change one dashboard, and neither loses anything without being asked', async ({ openClient }) => {
  const [office, admin] = await Promise.all(
    ['office', 'admin'].map((name) => openClient({ user: `${name}@marigold.example`, path })),
  );
  const listOf = (page: Page) => cardOf(page, 'Missions finished').getByRole('button', { name: 'List' });
  const save = (page: Page) => page.getByRole('button', { name: 'Save' });
  await listOf(office!).waitFor();
  await listOf(admin!).click();
  await save(admin!).click();
  await expect(save(admin!)).toBeDisabled();

  // Changing the title must not hide that somebody else has changed the charts.
  await office!.getByRole('button', { name: 'More' }).first().click();
  await office!.getByText('Title and description').click();
  const form = office!.locator('zux-ion-modal').last();
  await writeIn(form.getByRole('textbox', { name: 'Description' }), 'For the call at nine');
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(office!.locator('zux-ion-modal')).toHaveCount(0);
  await listOf(office!).click();
  await save(office!).click();
  const question = office!.getByText('Somebody else has changed this dashboard meanwhile');
  await expect(question).toBeVisible();
  // Closing the question without an answer changes nothing.
  await office!.keyboard.press('Escape');
  await expect(question).toHaveCount(0);
  await expect(save(office!)).toBeEnabled();

  // Now he puts his version in its place, on a slow network, and she saves hers before his arrives.
  await office!.route('**/api/dashboards/*', async (route) => {
    if (route.request().method() === 'PATCH') {
      await cardOf(admin!, 'Missions finished').getByRole('button', { name: 'Chart' }).click();
      const saved = admin!.waitForResponse((response) => response.request().method() === 'PATCH');
      await save(admin!).click();
      await saved;
    }
    await route.continue();
  });
  await save(office!).click();
  await office!.getByRole('button', { name: 'Yes' }).click();
  await expect(question).toHaveCount(0);
  await expect(question).toBeVisible();
});

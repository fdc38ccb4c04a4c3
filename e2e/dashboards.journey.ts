import type { Locator, Page } from 'playwright';
import { stableId } from '../backend/database/ids';
import { expect, journey } from './journey';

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
  await form.getByRole('textbox', { name: 'Title' }).fill('Who is with us');
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(cardOf(page, 'Who is with us')).toBeAttached();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByRole('button', { name: 'Save' })).toBeDisabled();

  const phone = await openClient({ user: 'region@marigold.example', device: 'phone', path });
  await phone.getByRole('tab', { name: 'Quality' }).tap();
  const card = cardOf(phone, 'Who is with us');
  await card.scrollIntoViewIfNeeded();
  await expect(card.getByText('Visited')).toBeVisible();
  // There a tap shows it in full.
  await card.locator('.kpi-container').tap();
  await expect(phone.getByText('Press a part of the chart')).toBeVisible();
});

journey('Head office begins a dashboard, and finds it among the others', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example', path: 'menu/dashboards' });
  await page.getByRole('button', { name: 'New dashboard' }).click();
  await page.getByRole('alertdialog').getByRole('textbox').fill('Spring windows');
  await page.keyboard.press('Enter');
  await expect(page.getByText('This tab is still empty')).toBeVisible();
  await page.getByText('All', { exact: true }).click();
  await expect(page.getByRole('heading', { name: 'Dashboards', level: 1 })).toBeVisible();
  await page.locator('app-dashboards-page').getByText('Spring windows').click();
  await expect(page.getByRole('button', { name: 'Add a chart' }).first()).toBeVisible();
  // After a reload it stands there again.
  await page.reload();
  await expect(page.getByText('This tab is still empty')).toBeVisible();
});

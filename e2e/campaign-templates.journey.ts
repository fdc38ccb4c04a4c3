/** Head office makes campaigns from templates and publishes them. */
import type { Page } from 'playwright';
import { campaignRow, chooseFor, openCampaigns } from './campaigns';
import { expect, journey, writeIn } from './journey';

const TEMPLATES = ['Price labels, aisle 4', 'Weekly cold-chain check'];
const agree = (page: Page) => page.getByRole('button', { name: 'Yes' }).click();

journey('Head office makes campaigns from templates, chooses a store, and publishes both at once', async ({ openClient }) => {
  const office = await openClient({ device: 'web', user: 'office@marigold.example' });
  await openCampaigns(office);
  for (const template of TEMPLATES) {
    await office.getByRole('tab', { name: 'Templates' }).click();
    await office.getByText(template, { exact: true }).first().click();
    await agree(office);
    await expect(office.getByRole('tab', { name: 'Campaigns' })).toHaveAttribute('aria-selected', 'true');
    await expect(office.locator('campaigns-page .ag-row[row-index="0"]')).toContainText(template);
    await chooseFor(office, template, 'Publish');
    await expect(office.getByText('Choose its stores first.')).toBeVisible();
    await office.getByRole('button', { name: 'OK' }).click();
    await chooseFor(office, template, 'Which stores get it?');
    const stores = office.getByRole('dialog');
    await writeIn(stores.getByRole('textbox', { name: 'Search' }), '0202 LBC');
    await expect(stores.getByRole('row')).toHaveCount(1);
    await stores.getByText('0202 LBC').click();
    await stores.getByRole('button', { name: 'Next' }).click();
    await stores.getByRole('button', { name: 'Save', exact: true }).click();
    await expect(stores).toHaveCount(0);
  }
  // Tick the box of each row.
  for (const template of TEMPLATES) await campaignRow(office, template).locator('.mark').click();
  await office.getByRole('button', { name: 'Publish' }).click();
  await agree(office);
  await expect(office.getByText('2 campaigns published, with 2 missions').first()).toBeVisible();
});

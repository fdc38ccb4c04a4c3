/** What journeys share to work with the list of campaigns. */
import type { Locator, Page } from 'playwright';

export async function openCampaigns(page: Page): Promise<void> {
  await page.waitForURL(/menu/);
  await page.goto(`${page.url().split('#')[0]}#/menu/campaigns`);
}

export const campaignRow = (page: Page, campaign: string): Locator =>
  page.locator('campaigns-page').getByRole('row', { name: campaign }).first();

export async function chooseFor(page: Page, campaign: string, action: string): Promise<void> {
  await campaignRow(page, campaign).getByRole('button', { name: 'More' }).click();
  await page.getByText(action, { exact: true }).last().click();
}

/** What journeys share to work in the form creator. */
import type { Locator, Page } from 'playwright';
import { expect } from 'playwright/test';
import { chooseFor, openCampaigns } from './campaigns';

export const blocksOf = (page: Page): Locator => page.locator('zux-form-creator .sortable-container');
export const paletteBlock = (page: Page, name: string): Locator =>
  page.locator('zux-form-creator-field-selector .category-block-selection').filter({ hasText: name });

export async function openCreator(page: Page, campaign: string): Promise<void> {
  await openCampaigns(page);
  await chooseFor(page, campaign, 'Design the form');
  await expect(blocksOf(page).first()).toBeVisible();
}

/** The settings of the open question. They are found by the question's slot, because the former question may still be closing. */
export async function openSettings(page: Page): Promise<Locator> {
  const slot = await blocksOf(page).locator('.block.open .content > div > slot').getAttribute('name');
  return page.locator(`zux-form-creator > [slot="${slot}"]`);
}

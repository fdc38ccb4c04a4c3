/** What journeys share to translate campaigns. */
import type { Page } from 'playwright';
import { expect } from 'playwright/test';
import { chooseFor, openCampaigns } from './campaigns';
import { untilTold } from './journey';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** Has all texts of a campaign translated into French automatically. */
export async function translate(page: Page, campaign: string): Promise<void> {
  await openCampaigns(page);
  await chooseFor(page, campaign, 'Design the form');
  await button(page, 'Translations').click();
  await button(page, 'Translate the texts').click();
  const dialog = page.locator('zux-form-creator-translate-dialog');
  await dialog.getByRole('combobox', { name: /^Translate into/ }).click();
  await page.getByRole('option', { name: 'French', exact: true }).click();
  await page.keyboard.press('Escape');
  await dialog.getByRole('button', { name: 'Translate', exact: true }).click();
  await page.locator('zux-alert').getByRole('button', { name: 'Translate' }).click();
  await expect(page.locator('zux-form-creator-translate').getByText(`[fr] ${campaign}`)).toBeVisible();
  await untilTold(page, 'Mission saved', () => button(page, 'Save').click());
}

/** Deletes all translations and saves the form; the form creator has to be open. */
export async function deleteTranslations(page: Page): Promise<void> {
  // The list behind the form creator has such buttons, too.
  await page.locator('zux-form-creator-translate').getByRole('button', { name: 'More', exact: true }).click();
  await page.getByText('Delete all', { exact: true }).click();
  await page.locator('zux-alert').getByRole('button', { name: 'OK' }).click();
  await expect(button(page, 'Translate the texts')).toBeVisible();
  await untilTold(page, 'Mission saved', () => button(page, 'Save').click());
}

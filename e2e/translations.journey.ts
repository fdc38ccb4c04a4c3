/** Head office translates a form, and stores read it in their own language. */
import { readFile } from 'node:fs/promises';
import type { Page } from 'playwright/test';
import { campaignRow, chooseFor, openCampaigns } from './campaigns';
import { expect, journey, untilTold, writeIn } from './journey';
import { deleteTranslations, translate } from './translating';

const CAMPAIGN = 'Price labels, aisle 4';
const QUESTION = 'Does every product have its label?';
const FRENCH = 'Étiquettes ; partout, aussi à gauche ?';
const dialogOf = (page: Page) => page.locator('zux-ion-modal').last();
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

async function openCreator(page: Page, campaign: string): Promise<void> {
  await openCampaigns(page);
  await chooseFor(page, campaign, 'Design the form');
}

journey('An author translates a campaign, corrects it by hand and by sheet, and takes it all back', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example' });
  await translate(page, CAMPAIGN);
  const texts = page.locator('zux-form-creator-translate');
  await texts.getByText(`[fr] ${QUESTION}`).click();
  await writeIn(dialogOf(page).getByRole('textbox', { name: 'French' }), 'Chaque produit a son étiquette ?');
  await dialogOf(page).getByRole('button', { name: 'Save' }).click();
  await expect(texts.getByText('Chaque produit a son étiquette ?')).toBeVisible();

  const saving = page.waitForEvent('download');
  await texts.getByRole('button', { name: 'More', exact: true }).click();
  await page.getByText('Export', { exact: true }).click();
  await page.getByText('CSV', { exact: true }).click();
  const sheet = await readFile(await (await saving).path(), 'utf8');
  await texts.getByRole('button', { name: 'More', exact: true }).click();
  await page.getByText('Import', { exact: true }).click();
  const choosing = page.waitForEvent('filechooser');
  await dialogOf(page).getByText('Choose a file').click();
  const buffer = Buffer.from(sheet.replace('Chaque produit a son étiquette ?', `"${FRENCH}"`));
  await (await choosing).setFiles({ name: 'texts.csv', mimeType: 'text/csv', buffer });
  await dialogOf(page).getByRole('button', { name: 'Import' }).click();
  await expect(texts.getByText(FRENCH)).toBeVisible();

  const store = await openClient({ user: 'seller@marigold.example', device: 'phone', language: 'fr' });
  await store.getByText('Missions', { exact: true }).first().tap();
  await store.locator('zux-ion-modal').last().getByText(`[fr] ${CAMPAIGN}`, { exact: true }).first().tap();
  await store.locator('mission-detail-page zux-button.start').tap();
  await expect(store.locator('mission-form-page').getByText(FRENCH)).toBeVisible();

  await deleteTranslations(page);
});

journey('Somebody who only publishes a campaign translates it, and changes nothing else', async ({ openClient }) => {
  const campaign = 'Short dates';
  const office = await openClient({ user: 'office@marigold.example' });
  await translate(office, campaign);
  await button(office, 'Close').click();
  await campaignRow(office, campaign).click();
  await office.locator('campaign-page zux-navbar').getByRole('button', { name: 'More' }).click();
  await office.getByText('Share', { exact: true }).click();
  await button(office, 'Add people').click();
  await writeIn(dialogOf(office).getByRole('textbox', { name: 'Search' }), 'region@marigold');
  await dialogOf(office).getByText('Victor Rousseau').click();
  await dialogOf(office).getByRole('button', { name: 'Save' }).click();
  await button(office, 'Role: Victor Rousseau').click();
  await office.getByRole('option', { name: 'Can publish' }).click();
  await button(office, 'Save').click();
  await expect(office.locator('zux-form-permissions')).toHaveCount(0);

  const page = await openClient({ user: 'region@marigold.example' });
  await openCreator(page, campaign);
  await button(page, 'Side by side').click();
  const dialog = page.locator('zux-form-creator-translate-dialog');
  // The original text is read-only, so the first field is the translation.
  await writeIn(dialog.getByRole('textbox').first(), 'Quel produit expire en premier ?');
  await untilTold(page, 'The translation is saved', () => dialog.getByRole('button', { name: 'Close' }).click());
  await expect(button(page, 'Save')).toHaveCount(0);
  await expect(button(page, 'Fields')).toHaveCount(0);
  await page.reload();
  await openCreator(page, campaign);
  await expect(page.locator('zux-form-creator-translate').getByText('Quel produit expire en premier ?')).toBeVisible();
});

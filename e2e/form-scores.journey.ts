/** Which pages a store gets and how many points an answer brings, as the author of the form has defined it; also without a network. */
import type { Page } from 'playwright';
import { chooseFor, openCampaigns } from './campaigns';
import { cutNetwork, expect, journey, untilQuiet, writeIn } from './journey';

const CAMPAIGN = 'Price labels, aisle 4';

async function openCreator(page: Page): Promise<void> {
  await openCampaigns(page);
  await chooseFor(page, CAMPAIGN, 'Design the form');
  await expect(page.locator('zux-form-creator .sortable-container').first()).toBeVisible();
}

/** Adds a page with one question that only stores with a certain tag get. */
async function addPageFor(page: Page, tag: string, title: string): Promise<void> {
  const creator = page.locator('zux-form-creator');
  const dialog = page.locator('zux-ion-modal').last();
  const menu = creator.locator('nav');
  await creator.getByRole('button', { name: 'New page' }).click();
  await writeIn(dialog.getByRole('textbox', { name: 'Title' }), title);
  await dialog.getByRole('button', { name: 'OK' }).click();
  await creator.locator('.category-block-selection', { hasText: 'Yes or no' }).getByRole('button').click();
  await menu.getByRole('button', { name: 'Logic' }).click();
  await creator.getByRole('button', { name: 'Add: Only for stores with some tags' }).click();
  await page.getByText('On a page').click();
  await creator.getByRole('button', { name: title, exact: true }).click();
  await dialog.getByText('Choose tags').click();
  await page.getByRole('option', { name: tag }).click();
  await page.keyboard.press('Escape');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(page.locator('zux-ion-modal')).toHaveCount(1);
  await menu.getByRole('button', { name: 'Fields' }).click();
}

journey(
  'A page for some stores only, and the points of the answers, reach the stores without a network',
  async ({ openClient }) => {
    const page = await openClient({ user: 'office@marigold.example' });
    await openCreator(page);
    await addPageFor(page, 'Lyon', 'Only in Lyon');
    await addPageFor(page, 'Paris', 'Only in Paris');

    const creator = page.locator('zux-form-creator');
    await creator.locator('nav').getByRole('button', { name: 'Scores' }).click();
    await creator.getByRole('button', { name: 'New score' }).click();
    const scoring = page.locator('zux-ion-modal').last();
    await scoring.getByText('Main score').click();
    await writeIn(scoring.getByRole('textbox', { name: 'Name of the score' }), 'Order');
    await scoring.getByText('Shown while people answer').click();
    await scoring.getByRole('button', { name: 'Save' }).click();
    await creator.getByRole('button', { name: 'Labels', exact: true }).click();
    const question = creator.getByRole('article').filter({ hasText: 'Does every product' });
    await writeIn(question.getByRole('spinbutton', { name: 'Points: Yes' }), '8');
    await writeIn(question.getByRole('spinbutton', { name: 'Points: No' }), '3');
    await question.getByRole('spinbutton', { name: 'Points: No' }).press('Tab');
    await expect(creator.getByText('8 pts')).toBeVisible();
    await creator.locator('nav').getByRole('button', { name: 'Fields' }).click();
    await creator.locator('.sortable-container .grip').first().click();
    await writeIn(creator.getByRole('textbox', { name: 'Choices' }).first(), 'All of them');
    await expect(creator.locator('.preview').getByText('All of them')).toBeVisible();
    await creator.getByRole('button', { name: 'Save', exact: true }).click();
    await expect(page.locator('zux-toast').getByText('Mission saved')).toBeVisible();

    const seller = await openClient({ user: 'seller@marigold.example', device: 'phone' });
    await untilQuiet(seller);
    await cutNetwork(seller);
    await seller.getByText('Missions', { exact: true }).first().click();
    await seller.locator('zux-ion-modal').last().getByText(CAMPAIGN, { exact: true }).first().click();
    await seller.locator('mission-detail-page zux-button.start, mission-detail-page zux-button.continue').click();
    const form = seller.locator('mission-form-page');
    await form.getByRole('option', { name: 'No' }).first().click();
    await form.getByRole('button', { name: 'Summary' }).click();
    await expect(form.getByText('Only in Lyon')).toBeVisible();
    await expect(form.getByText('Only in Paris')).toHaveCount(0);
    await expect(form.getByText('3 / 8')).toBeVisible();
  },
);

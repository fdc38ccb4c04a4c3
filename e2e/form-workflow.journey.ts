/** A request goes through the steps that the author of its form has defined. */
import type { Locator, Page } from 'playwright';
import { chooseFor, openCampaigns } from './campaigns';
import { expect, journey, writeIn } from './journey';
import { takePhoto } from './missions';

const CAMPAIGN = 'Repair request';

async function openSteps(page: Page): Promise<Locator> {
  await openCampaigns(page);
  await writeIn(page.getByRole('textbox', { name: 'Search' }), CAMPAIGN);
  // Wait for the search: it draws the rows anew, which would close the menu.
  await expect(page.getByText('1 / 1', { exact: true })).toBeVisible();
  await chooseFor(page, CAMPAIGN, 'Design the form');
  await page.locator('zux-form-creator nav').getByRole('button', { name: 'With steps' }).click();
  const steps = page.locator('zux-workflow');
  await steps.getByText('Use steps').click();
  await steps.getByText('Begin').click();
  return steps;
}

/** Fills in a step of the workflow. Its task goes to the named person, or without a name to whoever started the request. */
async function describeStep(page: Page, title: string, person?: string): Promise<void> {
  const dialog = page.locator('zux-ion-modal').last();
  await writeIn(dialog.getByRole('textbox', { name: 'Title' }), title);
  if (person) {
    await dialog.getByText('Choose people').click();
    await writeIn(dialog.locator('zux-grid input').first(), person);
    await dialog.locator('zux-grid zux-entity', { hasText: person }).first().click();
    await page.keyboard.press('Escape');
  } else if (person === undefined) await dialog.getByText('Whoever published or requested it').click();
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(page.locator('zux-workflow').getByText(title)).toBeVisible();
}

// Four people take part, which takes long.
journey.setTimeout(240_000);
journey('A request passes two people at once, and comes back when both are done', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example' });
  const steps = await openSteps(page);
  const add = async (kind: string): Promise<void> => {
    await steps.getByRole('button', { name: 'Add a step' }).last().click();
    await page.getByText(kind, { exact: true }).last().click();
  };
  await add('Add a step');
  await describeStep(page, 'Somebody asks');
  await add('Add steps that run side by side');
  await describeStep(page, 'Both look at it', '');
  for (const [title, person] of [
    ['Head office checks', 'Clément'],
    ['The region checks', 'Victor'],
  ]) {
    await steps.locator('.step', { hasText: 'Both look at it' }).getByRole('button', { name: 'More' }).click();
    await page.getByText('Add a branch').click();
    await describeStep(page, title!, person);
  }
  await add('Add a step');
  await describeStep(page, 'It is repaired');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.locator('zux-toast').getByText('saved')).toBeVisible();
  const seller = await openClient({ user: 'seller@marigold.example', device: 'phone' });
  await seller.getByRole('button', { name: 'Create' }).click();
  await seller.getByText('Order something, or report what is broken').click();
  await seller.getByText('Repair request').click();
  const form = seller.locator('mission-form-page');
  await form.getByRole('option', { name: 'Outside' }).click();
  await takePhoto(seller);
  await form.getByRole('option', { name: 'Yes' }).click();
  await form.getByRole('button', { name: 'Next' }).click();
  await form.getByRole('option', { name: 'A technician comes' }).click();
  await form.getByRole('button', { name: 'Confirm' }).click();
  await seller.getByRole('button', { name: 'Yes' }).click();
  await seller.getByRole('button', { name: 'OK', exact: true }).click();

  for (const user of ['office', 'region']) {
    const phone = await openClient({ user: `${user}@marigold.example`, device: 'phone', path: 'menu/requests' });
    await writeIn(phone.getByRole('textbox', { name: 'Search' }), CAMPAIGN);
    const request = phone.locator('zux-grid .entry', { hasText: CAMPAIGN }).filter({ hasText: 'Both look at it' });
    await request.first().click();
    await phone.locator('mission-detail-page').getByRole('button', { name: 'Start' }).click();
    await phone.locator('mission-form-page').getByRole('button', { name: 'Next' }).click();
    await phone.locator('mission-form-page').getByRole('button', { name: 'Submit' }).click();
    await phone.getByRole('button', { name: 'Yes' }).click();
    await phone.getByRole('button', { name: 'OK', exact: true }).click();
  }

  await seller.goto(`${seller.url().split('#')[0]}#/menu/requests`);
  await seller.getByText('Sent', { exact: true }).click();
  await writeIn(seller.getByRole('textbox', { name: 'Search' }), CAMPAIGN);
  await expect(seller.locator('zux-grid .entry', { hasText: CAMPAIGN }).filter({ hasText: 'It is repaired' })).toBeVisible();
});

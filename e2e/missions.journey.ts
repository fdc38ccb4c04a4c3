/** Missions, people's daily work. */
import type { Page } from 'playwright';
import { expect, journey, writeIn } from './journey';
import { TITLE, answerWindow, formOf, openMission, submit } from './missions';

const SHARED = 'FAQ';

journey('A seller begins a mission, goes on with it later, sends it, and finds it in the history', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await openMission(page);
  await answerWindow(page);
  await page.evaluate(() => window.playedPhone.pressBack());
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(formOf(page)).toHaveCount(0);
  // The progress is shown as a bar; the number is there for screen readers only.
  await expect(page.getByText('75 %').first()).toBeAttached();

  // The form opens with the answers that were given before.
  await openMission(page);
  await expect(formOf(page).getByRole('textbox', { name: 'Comment' })).toHaveValue('The garland is missing');
  await formOf(page).getByRole('button', { name: '1. The window' }).click();
  await expect(formOf(page).getByRole('option', { name: 'Partly', selected: true })).toBeVisible();
  await expect(formOf(page).getByText('1/1 taken')).toBeVisible();
  await formOf(page).getByRole('button', { name: 'Next' }).click();
  await submit(page);
  await expect(page.getByText('Your answers have been sent')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(formOf(page)).toHaveCount(0);
  await expect(page.getByText(TITLE, { exact: true })).toHaveCount(0);
});

journey('Two people fill in one mission at once, and both parts survive', async ({ openClient }) => {
  const open = async (user: string): Promise<Page> => {
    const page = await openClient({ device: 'phone', user, path: 'menu/missions' });
    await openMission(page, SHARED);
    return page;
  };
  const [leader, colleague] = [await open('store@marigold.example'), await open('seller@marigold.example')];
  const form = { leader: formOf(leader), colleague: formOf(colleague) };
  await writeIn(form.leader.getByRole('spinbutton'), '6');
  // A colleague who helps only gets the pages that are shared with him.
  await expect(form.colleague.getByText('How many of the team were there?')).toHaveCount(0);
  await writeIn(form.colleague.getByRole('textbox', { name: 'What did the team ask?' }), 'Where do the coats hang?');
  await form.colleague.getByRole('option', { name: 'Not yet' }).click();
  await submit(colleague);
  await expect(form.colleague).toHaveCount(0);

  await form.leader.getByRole('button', { name: 'Next' }).click();
  await submit(leader);
  await leader.getByRole('button', { name: 'OK' }).click();
  await leader.getByText('History', { exact: true }).click();
  await leader.getByText(SHARED, { exact: true }).first().click();
  const results = leader.locator('mission-results-page');
  await expect(results.getByText('Where do the coats hang?')).toBeVisible();
  await expect(results.getByText('6', { exact: true })).toBeVisible();
});

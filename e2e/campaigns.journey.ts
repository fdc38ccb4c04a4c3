/** Head office publishes campaigns, and judges the missions that come back. */
import { readFileSync } from 'node:fs';
import type { Page } from 'playwright';
import { campaignRow, chooseFor, openCampaigns } from './campaigns';
import { expect, journey, writeIn } from './journey';

const agree = (page: Page) => page.getByRole('button', { name: 'Yes' }).click();

journey('Head office publishes a copy of a campaign, its store finds it, it is paused and goes on', async ({ openClient }) => {
  const office = await openClient({ device: 'web', user: 'office@marigold.example' });
  await openCampaigns(office);
  await chooseFor(office, 'FAQ', 'Copy');
  await agree(office);
  const copy = 'Copy: FAQ';
  await chooseFor(office, copy, 'Publish');
  await agree(office);
  await expect(office.getByText('60 missions published').first()).toBeVisible();

  for (const user of ['seller', 'store']) {
    const phone = await openClient({ device: 'phone', user: `${user}@marigold.example` });
    await phone.getByText('Missions', { exact: true }).first().click();
    await expect(phone.locator('zux-ion-modal').last().getByText(copy).first()).toBeVisible();
  }
  await chooseFor(office, copy, 'Reminder');
  const reminder = office.getByRole('dialog').last();
  await writeIn(reminder.getByRole('textbox').last(), 'Please finish today.');
  await reminder.getByRole('button', { name: 'Send' }).click();
  await expect(office.getByText(/(person was|people were) reminded/)).toBeVisible();
  // The notification about the missions may still be shown, and has an "OK" of its own.
  await office.locator('zux-alert').getByRole('button', { name: 'OK', exact: true }).click();
  const goTo = async (path: string) => office.evaluate((to) => (location.hash = to), path);
  await campaignRow(office, copy).getByText(copy).click();
  const reminding = office.locator('campaign-page').getByRole('button', { name: 'Reminder' });
  await expect(reminding).toBeVisible();
  const campaign = new URL(office.url()).hash;
  await goTo('#/menu/campaigns');
  await chooseFor(office, copy, 'Pause');
  await agree(office);
  await expect(office.getByText('Pausing…')).toHaveCount(0);
  const row = campaignRow(office, copy);
  await expect(row).toContainText('Paused');
  // The campaign's page was kept in the background: it must show the change.
  await goTo(campaign);
  await expect(reminding).toBeHidden();
  await goTo('#/menu/campaigns');
  await chooseFor(office, copy, 'Resume');
  await agree(office);
  await expect(row).toContainText('Published');
});

journey('Head office goes from a figure to a photo, judges what came back, and prints it', async ({ openClient }) => {
  const office = await openClient({ device: 'web', user: 'office@marigold.example' });
  await openCampaigns(office);
  await office.getByText('Store audit', { exact: true }).first().click();
  const answered = office.locator('zux-banner', { hasText: 'stores have answered' });
  const count = /\d+/.exec(await answered.locator('.text').innerText())?.[0];
  await answered.getByRole('button', { name: 'See all' }).click();
  const beside = office.locator('zux-ion-modal').last();
  await expect(beside.getByText(new RegExp(`/ ${count}$`))).toBeVisible();
  await beside.getByText('Aix-en-Provence Mirabeau').first().click();
  await expect(beside.getByText('Missions - Visited')).toBeVisible();
  await beside.getByText('Store audit').first().click();
  await expect(beside.getByText('Finished by')).toBeVisible();
  for (const left of [2, 1, 0]) {
    await beside.getByRole('button', { name: 'Close' }).first().click();
    await expect(office.locator('zux-ion-modal')).toHaveCount(left);
  }

  await office.getByRole('tab', { name: 'Inbox' }).click();
  await expect(office.getByRole('button', { name: /^\d+ Rejected/ })).toBeVisible();
  const counts = await office.locator('app-campaign-inbox zux-widget-tab .plain').allInnerTexts();
  const [toJudge, validated, rejected] = counts.slice(2).map(Number) as [number, number, number];
  const mission = office.locator('zux-ag-grid .ag-row', { hasText: 'To be validated' });
  await mission.first().click();
  await office.getByRole('button', { name: 'Validate', exact: true }).click();
  await office.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(office.getByRole('button', { name: `${validated + 1} Validated` })).toBeVisible();
  // The page has gone on to the next mission by itself.
  await office.getByRole('button', { name: 'Reject', exact: true }).click();
  await office.getByRole('combobox', { name: 'Reason' }).click();
  await office.getByText('The photos are blurred').click();
  await office.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(office.getByRole('button', { name: `${rejected + 1} Rejected` })).toBeVisible();
  await expect(office.getByRole('button', { name: `${toJudge - 2} To be validated` })).toBeVisible();
  await office.locator('mission-results-page zux-header').getByRole('button', { name: 'More' }).first().click();
  const printed = office.waitForEvent('download');
  await office.getByText('Print (PDF)').click();
  expect((await printed).suggestedFilename()).toMatch(/^Store audit.*\.pdf$/);
});

journey(
  'Head office takes the answers to a campaign away as a sheet, corrects one, and takes them in again',
  async ({ openClient }) => {
    const office = await openClient({ device: 'web', user: 'office@marigold.example' });
    await openCampaigns(office);
    await campaignRow(office, 'Winter window display').click();
    await office.getByRole('tab', { name: 'History' }).click();
    await office.getByRole('button', { name: 'Export' }).click();
    const exported = office.waitForEvent('download');
    await office.getByText('CSV', { exact: true }).click();
    await agree(office);
    const sheet = readFileSync(await (await exported).path(), 'utf8');
    expect(sheet).toContain('Visitors counted in the first hour');
    const corrected = sheet.replace(/Done before opening\./, 'Corrected by head office.');
    expect(corrected).not.toBe(sheet);

    await office.locator('campaign-page zux-navbar').getByRole('button', { name: 'More' }).click();
    await office.getByText('Take in corrected answers').click();
    const chooser = office.waitForEvent('filechooser');
    await office
      .locator('zux-ion-modal')
      .last()
      .getByRole('button', { name: /file|document/i })
      .first()
      .click();
    await (await chooser).setFiles({ name: 'answers.csv', mimeType: 'text/csv', buffer: Buffer.from(corrected) });
    await office.getByRole('button', { name: 'Import', exact: true }).click();
    // The columns of the questions reach beyond the screen, so scroll sideways.
    await expect(async () => {
      await office.locator('campaign-page .ag-row').first().hover();
      await office.mouse.wheel(300, 0);
      await expect(office.getByText('Corrected by head office.').first()).toBeInViewport({ timeout: 2000 });
    }).toPass();
  },
);

journey('Head office plans a campaign for every second week, and each place names the same next day', async ({ openClient }) => {
  const campaign = 'Winter window display';
  const office = await openClient({ device: 'web', user: 'office@marigold.example' });
  await openCampaigns(office);
  await chooseFor(office, campaign, 'When, and how often?');
  const dialog = office.locator('zux-ion-modal').last();
  await dialog.getByRole('combobox', { name: /How often/ }).click();
  await office.getByRole('option', { name: 'At regular intervals' }).click();
  const schedule = dialog.locator('zux-form-recurrence');
  await schedule.getByRole('combobox', { name: 'Repeat every' }).click();
  await office.getByRole('option', { name: 'Week' }).click();
  await schedule.locator('zux-form-date-time').first().click();
  // Choose a day on which the schedule may have begun already: the repetitions are counted from there.
  await office.locator('zux-calendar').last().getByText('15', { exact: true }).click();
  await office.getByRole('button', { name: 'Done' }).click();
  const save = dialog.getByRole('button', { name: 'Save', exact: true });
  await writeIn(schedule.getByRole('spinbutton').first(), '-1');
  await expect(save).toBeDisabled();
  await writeIn(schedule.getByRole('spinbutton').first(), '2');
  await expect(save).toBeEnabled();
  await dialog.getByRole('button', { name: 'Preview' }).click();
  const preview = office.locator('zux-form-recurrence-preview');
  const [next] = /[\d/]{10}/.exec(await preview.locator('td').first().innerText())!;
  await preview.getByRole('button', { name: 'Save' }).click();
  await expect(preview).toBeHidden();
  await save.click();
  await campaignRow(office, campaign).click();
  await office.locator('campaign-page zux-navbar').getByRole('button', { name: 'More' }).click();
  await office.getByText('Edit', { exact: true }).click();
  await expect(office.getByText('not running yet')).toBeVisible();
  await office.getByRole('button', { name: 'Activate' }).click();
  await expect(office.locator('zux-toast').getByText(next)).toBeVisible();
  await expect(office.getByText(`Next on ${next}`)).toBeVisible();
});

journey('Each person in a store gets a mission of their own, and is told of that one', async ({ openClient }) => {
  const office = await openClient({ device: 'web', user: 'office@marigold.example' });
  await openCampaigns(office);
  await chooseFor(office, 'The closing round', 'Copy');
  await agree(office);
  const copy = 'Copy: The closing round';
  await chooseFor(office, copy, 'Which stores get it?');
  const dialog = office.locator('zux-ion-modal').last();
  await dialog.getByRole('button', { name: 'Next' }).click();
  await dialog.getByText('A mission for each person').click();
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(dialog).toBeHidden();
  await chooseFor(office, copy, 'When, and how often?');
  await dialog.getByText('Tell the stores').click();
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(dialog).toBeHidden();
  await chooseFor(office, copy, 'Publish');
  await agree(office);
  // Sixty stores, each with four or five people who get a mission.
  await expect(office.getByText(/2\d\d missions published/).first()).toBeVisible();
  for (const user of ['seller', 'store']) {
    const phone = await openClient({ device: 'phone', user: `${user}@marigold.example` });
    await phone.getByText('Missions', { exact: true }).first().click();
    await expect(phone.locator('zux-ion-modal').last().getByText(copy)).toHaveCount(1);
    const told = await openClient({ device: 'phone', user: `${user}@marigold.example`, path: 'menu/activity' });
    await told.getByText(copy).click();
    await expect(told.locator('mission-detail-page').getByRole('button', { name: 'Start' })).toBeVisible();
  }
});

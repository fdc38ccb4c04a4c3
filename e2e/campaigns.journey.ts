/** Head office sends work out, and judges what comes back. */
import type { Page } from 'playwright';
import { campaignRow, chooseFor, openCampaigns } from './campaigns';
import { expect, journey } from './journey';

const agree = (page: Page) => page.getByRole('button', { name: 'Yes' }).click();

journey.use({ data: 'campaigns' });

journey('Head office copies a campaign and publishes it, a seller finds it, it is paused and goes on', async ({ openClient }) => {
  const office = await openClient({ device: 'web', user: 'office@marigold.example' });
  await openCampaigns(office);
  await chooseFor(office, 'New collection briefing', 'Copy');
  await agree(office);
  const copy = 'Copy: New collection briefing';
  await chooseFor(office, copy, 'Publish');
  await agree(office);
  await expect(office.getByText('60 missions published').first()).toBeVisible();

  const seller = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await seller.getByText('Missions', { exact: true }).first().click();
  await expect(seller.locator('zux-ion-modal').last().getByText(copy).first()).toBeVisible();
  await chooseFor(office, copy, 'Reminder');
  const reminder = office.getByRole('dialog').last();
  await reminder.getByRole('textbox').last().fill('Please finish today.');
  await reminder.getByRole('button', { name: 'Send' }).click();
  await expect(office.getByText(/people were reminded/)).toBeVisible();
  // The toast about the missions may still be there, with an "OK" of its own.
  await office.locator('zux-alert').getByRole('button', { name: 'OK', exact: true }).click();
  await chooseFor(office, copy, 'Pause');
  await agree(office);
  await expect(office.getByText('Pausing…')).toHaveCount(0);
  const row = campaignRow(office, copy);
  await expect(row).toContainText('Paused');
  await chooseFor(office, copy, 'Resume');
  await agree(office);
  await expect(row).toContainText('Published');
});

journey('Head office judges what came back, reads it in the numbers, and prints it', async ({ openClient }) => {
  const office = await openClient({ device: 'web', user: 'office@marigold.example' });
  await openCampaigns(office);
  await office.getByText('Store audit', { exact: true }).first().click();
  const tiles = office.locator('.tiles button');
  await expect(tiles).toHaveCount(5);
  const [, , toJudge, validated, rejected] = (await tiles.locator('b').allTextContents()).map(Number) as [
    0,
    0,
    number,
    number,
    number,
  ];
  await office.getByRole('button', { name: 'To be validated' }).click();
  const mission = office.locator('zux-grid').getByText('Store audit');
  await mission.first().click();
  await office.getByRole('button', { name: 'Validate', exact: true }).click();
  await office.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(office.getByRole('button', { name: `${validated + 1} Validated` })).toBeVisible();
  await mission.first().click();
  await office.getByRole('button', { name: 'Reject', exact: true }).click();
  await office.getByRole('combobox', { name: 'Reason' }).click();
  await office.getByText('The photos are blurred').click();
  await office.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(office.getByRole('button', { name: `${rejected + 1} Rejected` })).toBeVisible();
  await expect(office.getByRole('button', { name: `${toJudge - 2} To be validated` })).toBeVisible();
  await mission.first().click();
  await office.locator('zux-ion-modal').last().getByRole('button', { name: 'More' }).first().click();
  const printed = office.waitForEvent('download');
  await office.getByText('Print (PDF)').click();
  expect((await printed).suggestedFilename()).toMatch(/^Store audit.*\.pdf$/);
});

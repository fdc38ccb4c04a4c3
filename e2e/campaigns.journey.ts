/** Head office sends work out, and judges what comes back. */
import type { Page } from 'playwright';
import { expect, journey } from './journey';

const choose = async (page: Page, campaign: string, action: string): Promise<void> => {
  await page.getByText(campaign, { exact: true }).first().hover();
  await page.getByRole('button', { name: 'More' }).last().click();
  await page.getByText(action, { exact: true }).last().click();
};
const agree = (page: Page) => page.getByRole('button', { name: 'Yes' }).click();

journey('Head office copies a campaign and publishes it, a seller finds it, and it is paused', async ({ openClient }) => {
  const office = await openClient({ device: 'web', user: 'office@marigold.example' });
  await office.waitForURL(/menu/);
  await office.goto(`${office.url().split('#')[0]}#/menu/campaigns`);
  await choose(office, 'New collection briefing', 'Copy');
  await agree(office);
  const copy = 'Copy: New collection briefing';
  await choose(office, copy, 'Publish');
  await agree(office);
  await expect(office.getByText('60 missions published').first()).toBeVisible();

  const seller = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await seller.getByText('Missions', { exact: true }).first().click();
  await expect(seller.getByText(copy).first()).toBeVisible();
  await choose(office, copy, 'Pause');
  await agree(office);
  await expect(office.getByText('Pausing…')).toHaveCount(0);
  await expect(office.getByText('Paused', { exact: true }).first()).toBeVisible();
});

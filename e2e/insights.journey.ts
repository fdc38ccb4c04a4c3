import { expect, journey } from './journey';

journey('A manager finds the weakest stores, and who was there last', async ({ openClient }) => {
  const phone = await openClient({ user: 'region@marigold.example', device: 'phone', path: 'menu/managerinsights' });
  await phone.getByRole('button', { name: 'Show all' }).nth(1).tap();
  const list = phone.locator('zux-ion-modal').last();
  await expect(list.getByText('0202 LBC').first()).toBeVisible();
  await list.getByRole('button', { name: 'Close' }).first().tap();
  await phone.getByRole('tab', { name: 'Visits' }).tap();
  // Wait until the former tab has gone, as it names the store, too.
  await expect(phone.getByText('0231 GRE')).toHaveCount(1);
  await phone.getByText('0231 GRE').tap();
  await expect(phone.getByRole('heading', { name: /Visits/ })).toBeVisible();
});

journey('A link in an outside view opens the store in the client', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example', path: 'menu/dashboards' });
  await page.getByText('Ready-made').click();
  await page.getByRole('button', { name: 'Campaigns' }).click();
  const view = page.frameLocator('zux-kpi-external iframe').frameLocator('iframe');
  const busiest = view.getByRole('link').first();
  const name = await busiest.innerText();
  await busiest.click();
  await expect(page.locator('zux-ion-modal').getByRole('heading', { name }).first()).toBeVisible();
});

import { expect, journey } from './journey';

journey('Somebody plans an event, and a guest says that he comes', async ({ openClient }) => {
  const host = await openClient({ user: 'region@marigold.example' });
  await host.waitForURL(/menu/);
  await host.goto(`${host.url().split('#')[0]}#/menu/calendar`);
  const today = await host.locator('calendar-page h2[aria-live]').textContent();
  // However quickly the days go by, the last one stays.
  for (let day = 0; day < 10; day++) await host.getByRole('button', { name: 'Next day' }).click();
  for (let day = 0; day < 10; day++) await host.getByRole('button', { name: 'Previous day' }).click();
  await expect(host.locator('calendar-page h2[aria-live]')).toHaveText(today!);
  await host.locator('calendar-page').getByRole('button', { name: 'New' }).click();
  await host.getByText('Event', { exact: true }).last().click();
  await host.getByRole('textbox', { name: 'Title' }).fill('Refit talk');
  await host.getByText('Private', { exact: true }).click();
  await host.getByText('Public', { exact: true }).last().click();
  await host.getByRole('button', { name: 'Create' }).last().click();
  await expect(host.locator('app-live-list').getByText('Refit talk')).toBeVisible();

  const guest = await openClient({ user: 'store@marigold.example' });
  await guest.waitForURL(/menu/);
  await guest.goto(`${guest.url().split('#')[0]}#/menu/calendar`);
  await guest.locator('app-live-list').getByText('Refit talk').hover();
  await guest.getByRole('button', { name: 'Participate' }).locator('visible=true').click();
  await expect(guest.getByText('Taking part').first()).toBeVisible();
  await guest.reload();
  await expect(guest.getByText('Taking part').first()).toBeVisible();
});

import type { Page } from 'playwright/test';
import { expect, journey, writeIn } from './journey';

/** The first list on the page that has this heading. */
const listOf = (page: Page, heading: string) => page.locator('location-detail-page app-live-list', { hasText: heading }).first();

journey('A regional manager finds the nearest store, and adds a contact and a note', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'region@marigold.example' });
  await page.context().grantPermissions(['geolocation']);
  await page.context().setGeolocation({ latitude: 45.76, longitude: 4.85 });
  await page.waitForURL(/menu/);
  await page.reload();
  const stores = page.locator('app-locations-grid');
  await expect(stores.getByText('0.6 km')).toBeVisible();
  await stores.getByText('0201 LPD').click();
  const store = page.locator('location-detail-page');
  await expect(store.getByText('Store profile')).toBeVisible();
  await expect(listOf(page, 'My missions').getByText('Store audit')).toBeVisible();
  await store.getByText('Overview', { exact: true }).click();

  await listOf(page, 'Contacts').getByRole('button', { name: 'New contact' }).click();
  const form = page.locator('zux-ion-modal').last();
  await writeIn(form.getByRole('textbox', { name: 'First name' }), 'Odile');
  await writeIn(form.getByRole('textbox', { name: 'Last name' }), 'Abadie');
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(listOf(page, 'Contacts').getByText('Odile Abadie')).toBeVisible();

  const hostile = '<img src=x onerror="window.hacked=1"> the shutter jams';
  await listOf(page, 'Notes').getByRole('button', { name: 'New note' }).click();
  await writeIn(page.locator('zux-ion-modal').last().getByRole('textbox', { name: 'Note' }), hostile);
  await page.locator('zux-ion-modal').last().getByRole('button', { name: 'Save' }).click();
  await expect(listOf(page, 'Notes').getByText('the shutter jams')).toContainText('<img');
  expect(await page.evaluate(() => 'hacked' in window)).toBe(false);

  await store.getByText('Lease', { exact: true }).click();
  await expect(store.getByText('Landlord')).toBeVisible();
});

journey('An administrator brings an older version of a store back', async ({ openClient }) => {
  const page = await openClient({ user: 'admin@marigold.example' });
  await page.waitForURL(/menu/);
  await page.goto(`${page.url().split('#')[0]}#/menu/locations`);
  const rename = (title: string) =>
    page.evaluate(async (name) => {
      const headers = {
        'Content-Type': 'application/json',
        Authorization: `Bearer ${JSON.parse(localStorage['session.token'] as string)}`,
      };
      const where = { title: { like: '0201 LP' } };
      const found = await fetch('/api/locations/query', { method: 'POST', headers, body: JSON.stringify({ where }) });
      const [{ _id }] = (await found.json()) as { _id: string }[];
      await fetch(`/api/locations/${_id}`, { method: 'PATCH', headers, body: JSON.stringify({ title: name }) });
    }, title);
  await rename('0201 LPD I');
  await rename('0201 LPD II');
  await writeIn(page.locator('locations-page').getByRole('textbox', { name: 'Search' }), '0201 LP');
  await page.locator('locations-page').getByText('0201 LPD II').click();
  await page.getByRole('button', { name: 'History of changes' }).click();
  const history = page.getByRole('dialog', { name: 'History of changes' });
  const versions = history.locator('zux-entity');
  // Two changes, and below them the original name.
  await expect(versions).toHaveCount(3);
  await versions.nth(1).hover();
  await history.getByRole('button', { name: 'More' }).last().click();
  await page.getByText('Restore', { exact: true }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  await history.getByRole('button', { name: 'Close' }).click();
  await expect(page.locator('location-detail-page h2', { hasText: /^0201 LPD I$/ })).toBeVisible();
});

journey('Beside the list one store follows the other, and the menu leads on', async ({ openClient }) => {
  const page = await openClient({ user: 'region@marigold.example', path: 'menu/locations' });
  const list = page.locator('locations-page');
  const panel = page.locator('location-detail-page');
  for (const name of ['0240 ANN', '0231 GRE']) {
    await list.getByText(name).click();
    await expect(panel.getByRole('heading', { name, level: 1 })).toBeVisible();
    await expect(panel).toHaveCount(1);
  }
  await page
    .getByRole('button', { name: 'Users' })
    .or(page.getByRole('link', { name: 'Users' }))
    .click();
  await expect(page.getByRole('heading', { name: 'Users', level: 1 })).toBeVisible();
  await expect(panel).toHaveCount(0);

  // Opening another address also closes the dialogs of the page.
  await page.getByRole('button', { name: 'Invite somebody' }).click();
  await expect(page.getByRole('dialog')).toHaveCount(1);
  await page.evaluate(() => (location.hash = '#/menu/kanban'));
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

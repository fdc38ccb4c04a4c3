/** Apps that a company has built for its staff. */
import type { Locator, Page } from 'playwright/test';
import type { RunningBackend } from './backend';
import { barcodePicture, connectCamera } from './camera';
import { cutNetwork, expect, journey, logOutElsewhere, restoreNetwork, untilQuiet, writeIn } from './journey';
import { onThisMachine } from './offline';

// The chart of deliveries has a bar for each day of the company, which is in France.
journey.use({ timezoneId: 'Europe/Paris' });

const PRODUCT = 'Decaf mountain water 250 g';
const CODE = '3760123000024';

async function rowsOf(backend: RunningBackend, where: object): Promise<{ _id: string; pieces?: number; _acl: object }[]> {
  const Authorization = `Bearer ${await backend.signIn('seller@marigold.example')}`;
  const filter = encodeURIComponent(JSON.stringify({ where, limit: 500 }));
  const address = `${onThisMachine(backend.addressOf('tolvarin'))}/api/custommodelinstances?filter=${filter}`;
  return (await (await fetch(address, { headers: { Authorization } })).json()) as { _id: string; _acl: object }[];
}

const delivered = (backend: RunningBackend, pieces: number) => rowsOf(backend, { product: PRODUCT, pieces });

/** Records a delivery. The double click is that of somebody who is not sure to have hit the tile. */
async function receive(page: Page, pieces: number): Promise<void> {
  await page.locator('zux-tile', { hasText: 'Delivery' }).dblclick();
  await expect(page.getByText('Is it complete?')).toBeVisible();
  await expect(page.getByText(PRODUCT)).toBeVisible();
  await page.getByRole('button', { name: 'Yes' }).click();
  await writeIn(
    page.getByRole('textbox', { name: 'Pieces' }).or(page.getByRole('spinbutton', { name: 'Pieces' })),
    String(pieces),
  );
  await page.getByRole('button', { name: 'Save the delivery' }).dblclick();
}

journey(
  'A store receives goods in its own app, also when saving fails and without a network',
  async ({ openClient, backend }) => {
    const page = await openClient({ device: 'phone', user: 'store@marigold.example' });
    await connectCamera(page, barcodePicture(CODE));
    await expect(page.locator('zux-mobile-tabbar button').first()).toHaveText('My store');
    await page.getByRole('button', { name: 'My store' }).click();
    const list = page.locator('app-grid', { hasText: 'Deliveries' });
    await expect(list.getByText('150')).toBeVisible();
    const today = page.locator('app-kpi', { hasText: 'Pieces received' }).locator('svg text').last();
    const before = Number(await today.textContent());

    // Count the requests: each step that reads or saves should send one.
    await untilQuiet(page);
    const calls: string[] = [];
    page.on('request', (request) => {
      const [, collection] = /api\/(custommodelinstances|missiondescriptions)\b/.exec(request.url()) ?? [];
      if (collection) calls.push(`${request.method()} ${collection}`);
    });

    // When the backend refuses the record, the form must keep what was entered.
    await page.route('**/custommodelinstances/replaceOrCreate', (route) => route.fulfill({ status: 500 }), { times: 1 });
    await receive(page, 21);
    await page.getByRole('button', { name: 'OK', exact: true }).click();
    const form = page.locator('zux-form-dynamic');
    await expect(form.getByText(PRODUCT)).toBeVisible();
    await page.getByRole('button', { name: 'Save the delivery' }).click();
    await expect(list.getByText('151')).toBeVisible();
    // Soon after midnight, it is the first of its day.
    await expect(today).toHaveText(new RegExp(`^(${before + 21}|21)$`));
    await expect(list.locator('.entry').first()).toContainText(PRODUCT);
    expect(await delivered(backend, 21)).toHaveLength(1);
    const [readForm, save] = ['GET missiondescriptions', 'POST custommodelinstances'];
    // After that, the list reads itself anew.
    expect(calls.slice(0, 5)).toEqual(['GET custommodelinstances', readForm, save, readForm, save]);

    await untilQuiet(page);
    await cutNetwork(page);
    await list.locator('.entry').first().click();
    await page.getByRole('button', { name: 'Yes' }).click();
    await writeIn(page.getByRole('textbox', { name: 'Pieces' }).or(page.getByRole('spinbutton', { name: 'Pieces' })), '33');
    await page.getByRole('button', { name: 'Save the delivery' }).click();
    await expect(form).toBeHidden();
    await restoreNetwork(page);
    await expect.poll(async () => (await delivered(backend, 33)).length).toBe(1);
    expect(await delivered(backend, 21)).toHaveLength(0);
  },
);

journey('A page of the app is there for its roles, on the desktop below one entry', async ({ openClient }) => {
  const region = await openClient({ user: 'region@marigold.example' });
  const menu = region.locator('zux-side-menu');
  await menu.getByRole('button', { name: 'My store' }).first().click();
  await menu.getByRole('button', { name: 'My region' }).click();
  await expect(region.locator('app-kpi')).toContainText('Missions finished');
  const path = new URL(region.url()).hash.slice(2);
  await region.getByRole('button', { name: 'Who helps?' }).click();
  await region.locator('zux-ion-modal').getByText('Help desk').click();

  const seller = await openClient({ device: 'phone', user: 'seller@marigold.example', path });
  await expect(seller.getByText('This page is not in your menu.')).toBeVisible();
  await seller.getByRole('button', { name: 'My store' }).click();
  await expect(seller.locator('zux-tile')).toHaveCount(3);
  // After a reload the page is there before the datasets: the list must still get its rows.
  await seller.reload();
  await expect(seller.locator('app-grid', { hasText: 'Deliveries' }).locator('.entry')).toHaveCount(3);
  // After another reload the session comes late: the tiles must be there all the same.
  await seller.route('**/auth/session', (route) =>
    new Promise((resolve) => setTimeout(resolve, 5000)).then(() => route.fallback()),
  );
  await seller.reload();
  await expect(seller.locator('zux-tile')).toHaveCount(3);
});

async function openApps(page: Page): Promise<Locator> {
  await page.waitForURL(/menu/);
  await page.locator('zux-side-menu').locator('button.account').first().click();
  await page.getByText('Configuration', { exact: true }).click();
  await page.locator('app-configuration-page zux-side-menu').getByText('App creator', { exact: true }).click();
  return page.locator('app-customapps-page');
}

journey('Head office builds an app from a template, a phone follows, and the store gets it', async ({ openClient }) => {
  const page = await openClient({ user: 'admin@marigold.example' });
  const list = await openApps(page);
  await list.getByText('Templates', { exact: true }).click();
  await list.locator('app-grid').getByText('A fair').click();

  const creator = page.locator('app-creator-page');
  const dialog = page.getByRole('dialog').last();
  const add = async (where: Locator, block: string): Promise<void> => {
    await where.getByRole('button', { name: `Add: ${block}`, exact: true }).focus();
    await page.keyboard.press('Enter');
  };
  const fill = async (title: string): Promise<void> => {
    await writeIn(dialog.getByRole('textbox', { name: 'Title' }), title);
    await dialog.getByRole('button', { name: 'Save', exact: true }).click();
    await expect(page.locator('app-form-dynamic-dialog-page')).toHaveCount(0);
  };
  await creator.locator('app-entry-list').getByText('A fair').click();
  await add(creator, 'Button');
  await fill('Is all well?');

  // Define what follows each answer of the question.
  await creator.getByRole('button', { name: 'More: Is all well?' }).click();
  await page.getByText('Actions', { exact: true }).last().click();
  const steps = page.locator('app-creator-drawflow');
  await add(steps, 'Question');
  await fill('Sure?');
  await add(steps, 'Message');
  await fill('Good');
  await steps.getByRole('button', { name: 'Sure?' }).first().focus();
  await add(steps, 'Message');
  await fill('We are coming');
  await page.keyboard.press('Escape');
  await expect(page.getByRole('button', { name: 'Yes', exact: true })).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(steps).toHaveCount(0);
  await creator.getByRole('button', { name: 'Try', exact: true }).click();
  const device = creator.locator('zux-device');
  await device.getByRole('button', { name: 'Is all well?' }).click();
  await device.getByRole('button', { name: 'No', exact: true }).click();
  await expect(device.getByText('We are coming')).toBeVisible();
  await device.getByRole('button', { name: 'OK', exact: true }).click();

  await creator.getByRole('button', { name: 'Try on your phone' }).click();
  const code = await page.locator('zux-alert img').getAttribute('src');
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  const phone = await openClient({ user: 'store@marigold.example', device: 'phone' });
  await phone.waitForURL(/menu/);
  await connectCamera(phone, code!);
  await phone.getByRole('button', { name: /scan/i }).first().tap();
  await expect(phone.getByRole('button', { name: 'Is all well?' })).toBeVisible();
  await add(creator, 'Chat');
  await expect(phone.locator('app-tiles-preview').getByText('Chats')).toBeVisible();

  await creator.getByRole('button', { name: 'Settings' }).click();
  await creator.getByText('Active', { exact: true }).click();
  await creator.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByText('People see one app, and now it is “My store”.')).toBeVisible();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(page.locator('zux-toast').getByText('App saved')).toBeVisible();
  await creator.getByRole('button', { name: 'Close' }).click();
  await expect(creator).toHaveCount(0);
  const store = await openClient({ user: 'store@marigold.example', device: 'phone' });
  await expect(store.locator('zux-mobile-tabbar button').first()).toHaveText('A fair');
});

journey('An app that was not saved when the session ended waits for its author', async ({ openClient, backend }) => {
  const page = await openClient({ user: 'admin@marigold.example' });
  await (await openApps(page)).locator('app-grid').getByText('My store').click();
  const creator = page.locator('app-creator-page');
  const steps = page.locator('app-creator-drawflow');
  await creator.locator('app-entry-list button.open').first().click();
  await creator.getByRole('button', { name: 'Add: Button', exact: true }).focus();
  await page.keyboard.press('Enter');
  const dialog = page.getByRole('dialog').last();
  await writeIn(dialog.getByRole('textbox', { name: 'Title' }), 'Find');
  await dialog.getByRole('button', { name: 'Save', exact: true }).click();
  await creator.getByRole('button', { name: 'More: Find' }).click();
  await page.getByText('Actions', { exact: true }).last().click();
  await steps.getByRole('button', { name: 'Add: Scan', exact: true }).focus();
  await page.keyboard.press('Enter');
  await expect(steps.locator('zux-draw-flow').getByText('Scan')).toBeVisible();

  await logOutElsewhere(page);

  await page.goto(`/#/login/${await backend.signIn('admin@marigold.example')}`);
  await openApps(page);
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await creator.locator('app-entry-list button.open').first().click();
  await expect(creator.getByRole('button', { name: 'Actions: Find' })).toBeVisible();
});

/** What is around every page after the login: menus, start and end of a session, work without a network, notifications. */
import type { Page, Route } from 'playwright/test';
import type { RunningBackend } from './backend';
import { type ClientOptions, cutNetwork, expect, journey, keptOnDevice, restoreNetwork, untilQuiet, writeIn } from './journey';
import { Phone } from './offline';

/** For some users: menu entries that they see, one that they must not see, and a sub-menu. `menus.spec.ts` checks the whole menus. */
const MENUS: [ClientOptions & { user: string }, shown: string[], hidden: string, subMenu?: [name: string, entry: string]][] = [
  [{ user: 'admin@marigold.example' }, ['Home', 'Customer queue', 'Start a meeting'], 'Learn', ['Store work', 'Campaigns']],
  [{ user: 'office@marigold.example' }, ['Home', 'Insights', 'Users'], 'Customer queue', ['Communication', 'Documents']],
  [{ user: 'seller@marigold.example' }, ['Home', 'Boards', 'Chats'], 'Users', ['Store work', 'Missions']],
  [{ user: 'region@quill.example', edition: 'quelm' }, ['Home', 'Processes'], 'Store work', ['Learn', 'Courses']],
  [{ user: 'store@marigold.example', device: 'phone' }, ['Home', 'News', 'More'], 'Courses'],
  [{ user: 'seller@quill.example', edition: 'quelm', device: 'phone' }, ['News', 'Courses', 'More'], 'Home'],
];

const namesOf = async (page: Page, selector: string): Promise<string[]> =>
  (await page.locator(selector).allInnerTexts()).map((text) => text.split('\n')[0]!.trim());

for (const [options, shown, hidden, subMenu] of MENUS) {
  journey(
    `${options.user} has the menu of ${options.edition ?? 'tolvarin'} on the ${options.device ?? 'web'}`,
    async ({ openClient }) => {
      const page = await openClient(options);
      const entries = options.device ? 'zux-mobile-tabbar button' : 'zux-side-menu .title-container:visible';
      await expect.poll(() => namesOf(page, entries)).toEqual(expect.arrayContaining(shown));
      expect(await namesOf(page, entries)).not.toContain(hidden);
      if (!subMenu) return;
      await page.getByRole('button', { name: subMenu[0] }).click();
      await expect.poll(() => namesOf(page, `zux-side-menu [slot="${subMenu[0]}"] .title-container`)).toContain(subMenu[1]);
    },
  );
}

journey('Addresses that lack the frame lead into it, also after a reload', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example' });
  await expect(page).toHaveURL(/#\/menu\/webhome$/);
  await page.evaluate(() => (location.hash = '#/activity?activeTab=notification'));
  await expect(page).toHaveURL(/#\/menu\/activity\?activeTab=notification$/);
  await page.reload();
  await expect(page.getByText('News from head office')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Notifications' })).toHaveAttribute('aria-current', 'page');
});

const network = (page: Page, type: 'none' | 'wifi') => page.evaluate((name) => window.playedPhone.set({ network: name }), type);

journey('A push from the outbox reaches open clients and raises their badges', async ({ openClient, backend }) => {
  const user = 'office@marigold.example';
  const page = await openClient({ user });
  const phone = await openClient({ user, device: 'phone' });
  const news = page.getByRole('button', { name: 'Notifications' }).locator('..').locator('zux-badge');
  await expect(page.getByRole('button', { name: 'Notifications' })).toBeVisible();
  await expect(news).toBeHidden();
  await expect(phone.getByRole('button', { name: 'Activity' })).toBeVisible();
  await network(phone, 'none');

  const outbox = await page.context().newPage();
  await outbox.goto(`${backend.addressOf('tolvarin')}/outbox`);
  await writeIn(outbox.getByLabel('To'), user);
  await outbox.getByRole('button', { name: 'Send' }).click();
  await expect(news).toHaveText('1');
  // A client that had no network learns of the notification when it is back.
  await network(phone, 'wifi');
  await expect(phone.getByRole('button', { name: 'Activity' }).locator('zux-badge')).toBeVisible();

  await page.getByRole('button', { name: 'Notifications' }).click();
  await expect(news).toBeHidden();
  await page.reload();
  await expect(page.getByRole('button', { name: 'Notifications' })).toBeVisible();
  await expect(news).toBeHidden();
});

journey('A new user gets the walkthrough once', async ({ openClient }) => {
  const page = await openClient({ user: 'seller@quill.example', edition: 'quelm', isNew: true });
  await expect(page.getByText('Learn a little every day')).toBeVisible();
  await page.getByRole('button', { name: 'Skip' }).click();
  await expect(page.getByText('Learn a little every day')).toBeHidden();
  await page.reload();
  await expect(page.getByRole('button', { name: 'Learn', exact: true })).toBeVisible();
  await page.waitForTimeout(1000);
  await expect(page.getByText('Learn a little every day')).toBeHidden();
});

journey('The question whether to work without a network waits beside the page, not over it', async ({ openClient }) => {
  const page = await openClient({ user: 'seller@marigold.example', device: 'phone', isNew: true });
  await page.getByRole('button', { name: 'Skip' }).click();
  const later = page.getByRole('button', { name: 'Not now' });
  await expect(later).toBeVisible();
  const greeting = page.getByRole('heading', { level: 1 });
  await expect.poll(async () => (await greeting.boundingBox())!.y > (await later.boundingBox())!.y).toBe(true);
  const parts = page.locator('zux-app > *');
  const partsBefore = await parts.count();
  await page.getByText('Missions', { exact: true }).click();
  await expect(page.getByRole('textbox', { name: 'Search' })).toBeVisible();
  await expect(later).toBeHidden();
  // Safari would build the page anew for another one, and forget how far it was scrolled.
  await expect(parts).toHaveCount(partsBefore);
  await page.locator('zux-ion-modal').getByRole('button', { name: 'Close' }).click();
  await later.click();
  await expect(later).toBeHidden();
});

journey('A phone works without a network, and sends the work when it returns', async ({ openClient, backend }) => {
  const page = await openClient({ user: 'store@marigold.example', device: 'phone', isNew: true, hasWorker: true });
  await page.getByRole('button', { name: 'Skip' }).click();
  await page.getByRole('button', { name: 'Download now' }).click();
  await keptOnDevice(page);
  await expect(page.locator('zux-walkthrough')).toBeHidden();
  await network(page, 'none');
  await page.reload();
  await expect(page.getByText('You are offline')).toBeVisible();

  const work = await writeOffline(page, backend, 'Frame', 'Door');
  await page.getByRole('button', { name: 'News' }).click();
  await expect(page.getByText('2 entries will be sent as soon as you are connected.')).toBeVisible();
  const refuse = (route: Route) => route.fulfill({ status: 422, json: { error: { name: 'Refused' } } });
  await page.route('**/contacts/replaceOrCreate', refuse, { times: 1 });
  await network(page, 'wifi');
  await expect(page.getByText('You are offline')).toBeHidden();
  await expect(page.getByText('1 entry is not sent yet.')).toBeVisible();
  await page.getByRole('button', { name: 'Send now' }).click();
  await expect(page.getByText('not sent yet')).toBeHidden();
  expect(await work.onBackend('contacts', { lastName: { inq: ['Frame', 'Door'] } })).toHaveLength(2);
});

journey('A logout without a network leaves nobody signed in', async ({ openClient }) => {
  const page = await openClient({ user: 'seller@marigold.example', isNew: true, hasWorker: true });
  await page.getByRole('button', { name: 'Skip' }).click();
  await untilQuiet(page);
  await cutNetwork(page);
  await page.getByRole('button', { name: 'Seller' }).click();
  await page.getByText('Log out').click();
  const asked = page.locator('zux-alert', { hasText: 'Until it is back, nobody can log in on this device' });
  await asked.getByRole('button', { name: 'Log out' }).click();
  // The page reloads from the device's copy, including its texts.
  await expect(page.getByLabel('User name')).toBeVisible();
  await restoreNetwork(page);
  await page.goto('/');
  await expect(page.getByLabel('User name')).toBeVisible();
});

journey('Work that was not sent comes back with its user, and nobody else sees it', async ({ openClient, backend }) => {
  const page = await openClient({ user: 'store@marigold.example', device: 'phone' });
  await expect(page.getByRole('button', { name: 'More' })).toBeVisible();
  await network(page, 'none');
  const work = await writeOffline(page, backend, 'Later');

  await logOut(page, '1 entry is not sent yet. It stays on this device');
  await network(page, 'wifi');

  const logIn = async (user: string) => {
    await page.goto(`/?device=phone#/login/${await backend.signIn(user)}`);
    await expect(page.getByRole('button', { name: 'More' })).toBeVisible();
  };
  await logIn('seller@marigold.example');
  await page.getByRole('button', { name: 'Skip' }).click();
  await page.getByRole('button', { name: 'Not now' }).click();
  await expect(page.getByText('not sent yet')).toBeHidden();
  expect(await work.onBackend('contacts', { lastName: 'Later' })).toHaveLength(0);
  await logOut(page);
  await logIn('store@marigold.example');
  await expect.poll(() => work.onBackend('contacts', { lastName: 'Later' })).toHaveLength(1);
});

async function logOut(page: Page, question?: string): Promise<void> {
  await page.getByRole('button', { name: 'Account' }).click();
  await page.getByRole('button', { name: 'Log out' }).click();
  if (question) {
    const asked = page.locator('zux-alert', { hasText: question });
    await asked.getByRole('button', { name: 'Log out' }).click();
  }
  await expect(page.getByLabel('User name')).toBeVisible();
}

/** Creates contacts without a network, as a form of the client would. */
async function writeOffline(page: Page, backend: RunningBackend, ...names: string[]): Promise<Phone> {
  const phone = new Phone(page.context(), backend);
  await phone.start();
  await phone.cut();
  for (const name of names)
    await phone.run(({ broker, firstValueFrom }, lastName) => firstValueFrom(broker.upsert('contacts', { lastName })), name);
  return phone;
}

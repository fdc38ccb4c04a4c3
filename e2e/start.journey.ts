/** How the client starts, also when some of its files are missing. */
import type { Page, Route } from 'playwright/test';
import { badNetwork } from './bad-network';
import { type ClientOptions, cutNetwork, expect, journey, untilQuiet, writeIn } from './journey';
import { onThisMachine } from './offline';

const appColor = (page: Page) =>
  page.evaluate(() => getComputedStyle(document.documentElement).getPropertyValue('--app-color').trim().toLowerCase());

async function untilCodeIsKept(page: Page): Promise<void> {
  await expect.poll(() => page.evaluate(() => localStorage.getItem('kept-code')), { timeout: 90_000 }).toContain('"work"');
  await untilQuiet(page);
}

async function logIn(page: Page, username: string, password = 'journey'): Promise<void> {
  await writeIn(page.getByLabel('User name'), username);
  await writeIn(page.getByLabel('Password', { exact: true }), password);
  await page.getByRole('button', { name: 'Log in', exact: true }).click();
}

journey('The client stands in the look of its tenant, whose logo pulses at the next start', async ({ openClient }) => {
  const page = await openClient({ edition: 'marigold' });
  await expect(page.getByLabel('User name')).toBeVisible();
  await expect(page).toHaveTitle('MARIGOLD STORES');
  expect(await appColor(page)).toBe('#7577ff');
  await expect.poll(() => page.evaluate(() => localStorage.getItem('logo'))).toMatch(/^data:image\/svg/);

  let release: () => void = () => undefined;
  const held = new Promise<void>((resolve) => (release = resolve));
  await page.route('**/main*.js', (route) => held.then(() => route.continue()));
  const reloaded = page.reload();
  const logo = page.locator('.logo-preloading');
  await expect(logo).toBeVisible();
  await expect(logo).toHaveCSS('background-image', /^url\("data:image\/svg/);
  release();
  await reloaded;
  await expect(page.getByLabel('User name')).toBeVisible();
  await expect(logo).toBeHidden();
});

journey('Who blocks all cookies reads what is missing, and comes back to the same page', async ({ openClient }) => {
  const page = await openClient({ path: '/login?returnUrl=menu/feeds' });
  await expect(page.getByLabel('User name')).toBeVisible();
  const allowed = page.url().replace('#', '&cookies=allowed#');
  await page.addInitScript(() => {
    const refuse = () => {
      throw new DOMException('Access is denied for this document.', 'SecurityError');
    };
    if (!location.search.includes('allowed')) Object.defineProperty(window, 'localStorage', { get: refuse });
  });
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Your browser keeps nothing for this page' })).toBeVisible();
  await page.goto(page.url().replace('#', '&cookies=allowed#'));
  await expect(page.getByLabel('User name')).toBeVisible();
  expect(page.url()).toBe(allowed);
});

const VARIANT = '**/js/variant.json';
const TEXTS = '**/i18n/en*.json';
const broken = (route: Route) => route.fulfill({ contentType: 'application/json', body: '{"appName": ' });
const missing = (route: Route) => route.fulfill({ status: 404 });
const silent = () => undefined;
const WRONG_PASSWORD = 'The user name or the password is wrong.';

const STARTS: Record<string, ClientOptions & { message?: string }> = {
  'a variant file': { edition: 'marigold', calls: { [VARIANT]: missing } },
  'a readable variant file and dictionary': { device: 'phone', calls: { [VARIANT]: broken, [TEXTS]: broken } },
  'an answer to anything': { edition: 'quill', calls: { [VARIANT]: silent, [TEXTS]: silent } },
  'the colours of the tenant': { edition: 'quill', calls: { '**/auth/getTenantColors': silent } },
  'a backend': {
    edition: 'marigold',
    calls: { '**/auth/**': (route) => route.abort() },
    message: 'The server does not answer.',
  },
};

for (const [name, { message = WRONG_PASSWORD, ...options }] of Object.entries(STARTS)) {
  journey(`The login can be used without ${name}`, async ({ openClient }) => {
    const page = await openClient(options);
    await logIn(page, 'store@marigold.example', 'wrong');
    await expect(page.getByText(message)).toBeVisible();
  });
}

journey("Two people who share a browser do not get into each other's accounts", async ({ openClient }) => {
  const first = await openClient();
  const second = await first.context().newPage();
  await second.goto('/');
  await expect(second.getByLabel('User name')).toBeVisible();
  await logIn(first, 'store@marigold.example');
  // Skip the walkthrough, which new users get.
  await first.getByRole('button', { name: 'Skip' }).click();

  await logIn(second, 'region@marigold.example');
  await expect(first.getByText('This browser now uses another account or company.')).toBeVisible();
  const reloaded = first.waitForEvent('load');
  await first.getByRole('button', { name: 'OK' }).click();
  await reloaded;
  const user = () => first.evaluate(() => JSON.parse(localStorage.getItem('session.user') ?? 'null') as { username?: string });
  expect(await user()).toMatchObject({ username: 'region@marigold.example' });
  await expect(first).toHaveURL(/#\/menu/);
});

journey('A newer build of which a part is missing leaves the device with the one that it has', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'store@marigold.example', hasWorker: true });
  const home = page.getByRole('heading', { name: 'Missions' });
  await expect(home).toBeVisible();
  await untilCodeIsKept(page);
  const context = page.context();
  const address = new URL('/', page.url()).href;
  await context.route(address, async (route) => {
    const answer = await route.fetch({ url: onThisMachine(address) });
    await route.fulfill({ response: answer, body: (await answer.text()).replaceAll(/main-\w{8}/g, 'main-nextone1') });
  });
  const asked = context.waitForEvent('response', (answer) => answer.url().includes('main-nextone1'));
  // The browser takes a script with another address for the next build.
  await page.evaluate(() => void navigator.serviceWorker.register('update-worker.js?next').catch(() => undefined));
  await asked;
  await untilQuiet(page);
  // Browsers whose requests are watched keep no code.
  await context.unrouteAll();
  await cutNetwork(page);
  await page.goto('/assets/i18n/en.json');
  await page.goto('/?device=phone');
  await expect(home).toBeVisible();
});

journey(
  'Where others answer in the place of the server, the client starts from the device all the same',
  async ({ backend, openClient }) => {
    journey.slow();
    const network = await badNetwork(backend.addressOf('tolvarin'));
    const page = await openClient({ device: 'phone', user: 'store@marigold.example', address: network.address, hasWorker: true });
    const home = page.getByRole('heading', { name: 'Missions' });
    const start = async (): Promise<void> => {
      await page.goto('/assets/i18n/en.json');
      await page.goto('/?device=phone');
      await expect(home).toBeVisible();
    };
    await expect(home).toBeVisible();
    await untilCodeIsKept(page);
    for (const other of ['gateway', 'login', undefined] as const) {
      await network.refuse(other);
      await start();
      await page.reload();
      await expect(home).toBeVisible();
    }
    await network.comeBack();
    await start();
    await expect(page.getByText('You are offline')).toBeHidden();
    network.close();
  },
);

/**
 * What all journeys share: `journey('A store books a mission', async ({ openClient }) => { … })`. Each journey begins with
 * the original data of the demo, whatever others have changed, and may change everything.
 */
import { expect, type Locator, type Page, type Route, test } from 'playwright/test';
import { findChrome } from '../tools/chrome.mjs';
import { type Host, type RunningBackend, prepareBackend } from './backend';
import { knowUser } from './known-user';

export { expect };

export interface ClientOptions {
  /** The edition, or the tenant whose own build of the client is opened. */
  edition?: Host;
  device?: 'web' | keyof typeof SCREENS;
  /** The user who is signed in, such as "admin@marigold.example". Without one, the login opens. */
  user?: string;
  /** The user's password; by default that of the demo accounts. */
  password?: string;
  /** True for somebody who has never used this device: the client offers the walkthrough, and asks whether to keep data here. */
  isNew?: boolean;
  /** True where a desktop page shows its animations, for what must not be measured while something still moves. */
  hasMotion?: boolean;
  /** True when the browser is too busy for the client to load anything ahead. */
  isBusy?: boolean;
  /**
   * True where the client starts or works without a network: it gets its service worker. Elsewhere it has none, as some
   * requests of a page with a worker reach the backend unseen by `route`.
   */
  hasWorker?: boolean;
  /** The language that the user reads, such as "fr"; by default that of the demo. */
  language?: string;
  /** The page that opens first, such as "/login?returnUrl=menu/home", or "menu/home" for somebody who is signed in. */
  path?: string;
  /** The address of another way to the backend, for example of one that fails. */
  address?: string;
  /** Answers or changes requests from the start on, by patterns of their addresses. */
  calls?: Record<string, (route: Route) => unknown>;
}

/** Windows that people have. Each journey gets one of them, always the same. */
const WINDOWS = [
  { width: 1280, height: 800 },
  { width: 1440, height: 900 },
  { width: 1366, height: 768 },
  { width: 2560, height: 1440 },
  { width: 1024, height: 768 },
] as const;

const SCREENS = {
  phone: { width: 390, height: 844 },
  iphone: { width: 390, height: 844 },
  tablet: { width: 820, height: 1180 },
};

export const journey = test.extend<
  { openClient: (options?: ClientOptions) => Promise<Page>; closing: void; backend: RunningBackend },
  { started: RunningBackend }
>({
  started: [
    // eslint-disable-next-line no-empty-pattern -- Playwright reads from the pattern what a fixture needs.
    async ({}, use) => {
      const backend = await prepareBackend();
      await use(backend);
      await backend.stop();
    },
    { scope: 'worker' },
  ],
  backend: async ({ started }, use) => {
    await started.renew();
    await use(started);
  },

  /** Closes everything that a journey has opened. Otherwise it would go on working during later journeys. */
  closing: [
    async ({ browser }, use) => {
      await use();
      await Promise.all(browser.contexts().map((context) => context.close()));
    },
    { auto: true },
  ],

  openClient: async ({ browser, backend, timezoneId }, use, info) => {
    const errors: Error[] = [];
    // The title decides, so that a journey that fails here fails everywhere.
    const number = [...info.title].reduce((sum, letter) => (sum * 31 + letter.codePointAt(0)!) % 10_007, 0);
    const desktop = WINDOWS[number % WINDOWS.length]!;
    const isAway = number % 2 === 1;
    let author: string | undefined;
    const tell = (type: string, description: string): void => {
      if (!info.annotations.some((told) => told.description === description)) info.annotations.push({ type, description });
    };
    await use(async (options = {}) => {
      const {
        edition = 'tolvarin',
        device = 'web',
        user,
        password,
        isNew = false,
        isBusy = false,
        hasMotion = device !== 'web',
        hasWorker = false,
        language,
        path = '',
        calls = {},
      } = options;
      const { address = backend.addressOf(edition) } = options;
      author ??= user;
      const zone = isAway && user !== author ? (timezoneId ?? zoneOfColleague()) : timezoneId;
      if (device === 'web') tell('window', `${desktop.width} × ${desktop.height}`);
      if (zone) tell('time zone', `${user ?? 'a visitor'} in ${zone}`);
      const context = await browser.newContext({
        baseURL: address,
        viewport: device === 'web' ? desktop : SCREENS[device],
        timezoneId: zone,
        locale: language,
        hasTouch: device !== 'web',
        serviceWorkers: hasWorker ? 'allow' : 'block',
        // The desktop pages skip animations, which would take a third of the machine's time. The phone pages show them, so
        // that touches are tested together with them.
        reducedMotion: hasMotion ? 'no-preference' : 'reduce',
      });
      const page = await context.newPage();
      page.on('pageerror', (error) => errors.push(error));
      for (const [pattern, answer] of Object.entries(calls)) await page.route(pattern, answer);
      const token = user && (await backend.signIn(user, password));
      if (token && language) await speak(backend, token, language);
      if (token && !isNew) await page.addInitScript(knowUser, token);
      if (isBusy) await page.addInitScript(() => (window.requestIdleCallback = () => 0));
      const start = token ? `/login/${token}${path && `?returnUrl=${path}`}` : path || '/';
      await page.goto(`/?device=${device}#${start}`);
      return page;
    });
    if (errors.length || info.status !== info.expectedStatus) {
      const told = info.annotations.filter(({ description }) => description);
      await info.attach('played with', { body: told.map(({ type, description }) => `${type}: ${description}`).join('\n') });
    }
    if (errors.length) throw new AggregateError(errors, `Errors in the client: ${errors.map(String).join('; ')}`);
  },
});

/** Gives an account another language, as its settings do. */
export async function speak(backend: RunningBackend, token: string, language: string): Promise<void> {
  const { _id } = JSON.parse(Buffer.from(token.split('.')[1]!, 'base64url').toString()) as { _id: string };
  const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` };
  const address = `${backend.addressOf('tolvarin').replace('tolvarin.', '')}/api/user/${_id}`;
  const answer = await fetch(address, { method: 'PATCH', headers, body: JSON.stringify({ language }) });
  expect(answer.ok).toBe(true);
}

/** A time zone four hours away where it is the same day: east of here in the morning, west of here later. */
function zoneOfColleague(): string {
  const now = new Date();
  const offset = Math.round(-now.getTimezoneOffset() / 60) + (now.getHours() < 12 ? 4 : -4);
  // These names count the hours to the west.
  return offset > 0 ? `Etc/GMT-${Math.min(offset, 14)}` : `Etc/GMT+${Math.min(-offset, 12)}`;
}

/** Lets the browsers of a journey play cameras and microphones, and use them without asking for permission. */
export function useCameras(): void {
  const played = ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream', '--auto-accept-this-tab-capture'];
  journey.use({ launchOptions: { executablePath: findChrome(), args: ['--no-sandbox', ...played] } });
}

/**
 * Presses key after key in a field, or where the cursor stands in a page. People pause between them, so a page may save or
 * search in the middle of a word.
 */
export function typeKeys(where: Locator | Page, text: string): Promise<void> {
  const pause = { delay: 80 };
  return 'keyboard' in where ? where.keyboard.type(text, pause) : where.pressSequentially(text, pause);
}

/** Goes to a field, selects what stands there and writes the text key by key, as people do; `fill` would set it at once. */
export async function writeIn(field: Locator, text: string): Promise<void> {
  await field.click();
  await field.press('ControlOrMeta+A');
  await typeKeys(field, text);
}

/** Cuts the page off from the network: it gets neither data nor further code of the client. */
export const cutNetwork = (page: Page): Promise<void> => page.context().setOffline(true);
export const restoreNetwork = (page: Page): Promise<void> => page.context().setOffline(false);

/**
 * Does something and waits for the message that tells of it. The message is shown for a few seconds only, so the waiting
 * begins first.
 */
export async function untilTold(page: Page, message: string | RegExp, act: () => Promise<unknown>): Promise<void> {
  await Promise.all([page.locator('zux-toast').getByText(message).waitFor(), act()]);
}

/**
 * Waits until the client has sent no request for three seconds. By then it has also loaded ahead what it may need, for
 * example without a network.
 */
export async function untilQuiet(page: Page): Promise<void> {
  let last = Date.now();
  page.on('request', () => (last = Date.now()));
  await expect.poll(() => Date.now() - last, { timeout: 90_000 }).toBeGreaterThan(3000);
}

/** Waits until everything for work without a network has been downloaded, which takes long on a busy machine. */
export async function keptOnDevice(page: Page): Promise<void> {
  const message = page.locator('zux-toast').getByText('Everything you need offline is on this device.');
  await expect(message).toBeVisible({ timeout: 90_000 });
}

/** Ends the session of a page by a logout in another tab. */
export async function logOutElsewhere(page: Page): Promise<void> {
  const other = await page.context().newPage();
  await other.goto('/?device=web#/menu/home');
  await other.locator('zux-side-menu button.account').first().click();
  await other.getByText('Log out', { exact: true }).click();
  await expect(page.getByRole('button', { name: 'Log in' })).toBeVisible();
}

/**
 * What journeys share: `journey('A store books a mission', async ({ openClient }) => { … })`.
 *
 * Each begins with the demo's data as it was made, whatever others have done, and changes what it likes.
 */
import { expect, type Page, type Route, test } from 'playwright/test';
import { findChrome } from '../tools/chrome.mjs';
import { type Host, type RunningBackend, prepareBackend } from './backend';
import { knowUser } from './known-user';

export { expect };

export interface ClientOptions {
  /** An edition, or a tenant with a build of its own. */
  edition?: Host;
  device?: keyof typeof SCREENS;
  /** Who is signed in, such as "admin@marigold.example"; nobody when left out. */
  user?: string;
  /** Without one that of the demo accounts. */
  password?: string;
  /** The user has not used this device before: the client explains itself and offers to keep its data here. */
  isNew?: boolean;
  /** The browser never finds the time to load something ahead. */
  isBusy?: boolean;
  /** The page that opens first, such as "/login?returnUrl=menu/home", or "menu/home" for somebody who is signed in. */
  path?: string;
  /** Of another way to the backend, such as one that fails. */
  address?: string;
  /** What happens to some of the calls, from the first on, by the pattern of their address. */
  calls?: Record<string, (route: Route) => unknown>;
}

const SCREENS = {
  web: { width: 1280, height: 800 },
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

  /** Else all that a journey opened goes on working beside all later ones. */
  closing: [
    async ({ browser }, use) => {
      await use();
      await Promise.all(browser.contexts().map((context) => context.close()));
    },
    { auto: true },
  ],

  openClient: async ({ browser, backend }, use) => {
    const errors: Error[] = [];
    await use(async (options = {}) => {
      const {
        edition = 'tolvarin',
        device = 'web',
        user,
        password,
        isNew = false,
        isBusy = false,
        path = '',
        calls = {},
      } = options;
      const { address = backend.addressOf(edition) } = options;
      const context = await browser.newContext({
        baseURL: address,
        viewport: SCREENS[device],
        hasTouch: device !== 'web',
        // Motion costs the machine a third of its time; fingers meet it on the phone.
        reducedMotion: device === 'web' ? 'reduce' : 'no-preference',
      });
      const page = await context.newPage();
      page.on('pageerror', (error) => errors.push(error));
      for (const [pattern, answer] of Object.entries(calls)) await page.route(pattern, answer);
      const token = user && (await backend.signIn(user, password));
      if (token && !isNew) await page.addInitScript(knowUser, token);
      if (isBusy) await page.addInitScript(() => (window.requestIdleCallback = () => 0));
      const start = token ? `/login/${token}${path && `?returnUrl=${path}`}` : path || '/';
      await page.goto(`/?device=${device}#${start}`);
      return page;
    });
    if (errors.length) throw new AggregateError(errors, `Errors in the client: ${errors.map(String).join('; ')}`);
  },
});

/** Their cameras show a played picture, and whatever asks for them is allowed to. */
export function useCameras(): void {
  const played = ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream', '--auto-accept-this-tab-capture'];
  journey.use({ launchOptions: { executablePath: findChrome(), args: ['--no-sandbox', ...played] } });
}

/** Takes the network from the device and its browser: neither answers nor parts of the client come any more. */
export const cutNetwork = (page: Page): Promise<void> => page.context().setOffline(true);
export const restoreNetwork = (page: Page): Promise<void> => page.context().setOffline(false);

/** A message tells of it that stands for some seconds: whoever waits for it before it comes does not miss it. */
export async function untilTold(page: Page, message: string | RegExp, act: () => Promise<unknown>): Promise<void> {
  await Promise.all([page.locator('zux-toast').getByText(message).waitFor(), act()]);
}

/** Waits until the client has also loaded ahead what it may need, as people do who lose the network later. */
export async function untilQuiet(page: Page): Promise<void> {
  let last = Date.now();
  page.on('request', () => (last = Date.now()));
  await expect.poll(() => Date.now() - last).toBeGreaterThan(3000);
}

/** Waits until the download for work without a network has ended, which takes its time on a busy machine. */
export async function keptOnDevice(page: Page): Promise<void> {
  const message = page.locator('zux-toast').getByText('Everything you need offline is on this device.');
  await expect(message).toBeVisible({ timeout: 90_000 });
}

/**
 * How soon the day begins on a simple phone in a weak network, and at the desk of head office: from "Log in" to the first
 * mission or figure, and again at a later start. All as multiples of the time in which the empty login stands.
 */
import { type Browser, type BrowserContext, type Page, chromium } from 'playwright';
import { type RunningBackend, startBackend } from '../../e2e/backend';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';
import { slowDown } from './page';

/** 1.6 Mbit/s there, half of it back. */
const NETWORK = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 100_000 };
const SCREENS = { phone: { width: 390, height: 844 }, web: { width: 1280, height: 800 } };
type Device = keyof typeof SCREENS;

/** In milliseconds: until the empty login stands, and until there is something to do. */
interface Day {
  login: number;
  first: number;
  later: number;
}
interface Figure {
  name: string;
  of: keyof Day;
  atMost: number;
}

/** Runs in the page before the client: when an element is drawn, also one within others' own trees. */
const WHEN_DRAWN = `
  const find = (root, selector) => {
    for (const element of root.querySelectorAll('*')) {
      if (element.matches(selector) && element.checkVisibility()) return element;
      const inside = element.shadowRoot && find(element.shadowRoot, selector);
      if (inside) return inside;
    }
  };
  window.whenDrawn = async (selector) => {
    while (!find(document, selector)) await new Promise((next) => requestAnimationFrame(next));
    return performance.now();
  };`;

export default async function (compare: Compare): Promise<void> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  /** One day gives several figures, each with its own login to stand against. */
  const compareDays = async (device: Device, user: string, ready: string, figures: Figure[]): Promise<void> => {
    const days: Day[] = [];
    for (const { name, of, atMost } of figures) {
      let round = 0;
      const measure = async (): Promise<number> => (days[round] ??= await begin(browser, backend, device, user, ready))[of];
      await compare(`${name}, against the empty login`, measure, () => days[round++]?.login, { atMost, rounds: 3 });
    }
  };
  await compareDays('phone', 'store@marigold.example', 'zux-ion-item-sliding', [
    { name: 'The first mission after the login', of: 'first', atMost: 2 },
    { name: 'The first mission at a later start', of: 'later', atMost: 1 },
  ]);
  await compareDays('web', 'office@marigold.example', '.figures li', [
    { name: "Head office's first figures after the login", of: 'first', atMost: 2 },
  ]);
  await browser.close();
  await backend.stop();
}

/** Somebody logs in on a device that they have never used, and opens the client once more. */
async function begin(browser: Browser, backend: RunningBackend, device: Device, user: string, ready: string): Promise<Day> {
  const context = await browser.newContext({ baseURL: backend.addressOf('tolvarin'), viewport: SCREENS[device] });
  const page = await openSlowly(context, device);
  const login = await whenDrawn(page, 'input[name=username]');
  await page.getByLabel('User name').fill(user);
  const password = page.getByLabel('Password', { exact: true });
  await password.fill('journey');
  const start = await page.evaluate(() => performance.now());
  await password.press('Enter');
  const first = (await whenDrawn(page, ready)) - start;
  // Without any page the browser itself may close.
  await page.goto('about:blank');
  const later = await whenDrawn(await openSlowly(context, device), ready);
  await context.close();
  return { login, first, later };
}

async function openSlowly(context: BrowserContext, device: Device): Promise<Page> {
  const page = await context.newPage();
  await page.addInitScript({ content: WHEN_DRAWN });
  const devtools = await context.newCDPSession(page);
  await devtools.send('Network.emulateNetworkConditions', NETWORK);
  await slowDown(page);
  await page.goto(`/?device=${device}`, { waitUntil: 'commit' });
  return page;
}

const whenDrawn = (page: Page, selector: string): Promise<number> => page.evaluate<number>(`whenDrawn('${selector}')`);

/**
 * How soon people can begin their day, on a simple phone in a weak network and at head office: from the login to the first
 * mission or figure, and again when they open the client later. All times are compared with how long the empty login page
 * takes to appear.
 */
import { type BrowserContext, type Page, chromium } from 'playwright';
import { type RunningBackend, startBackend } from '../../e2e/backend';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';
import { slowDown } from './page';

/** Downloads at 1.6 Mbit/s, uploads at half of it. */
const NETWORK = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 100_000 };
const SCREENS = { phone: { width: 390, height: 844 }, web: { width: 1280, height: 800 } };
type Device = keyof typeof SCREENS;

const DAYS = 3;
/** How many days may fail, for example because the browser has crashed: such a day is measured anew. */
const MOST_BROKEN = 2;
/** Milliseconds after which a day has failed. */
const LONGEST = 90_000;

/**
 * Milliseconds until the empty login page is shown (`login`), and until there is something to do after the login (`first`)
 * and at a later start (`later`).
 */
interface Day {
  login: number;
  first: number;
  later: number;
}

/** Runs in the page before the client: tells when an element is drawn, also within shadow roots. */
const WHEN_DRAWN = `
  const roots = [document];
  const { attachShadow } = Element.prototype;
  Element.prototype.attachShadow = function (options) {
    const root = attachShadow.call(this, options);
    roots.push(root);
    return root;
  };
  window.whenDrawn = async (selector) => {
    while (!roots.some((root) => root.querySelector(selector)?.checkVisibility())) await new Promise(requestAnimationFrame);
    return performance.now();
  };`;

export default async function (compare: Compare): Promise<void> {
  const backend = await startBackend();
  const phone = await liveDays(backend, 'phone', 'store@marigold.example', 'zux-ion-item-sliding');
  const web = await liveDays(backend, 'web', 'office@marigold.example', '.figures li');
  await backend.stop();

  const figures: [name: string, days: Day[], of: keyof Day, atMost: number][] = [
    ['The first mission after the login', phone, 'first', 2],
    // Both times are about a second and a half. How much of that is reading code differs from machine to machine.
    ['The first mission at a later start', phone, 'later', 1.25],
    ["Head office's first figures after the login", web, 'first', 2],
  ];
  for (const [name, days, of, atMost] of figures) {
    // Other programs on the machine can only lengthen a time, so the shortest one is the most exact.
    const shortest = (part: keyof Day) => () => Math.min(...days.map((day) => day[part]));
    await compare(`${name}, against the empty login`, shortest(of), shortest('login'), { atMost, rounds: 1 });
  }
}

async function liveDays(backend: RunningBackend, device: Device, user: string, ready: string): Promise<Day[]> {
  const days: Day[] = [];
  for (let broken = 0; days.length < DAYS;) {
    try {
      days.push(await liveDay(backend, device, user, ready));
    } catch (error) {
      if (broken++ === MOST_BROKEN) throw error;
    }
  }
  return days;
}

/** Logs somebody in on a device that has never been used, and opens the client there a second time. */
async function liveDay(backend: RunningBackend, device: Device, user: string, ready: string): Promise<Day> {
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const tooLong = setTimeout(() => void browser.close(), LONGEST);
  try {
    const context = await browser.newContext({ baseURL: backend.addressOf('tolvarin'), viewport: SCREENS[device] });
    const page = await openSlowly(context, device);
    const login = await whenDrawn(page, 'input[name=username]');
    await page.getByLabel('User name').fill(user);
    const password = page.getByLabel('Password', { exact: true });
    await password.fill('journey');
    const start = await page.evaluate(() => performance.now());
    await password.press('Enter');
    const first = (await whenDrawn(page, ready)) - start;
    // Mark the questions and explanations of the first day as seen.
    await page.evaluate(
      (userId) => {
        localStorage.setItem('walkthrough.seen', JSON.stringify([userId]));
        localStorage.setItem('sync.dates', JSON.stringify({ userId, asked: new Date() }));
      },
      await page.evaluate(() => JSON.parse(localStorage.getItem('session.userId') ?? 'null') as string),
    );
    // Wait for the service worker: from now on the device keeps the start page.
    await page.evaluate('navigator.serviceWorker.ready');
    // Stay on an empty page, as the browser may end with its last page.
    await page.goto('about:blank');
    const later = await whenDrawn(await openSlowly(context, device), ready);
    return { login, first, later };
  } finally {
    clearTimeout(tooLong);
    await browser.close();
  }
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

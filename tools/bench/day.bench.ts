/**
 * How soon the day begins on a simple phone in a weak network, and at the desk of head office: from "Log in" to the first
 * mission or figure, and again at a later start. All as multiples of the time in which the empty login stands.
 */
import { type BrowserContext, type Page, chromium } from 'playwright';
import { type RunningBackend, startBackend } from '../../e2e/backend';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';
import { slowDown } from './page';

/** 1.6 Mbit/s there, half of it back. */
const NETWORK = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 100_000 };
const SCREENS = { phone: { width: 390, height: 844 }, web: { width: 1280, height: 800 } };
type Device = keyof typeof SCREENS;

const DAYS = 3;
/** A browser that somebody has closed, or that the machine could not bear, costs its own day only. */
const MOST_BROKEN = 2;
/** In milliseconds: a day that takes longer is broken. */
const LONGEST = 90_000;

/** In milliseconds: until the empty login stands, and until there is something to do. */
interface Day {
  login: number;
  first: number;
  later: number;
}

/** Runs in the page before the client: when an element is drawn, also one within others' own trees. */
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
    // Both take a second and a half, and how much of it is reading code differs from machine to machine.
    ['The first mission at a later start', phone, 'later', 1.25],
    ["Head office's first figures after the login", web, 'first', 2],
  ];
  for (const [name, days, of, atMost] of figures) {
    // What else the machine does only adds to a time: the shortest is the truest.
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

/** Somebody logs in on a device that they have never used, and opens the client once more. */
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
    // What the first day asks, it asks once.
    await page.evaluate(
      (userId) => {
        localStorage.setItem('walkthrough.seen', JSON.stringify([userId]));
        localStorage.setItem('sync.dates', JSON.stringify({ userId, asked: new Date() }));
      },
      await page.evaluate(() => JSON.parse(localStorage.getItem('session.userId') ?? 'null') as string),
    );
    // From now on the device has the start page, too.
    await page.evaluate('navigator.serviceWorker.ready');
    // Without any page the browser itself may close.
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

/** How soon the menu is shown after the login, and how soon a page that was left is shown again. */
import { type Browser, type Page, chromium } from 'playwright';
import { type RunningBackend, startBackend } from '../../e2e/backend';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';

/** In milliseconds, as the next one. */
const FRAME_BUDGET = 500;
const PAGE_BUDGET = 100;

/** Runs in the page: resolves with the time at which an element is drawn, or one within its shadow root. */
const WHEN_DRAWN = `
  window.whenDrawn = async (selector, inside) => {
    for (;;) {
      await new Promise((resolve) => requestAnimationFrame(resolve));
      const element = document.querySelector(selector);
      if (element?.checkVisibility() && (!inside || element.shadowRoot?.querySelector(inside))) return performance.now();
    }
  };
  window.frameDrawn = whenDrawn('zux-side-menu, zux-mobile-tabbar', 'button');`;

export default async function (compare: Compare): Promise<void> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const frame = () => timeToFrame(browser, backend);
  await compare('The frame after the answer of the session, of 500 ms', frame, () => FRAME_BUDGET, { atMost: 1, rounds: 5 });
  const page = await logIn(browser, backend, 'phone');
  await compare(
    'A page that was left, shown again, of 100 ms',
    () => timeToKeptPage(page),
    () => PAGE_BUDGET,
    { atMost: 1 },
  );
  await browser.close();
  await backend.stop();
}

async function logIn(browser: Browser, backend: RunningBackend, device: 'web' | 'phone'): Promise<Page> {
  const page = await (await browser.newContext({ baseURL: backend.addressOf('tolvarin') })).newPage();
  await page.addInitScript({ content: WHEN_DRAWN });
  await page.goto(`/?device=${device}#/login/${await backend.signIn('store@marigold.example')}`);
  await page.evaluate('frameDrawn');
  return page;
}

async function timeToFrame(browser: Browser, backend: RunningBackend): Promise<number> {
  const page = await logIn(browser, backend, 'web');
  const time = await page.evaluate<number>(`frameDrawn.then((drawn) => {
    const answers = performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('/auth/session'));
    return drawn - Math.max(...answers.map(({ responseEnd }) => responseEnd).filter((end) => end < drawn));
  })`);
  await page.context().close();
  return time;
}

/** Opens the "More" page, leaves it, and answers the milliseconds until it is shown again. */
async function timeToKeptPage(page: Page): Promise<number> {
  const open = (path: string, element: string) =>
    page.evaluate<number>(`(async () => {
      const start = performance.now();
      location.hash = '#/menu/${path}';
      return (await whenDrawn('${element}')) - start;
    })()`);
  await open('more', 'zux-mobile-tabbar-more');
  await open('home', 'home-page');
  return open('more', 'zux-mobile-tabbar-more');
}

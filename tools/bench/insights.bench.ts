/** How soon a store manager sees all figures of the store, on a simple phone in a slow network. */
import { type Page, chromium } from 'playwright';
import { startBackend } from '../../e2e/backend';
import { knowUser } from '../../e2e/known-user';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';
import { slowDown } from './page';

const QUIET = 3000;

async function untilQuiet(page: Page): Promise<void> {
  let last = performance.now();
  page.on('requestfinished', () => (last = performance.now()));
  while (performance.now() - last < QUIET) await new Promise((resolve) => setTimeout(resolve, 100));
}

/** Milliseconds by which the test delays each answer with figures. */
const DELAY = 1500;

/** Runs in the page: whether all charts on the screen are drawn. */
const ARE_DRAWN = `(() => {
  const cards = [...document.querySelectorAll('my-store-page app-kpi')].filter((card) => card.getBoundingClientRect().top < innerHeight);
  const inside = (element, selector) => element?.shadowRoot?.querySelector(selector);
  const chartOf = (card) => inside(inside(card.querySelector('zux-kpi-container'), 'zux-kpi'), 'zux-chart');
  return cards.length > 0 && cards.every((card) => inside(chartOf(card), '.chart svg'));
})()`;

export default async function (compare: Compare): Promise<void> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const token = await backend.signIn('store@marigold.example');
  let slowest = 0;
  /** Milliseconds from the tap on the tab until all charts on the screen are drawn. */
  const open = async (): Promise<number> => {
    const context = await browser.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true });
    const page = await context.newPage();
    await page.addInitScript(knowUser, token);
    slowest = 0;
    await page.route('**/aggregateQuery', async (route) => {
      const start = performance.now();
      await new Promise((resolve) => setTimeout(resolve, DELAY));
      await route.continue();
      await route.request().response();
      slowest = Math.max(slowest, performance.now() - start);
    });
    await page.goto(`${backend.addressOf('tolvarin')}/?device=phone#/login/${token}?returnUrl=menu/mystore`);
    const store = page.locator('my-store-page');
    const tab = store.getByRole('tab', { name: 'Performance' });
    await tab.waitFor();
    // People read the store's score first. By the time they go on to the figures, the client has loaded ahead what it wanted.
    await untilQuiet(page);
    await slowDown(page);
    const start = performance.now();
    await tab.tap();
    await page.waitForFunction(ARE_DRAWN);
    const time = performance.now() - start;
    await page.unrouteAll({ behavior: 'ignoreErrors' });
    await context.close();
    return time;
  };
  await compare('The figures of a store on a simple phone, against the slowest request behind them', open, () => slowest, {
    atMost: 1.5,
    rounds: 3,
  });
  await browser.close();
  await backend.stop();
}

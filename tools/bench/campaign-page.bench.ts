/** How soon the summary of a campaign is complete on a slow computer, compared with the slowest of its requests in a slow network. */
import { type Page, chromium } from 'playwright';
import { startBackend } from '../../e2e/backend';
import { knowUser } from '../../e2e/known-user';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';
import { slowDown } from './page';

/** Milliseconds by which the test delays each answer. */
const DELAY = 1500;
const QUIET = 2000;
const CAMPAIGNS = ['Price labels, aisle 4', 'Short dates', 'Store audit'];

/** Runs in the page: whether the campaign's figures, the banner and the chart below are there. */
const STANDS = `(() => {
  const summary = document.querySelector('campaign-page app-campaign-summary');
  const inside = (element, selector) => element?.shadowRoot?.querySelector(selector);
  const chart = inside(inside(summary?.querySelector('zux-kpi-container'), 'zux-kpi'), 'zux-chart');
  const tiles = [...(summary?.querySelectorAll('zux-widget-tab') ?? [])];
  return tiles.length > 0 && tiles.every(({ value }) => value !== undefined) && summary.querySelector('zux-banner') && inside(chart, '.chart svg');
})()`;

async function untilQuiet(page: Page): Promise<void> {
  let last = performance.now();
  page.on('requestfinished', () => (last = performance.now()));
  while (performance.now() - last < QUIET) await new Promise((resolve) => setTimeout(resolve, 100));
}

export default async function (compare: Compare): Promise<void> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const token = await backend.signIn('office@marigold.example');
  let slowest = 0;
  let round = 0;
  const context = await browser.newContext({ bypassCSP: true, viewport: { width: 1440, height: 900 }, reducedMotion: 'reduce' });
  const page = await context.newPage();
  await page.addInitScript(knowUser, token);
  await page.goto(`${backend.addressOf('tolvarin')}/#/login/${token}?returnUrl=menu/campaigns`);
  const rowOf = (title: string) => page.locator('campaigns-page').getByRole('row', { name: title }).first();
  // Opens a campaign once before measuring, so that the page's code has loaded.
  await rowOf('Winter window display').click();
  await page.waitForFunction(STANDS);
  await untilQuiet(page);
  await slowDown(page);

  const open = async (): Promise<number> => {
    await page.locator('campaign-page zux-breadcrumbs').getByText('Campaigns').click();
    const row = rowOf(CAMPAIGNS[round++ % CAMPAIGNS.length] ?? '');
    await row.waitFor();
    await untilQuiet(page);
    slowest = 0;
    const pressed = page.evaluate(
      () =>
        new Promise<number>((resolve) =>
          addEventListener('pointerdown', () => resolve(Date.now()), { capture: true, once: true }),
        ),
    );
    await page.route('**/api/**', async (route) => {
      const start = performance.now();
      await new Promise((resolve) => setTimeout(resolve, DELAY));
      await route.continue().catch(() => undefined);
      await route.request().response();
      slowest = Math.max(slowest, performance.now() - start);
    });
    await row.click();
    await page.waitForFunction(STANDS);
    // The time counts from the press of the mouse: the test itself takes a while to find the row on a slow page.
    const time = Date.now() - (await pressed);
    await page.unrouteAll({ behavior: 'ignoreErrors' });
    return time;
  };
  await compare('The summary of a campaign, against its slowest request', open, () => slowest, { atMost: 1.5, rounds: 3 });
  await browser.close();
  await backend.stop();
}

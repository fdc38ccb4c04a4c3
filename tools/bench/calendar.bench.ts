/** Going to the next day in the calendar: how many requests that takes, and how long the client itself needs beside the network. */
import { type Page, chromium } from 'playwright';
import { startBackend } from '../../e2e/backend';
import { knowUser } from '../../e2e/known-user';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';

const LISTS = 6;

interface NextDay {
  lists: number;
  markers: number;
  /** Milliseconds for the whole change of the day, less the time in which requests were under way. */
  ownTime: number;
}

export default async function (compare: Compare): Promise<void> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const page = await (await browser.newContext()).newPage();
  const token = await backend.signIn('region@marigold.example');
  await page.addInitScript(knowUser, token);
  await page.goto(`${backend.addressOf('tolvarin')}/?device=web#/login/${token}?returnUrl=menu/calendar`);
  await page.locator('calendar-page zux-grid').first().waitFor({ state: 'attached' });
  // Choose a day in the middle of a month, so that the next day lies within the period that is already loaded.
  await page.locator('calendar-page zux-calendar .next-month').click();
  await page.locator('calendar-page zux-calendar').getByText('10', { exact: true }).click();
  const measure = (name: keyof NextDay) => async () => (await goToNextDay(page))[name];
  await compare('List requests of a day within the month, of 6', measure('lists'), () => LISTS, { atMost: 1, rounds: 3 });
  await compare('Marker requests of it, of less than 1', measure('markers'), () => 1, { atMost: 0, rounds: 3 });
  await compare('The lists of the next day beside the network, of 300 ms', measure('ownTime'), () => 300, {
    atMost: 1,
    rounds: 7,
  });
  await browser.close();
  await backend.stop();
}

async function goToNextDay(page: Page): Promise<NextDay> {
  const day = await page.evaluate(async (expected) => {
    performance.clearResourceTimings();
    const start = performance.now();
    document.querySelectorAll<HTMLElement>('calendar-page .bar zux-button')[1]!.click();
    while (
      performance.now() - start < 10_000 &&
      (performance.getEntriesByType('resource').length < expected ||
        [...document.querySelectorAll('calendar-page zux-grid')].some((grid) => 'isLoading' in grid && grid.isLoading))
    ) {
      await new Promise(requestAnimationFrame);
    }
    const end = performance.now();
    // Requests that come a little later count, too.
    await new Promise((resolve) => setTimeout(resolve, 500));
    const requests = (performance.getEntriesByType('resource') as PerformanceResourceTiming[]).filter(({ name }) =>
      /\/api\/(calendarEvents|missions|memos|feeds|businesslogic\/aggregate)/.test(name),
    );
    const network =
      Math.max(...requests.map(({ responseEnd }) => responseEnd)) - Math.min(...requests.map(({ startTime }) => startTime));
    return { names: requests.map(({ name }) => name), ownTime: end - start - network };
  }, LISTS);
  const markers = day.names.filter((name) => name.includes('aggregate')).length;
  return { lists: day.names.length - markers, markers, ownTime: day.ownTime };
}

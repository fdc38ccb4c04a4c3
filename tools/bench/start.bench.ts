/** How heavy the start is, and how long somebody waits for the login. */
import { chromium } from 'playwright';
import { startBackend } from '../../e2e/backend';
import { scriptWeight } from '../../e2e/weight';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';

const BUDGET = 150_000;

export default async function (compare: Compare): Promise<void> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const address = backend.addressOf('tolvarin');

  /** Opens a page as if for the first time: how long it takes, and what its scripts weigh. */
  const visit = async (path: string, ready: string): Promise<{ time: number; weight: number }> => {
    const page = await (await browser.newContext()).newPage();
    const start = performance.now();
    await page.goto(address + path);
    await page.locator(ready).first().waitFor();
    const time = performance.now() - start;
    const weight = await scriptWeight(page);
    await page.context().close();
    return { time, weight };
  };

  await compare(
    'Weight of the login, of its budget',
    async () => (await visit('/', 'input')).weight,
    () => BUDGET,
    { atMost: 1, rounds: 1 },
  );
  await compare(
    'Time until the login can be used, against a page of one line',
    async () => (await visit('/', 'input')).time,
    async () => (await visit('/health', 'body')).time,
  );
  await browser.close();
  await backend.stop();
}

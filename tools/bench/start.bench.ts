/** How much code the login loads, and how long people wait for it. */
import { type Page, chromium } from 'playwright';
import { startBackend } from '../../e2e/backend';
import { scriptWeight } from '../../e2e/weight';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';

const BUDGET = 132_000;

export default async function (compare: Compare): Promise<void> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const address = backend.addressOf('tolvarin');

  /** Opens a page in a new browser profile. Answers the milliseconds until it is ready, or what `measure` answers. */
  const visit = (path: string, ready: string, measure?: (page: Page) => Promise<number>) => async () => {
    const page = await (await browser.newContext()).newPage();
    const start = performance.now();
    await page.goto(address + path);
    await page.locator(ready).first().waitFor();
    const time = performance.now() - start;
    const figure = await measure?.(page);
    await page.context().close();
    return figure ?? time;
  };

  await compare('Weight of the login, of its budget', visit('/', 'input', scriptWeight), () => BUDGET, { atMost: 1, rounds: 1 });
  await compare('Time until the login can be used, against a page of one line', visit('/', 'input'), visit('/health', 'body'));
  await browser.close();
  await backend.stop();
}

/** The browser that prints. It reaches nothing but this machine. */
import type { Browser } from 'playwright';
import { findChrome } from '../../tools/chrome.mjs';
import { Refusal } from '../errors';

const MARGIN = '10mm';
export const PAPER = {
  ...{ format: 'A4', printBackground: true },
  margin: { top: MARGIN, bottom: MARGIN, left: MARGIN, right: MARGIN },
};

let last: Promise<unknown> = Promise.resolve();

/** One after the other: ten people who print must not start ten browsers. */
export function printing<Result>(work: (browser: Browser) => Promise<Result>): Promise<Result> {
  const own = last.then(() => withBrowser(work));
  last = own.catch(() => undefined);
  return own;
}

/** A page that needs neither scripts nor files. */
export const printMarkup = (markup: string): Promise<Buffer> =>
  printing(async (browser) => {
    const context = await browser.newContext({ javaScriptEnabled: false, offline: true });
    const page = await context.newPage();
    await page.setContent(markup);
    return page.pdf({ ...PAPER, landscape: true });
  });

async function withBrowser<Result>(work: (browser: Browser) => Promise<Result>): Promise<Result> {
  const executablePath = findChrome();
  if (!executablePath)
    throw new Refusal(501, 'PDFNOTAVAILABLE', 'Chromium is not installed on this machine, so nothing is printed');
  const { chromium } = await import('playwright');
  const args = ['--no-sandbox', '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE *.localhost'];
  const browser = await chromium.launch({ executablePath, args });
  try {
    return await work(browser);
  } finally {
    await browser.close();
  }
}

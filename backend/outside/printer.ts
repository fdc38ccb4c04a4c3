/** The browser that prints. It reaches nothing but this machine. */
import type { Browser } from 'playwright';
import { findChrome } from '../../tools/chrome.mjs';
import type { Caller } from '../backend';
import { invalid, Refusal } from '../errors';
import { Line } from '../line';

const MARGIN = '10mm';
export const PAPER = {
  format: 'A4',
  printBackground: true,
  margin: { top: MARGIN, bottom: MARGIN, left: MARGIN, right: MARGIN },
};

/** Milliseconds after a print: nobody waits twice for the browser. */
const KEPT_OPEN = 60_000;

/** So long a drawing may take: nobody else prints meanwhile. */
const PATIENCE_MS = 20_000;

const line = new Line(1);
let opened: Promise<Browser> | undefined;
let closing: ReturnType<typeof setTimeout> | undefined;

/** One after the other: ten people who print must not start ten browsers. */
export const printing = <Result>(
  { userId }: Pick<Caller, 'userId'>,
  patience: number,
  work: (browser: Browser) => Promise<Result>,
): Promise<Result> => line.run(userId, () => withBrowser(patience, work));

/** A page that needs neither scripts nor files. */
export const printMarkup = (caller: Pick<Caller, 'userId'>, markup: string): Promise<Buffer> =>
  printing(caller, PATIENCE_MS, async (browser) => {
    const context = await browser.newContext({ javaScriptEnabled: false, offline: true });
    try {
      const page = await context.newPage();
      await page.setContent(markup);
      return await page.pdf({ ...PAPER, landscape: true });
    } finally {
      await context.close();
    }
  });

export async function closePrinter(): Promise<void> {
  clearTimeout(closing);
  const browser = opened;
  opened = undefined;
  await (await browser?.catch(() => undefined))?.close();
}

async function withBrowser<Result>(patience: number, work: (browser: Browser) => Promise<Result>): Promise<Result> {
  clearTimeout(closing);
  opened ??= openBrowser();
  let isLate = false;
  const browser = await opened.catch((error: unknown) => {
    opened = undefined;
    throw error;
  });
  const clock = setTimeout(() => {
    isLate = true;
    void closePrinter();
  }, patience);
  try {
    return await work(browser);
  } catch (error) {
    // Perhaps it has crashed: the next print begins with a new one.
    await closePrinter();
    throw isLate ? invalid('This takes too long to print') : error;
  } finally {
    clearTimeout(clock);
    closing = setTimeout(() => void closePrinter(), KEPT_OPEN).unref();
  }
}

async function openBrowser(): Promise<Browser> {
  const executablePath = findChrome();
  if (!executablePath)
    throw new Refusal(501, 'PDFNOTAVAILABLE', 'Chromium is not installed on this machine, so nothing is printed');
  const { chromium } = await import('playwright');
  const args = ['--no-sandbox', '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE *.localhost'];
  // The backend closes it when it ends.
  return chromium.launch({ executablePath, args, handleSIGTERM: false, handleSIGINT: false });
}

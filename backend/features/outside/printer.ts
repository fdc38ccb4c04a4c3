/** The browsers that print. They reach nothing but this machine. */
import type { Browser } from 'playwright';
import { findChrome } from '../../../tools/chrome.mjs';
import type { Caller } from '../../backend';
import { invalid, Refusal } from '../../http/errors';
import { Line } from '../../work/line';

const MARGIN = '10mm';
export const PAPER = {
  format: 'A4',
  printBackground: true,
  margin: { top: MARGIN, bottom: MARGIN, left: MARGIN, right: MARGIN },
};

/** In milliseconds: a browser stays open so long after a print, so that the next one need not wait for it. */
const KEPT_OPEN = 60_000;
/** The longest time that the printing of drawings may take. */
const PATIENCE_MS = 20_000;

class Printer {
  private opened: Promise<Browser> | undefined;
  private closing: ReturnType<typeof setTimeout> | undefined;

  async print<Result>(patience: number, work: (browser: Browser) => Promise<Result>): Promise<Result> {
    clearTimeout(this.closing);
    this.opened ??= openBrowser();
    let isLate = false;
    let clock: ReturnType<typeof setTimeout> | undefined;
    try {
      const browser = await this.opened;
      clock = setTimeout(() => {
        isLate = true;
        void this.close();
      }, patience);
      return await work(browser);
    } catch (error) {
      // The browser may have crashed: the next print starts a new one.
      await this.close();
      throw isLate ? invalid('This takes too long to print') : error;
    } finally {
      clearTimeout(clock);
      this.closing = setTimeout(() => void this.close(), KEPT_OPEN).unref();
    }
  }

  async close(): Promise<void> {
    clearTimeout(this.closing);
    const browser = this.opened;
    this.opened = undefined;
    await (await browser?.catch(() => undefined))?.close();
  }
}

/** Two browsers: ten people who print must not start ten, and one who prints much must not hold up all others. */
const printers = [new Printer(), new Printer()];
const idle = [...printers];
const line = new Line(printers.length);

export const printing = <Result>(
  { userId }: Pick<Caller, 'userId'>,
  patience: number,
  work: (browser: Browser) => Promise<Result>,
): Promise<Result> =>
  line.run(userId, async () => {
    const printer = idle.pop()!;
    try {
      return await printer.print(patience, work);
    } finally {
      idle.push(printer);
    }
  });

/** Prints a page that needs neither scripts nor files. */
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

export const closePrinter = async (): Promise<void> => void (await Promise.all(printers.map((printer) => printer.close())));

async function openBrowser(): Promise<Browser> {
  const executablePath = findChrome();
  if (!executablePath)
    throw new Refusal(501, 'PDFNOTAVAILABLE', 'Chromium is not installed on this machine, so nothing is printed');
  const { chromium } = await import('playwright');
  const args = ['--no-sandbox', '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE *.localhost'];
  // The backend closes the browser itself when it ends.
  return chromium.launch({ executablePath, args, handleSIGTERM: false, handleSIGINT: false });
}

/** Browsers that draw for the backend: they print, and show films. They reach nothing but this machine. */
import type { Browser } from 'playwright';
import { findChrome } from '../../tools/chrome.mjs';
import { invalid, Refusal } from '../http/errors';
import { FairQueue } from './fair-queue';

/** In milliseconds: a browser stays open so long after its last work, so that the next one need not wait for it. */
const KEPT_OPEN = 60_000;

class OwnBrowser {
  private opened: Promise<Browser> | undefined;
  private closing: ReturnType<typeof setTimeout> | undefined;

  async run<Result>(patience: number, work: (browser: Browser) => Promise<Result>): Promise<Result> {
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
      // The browser may have crashed: the next work starts a new one.
      await this.close();
      throw isLate ? invalid('This takes too long') : error;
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

const all: OwnBrowser[] = [];

/** `lanes`: so many are open at the same time. Ten people who print must not start ten, and one who prints much must not hold up all others. */
export class OwnBrowsers {
  private readonly queue: FairQueue;
  private readonly idle: OwnBrowser[];

  constructor(lanes: number) {
    this.queue = new FairQueue(lanes);
    this.idle = Array.from({ length: lanes }, () => new OwnBrowser());
    all.push(...this.idle);
  }

  /** `patience` is in milliseconds. */
  run<Result>(patience: number, work: (browser: Browser) => Promise<Result>): Promise<Result> {
    return this.queue.run(async () => {
      const own = this.idle.pop()!;
      try {
        return await own.run(patience, work);
      } finally {
        this.idle.push(own);
      }
    });
  }
}

export const closeBrowsers = async (): Promise<void> => void (await Promise.all(all.map((browser) => browser.close())));

async function openBrowser(): Promise<Browser> {
  const executablePath = findChrome();
  if (!executablePath)
    throw new Refusal(501, 'PDFNOTAVAILABLE', 'Chromium is not installed on this machine, so nothing is printed');
  const { chromium } = await import('playwright');
  const args = ['--no-sandbox', '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE *.localhost'];
  // The backend closes the browser itself when it ends.
  return chromium.launch({ executablePath, args, handleSIGTERM: false, handleSIGINT: false });
}

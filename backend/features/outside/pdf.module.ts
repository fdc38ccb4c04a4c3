/** Prints pages of the client as one PDF. A browser does it, which reaches nothing but this machine. */
import { type PdfPage, printRoutes } from '@contract/prints';
import type { AddressInfo } from 'node:net';
import type { Browser, Page } from 'playwright';
import type { Backend, BackendModule, Caller } from '../../backend';
import { invalid, notFound } from '../../http/errors';
import { fileAddress } from '../../media/addresses';
import { FileStore } from '../../media/file-store';
import { checkShape } from '../../http/shapes';
import { closeBrowsers } from '../../work/own-browsers';
import { PAPER, printers, printMarkup } from './printer';

const MOST_PAGES = 200;
/** In seconds: the token of a printed page holds as long as printing may take. */
const TOKEN_LIFETIME = 10 * 60;
const PATIENCE = 60_000;
const QUIET = 500;

export const pdfModule: BackendModule = {
  name: 'pdf',
  start(backend) {
    backend.serve(printRoutes.pdf, async (body, { caller }) => {
      checkShape(body, { filename: 'text', files: 'records' });
      const { files } = body;
      if (!files.length || files.length > MOST_PAGES) throw invalid(`One to ${MOST_PAGES} pages are printed at once`);
      const pages = await Promise.all(files.map(async (file) => ({ ...file, url: await addressOf(backend, caller, file) })));
      return keep(backend, caller, Buffer.from(await printers.run(pages.length * PATIENCE, (browser) => print(browser, pages))));
    });
    backend.serve(printRoutes.drawings, async (body, { caller }) => {
      checkShape(body, { filename: 'text', svg: 'list' });
      const { svg } = body;
      if (!svg.length || svg.length > MOST_PAGES) throw invalid(`One to ${MOST_PAGES} pages are printed at once`);
      // Charts contain no such copies, and copies of copies could keep the browser busy without end.
      if (svg.some((drawing: unknown) => typeof drawing !== 'string' || /<(\w+:)?use\b/i.test(drawing)))
        throw invalid('A drawing holds no copies of its parts');
      const pages = svg.map((drawing) => `<section>${drawing}</section>`).join('');
      return keep(backend, caller, await printMarkup(`<!doctype html><meta charset="utf-8">${DRAWINGS}${pages}`));
    });
  },
  stop: closeBrowsers,
};

/** Each drawing fills a page. */
const DRAWINGS = `<style>
  body { margin: 0; font-family: Lato, sans-serif }
  section { break-after: page; height: 185mm }
  section:last-child { break-after: auto }
  section > svg { display: block; max-width: 100%; max-height: 100% }
</style>`;

async function keep({ settings }: Backend, caller: Caller, printed: Buffer): Promise<{ publicUrl: string }> {
  const stored = await new FileStore(settings.dataDir).keepForDay(caller, [printed], 'print.pdf');
  return { publicUrl: fileAddress(caller.tenantId, stored.name) };
}

/** The address of the page, with a token that opens this one mission for a short time. */
async function addressOf({ records, accounts, app }: Backend, caller: Caller, { url }: PdfPage): Promise<string> {
  const address = typeof url === 'string' && URL.canParse(url) ? new URL(url) : undefined;
  const [path, query] = address?.hash.split('?') ?? [];
  const given = new URLSearchParams(query);
  const id = given.get('id') ?? '';
  if (!address || path !== '#/missionviewer' || given.get('mode') !== 'pdf') throw invalid('This page is not printed');
  if (!records.get(caller, 'missions', id, { fields: ['_id'] })) throw notFound('There is no such mission');
  const token = await accounts.linkToken(caller, { collectionName: 'missions', id }, TOKEN_LIFETIME);
  const language = given.get('language');
  const wanted = new URLSearchParams({ mode: 'pdf', id, token, external: 'false', ...(language && { language }) });
  const { port } = app.server.address() as AddressInfo;
  // The first part of the host names the edition.
  const edition = /^[\w-]+/.exec(address.hostname)?.[0] ?? 'app';
  return `http://${edition}.localhost:${port}/?device=web#/missionviewer?${wanted}`;
}

async function print(browser: Browser, pages: PdfPage[]): Promise<Uint8Array> {
  const { PDFDocument } = await import('@cantoo/pdf-lib');
  const document = await PDFDocument.create();
  for (const page of pages) {
    const printed = await PDFDocument.load(await printPage(browser, page));
    for (const sheet of await document.copyPages(printed, printed.getPageIndices())) document.addPage(sheet);
  }
  return document.save();
}

/** Prints each page in a browser context of its own, since each has a token of its own. */
async function printPage(browser: Browser, { url, timezone, orientation }: PdfPage): Promise<Uint8Array> {
  const context = await browser.newContext({
    viewport: { width: 900, height: 1200 },
    reducedMotion: 'reduce',
    ...(isTimezone(timezone) && { timezoneId: timezone }),
  });
  try {
    const page = await context.newPage();
    const isQuiet = followRequests(page);
    await page.goto(url);
    // Not `waitForFunction`: the page runs no code from texts.
    const latest = Date.now() + PATIENCE;
    while (!(await page.evaluate('window.isPdfReady === true'))) {
      if (Date.now() > latest) throw new Error('The page to print does not get ready');
      await page.waitForTimeout(QUIET / 5);
    }
    const end = Date.now() + PATIENCE;
    do {
      // Else fields and pictures load only when somebody scrolls to them, and those in a field only after it.
      await page.evaluate("dispatchEvent(new Event('beforeprint'))");
      await page.waitForTimeout(QUIET / 5);
    } while (!isQuiet() && Date.now() < end);
    return await page.pdf({ ...PAPER, landscape: orientation === 'LANDSCAPE' });
  } finally {
    await context.close();
  }
}

/** Whether nothing has loaded for a while. */
function followRequests(page: Page): () => boolean {
  const underWay = new Set<unknown>();
  let last = Date.now();
  const ended = (request: unknown): void => {
    underWay.delete(request);
    last = Date.now();
  };
  page.on('request', (request) => underWay.add(request));
  page.on('requestfinished', ended);
  page.on('requestfailed', ended);
  return () => !underWay.size && Date.now() - last > QUIET;
}

function isTimezone(name: string | undefined): name is string {
  try {
    return Boolean(name && new Intl.DateTimeFormat('en', { timeZone: name }));
  } catch {
    return false;
  }
}

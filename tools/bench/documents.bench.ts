/** Documents: how soon their first page is shown, how much memory they leave occupied, and folders with many files. */
import { PDFDocument } from '@cantoo/pdf-lib';
import fastify from 'fastify';
import { copyFile, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Page, chromium } from 'playwright';
import { sendFile } from '../../backend/media/send-file';
import { startBackend } from '../../e2e/backend';
import { knowUser } from '../../e2e/known-user';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';
import { type WorkPage, openPage } from './page';

/**
 * Long enough to be the document of 200 pages in the first comparison. The path is relative, so
 * the bench has to be started in the root of the repository.
 */
const HANDBOOK = 'backend/seed/files/demo-handbook.pdf';

/** The handbook with its first pages only. */
async function shortened(pages: number): Promise<Buffer> {
  // A page belongs to the document that holds it, so copyPages first clones the pages into the new
  // document and addPage then appends them. For 3 pages, the zero-based indexes are 0, 1 and 2.
  const [whole, part] = [await PDFDocument.load(await readFile(HANDBOOK)), await PDFDocument.create()];
  const numbers = Array.from({ length: pages }, (_, number) => number);
  for (const page of await part.copyPages(whole, numbers)) part.addPage(page);
  return Buffer.from(await part.save());
}

/** Serves the whole handbook and a short version in the way the backend sends files: in the parts that the browser asks for. */
async function serveFiles() {
  // Both files are in a temporary folder of their own before the server listens, so the first
  // request finds them. The onClose hook removes the folder, which makes closing the server the
  // caller's duty.
  const folder = await mkdtemp(join(tmpdir(), 'documents-'));
  await copyFile(HANDBOOK, join(folder, 'long.pdf'));
  await writeFile(join(folder, 'short.pdf'), await shortened(3));
  const server = fastify();
  server.get<{ Params: { name: string } }>('/:name', (request, reply) => {
    // The bench page has another origin than this server. The second header lets its scripts read
    // headers such as Content-Range, which a PDF viewer needs to load a file in parts.
    void reply.headers({ 'access-control-allow-origin': '*', 'access-control-expose-headers': '*' });
    return sendFile(request, reply, join(folder, request.params.name), 'application/pdf');
  });
  server.addHook('onClose', () => rm(folder, { recursive: true }));
  // Without a port, listen takes a free one and answers the address. The slash is added because
  // the page appends just the file name, as in long.pdf.
  return { server, address: `${await server.listen()}/` };
}

export default async function (compare: Compare): Promise<void> {
  const work = await openPage('documents');
  const { tab, timed, close } = work;
  const files = await serveFiles();
  await tab.context().grantPermissions(['local-network-access']);
  // The function runs in the browser and cannot see variables from here, so the address goes in as
  // an argument. The page reads it when it opens a document, so this must come before long and
  // short are timed.
  await tab.evaluate((address) => Object.assign(window, { filesAt: address }), files.address);
  await tab.route('**/pdf.worker', (route) =>
    route.fulfill({ path: 'node_modules/pdfjs-dist/legacy/build/pdf.worker.min.mjs', contentType: 'text/javascript' }),
  );
  await tab.route('**/cloudinary/**', (route) =>
    route.fulfill({ body: '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 3"/>', contentType: 'image/svg+xml' }),
  );
  await compare('The first of 200 pages, against the first of 3', timed('long'), timed('short'), { atMost: 1.5 });
  // Comes before the scrolling, so that the 200 photos are in neither of the two memory figures.
  await compareMemory(compare, work);
  await compare('A frame while 200 photos are scrolled, of 55 a second', timed('scroll'), () => 1000 / 55, { atMost: 1 });
  // Both sums are about pictures that the scrolling has brought into view. Before scroll has run
  // there are no tiles, and both would be 0.
  const [asked, shown] = [timed('widthAsked'), timed('widthShown')];
  await compare('The width of their pictures, against that of their places', asked, shown, { atMost: 1.01, rounds: 1 });
  await close();
  await files.server.close();
  await compareFolders(compare);
}

/**
 * Reads the heap after 3 openings and again after 27 more. What is loaded once and kept is already
 * in the first figure, so growth beyond it points to closed documents that are still held. Both
 * figures are taken beforehand, and compare merely receives them.
 */
async function compareMemory(compare: Compare, { tab, timed }: WorkPage): Promise<void> {
  const devtools = await tab.context().newCDPSession(tab);
  const used = async (): Promise<number> => {
    // Without a collection first, the figure would include closed viewers that are just waiting to
    // be freed.
    await devtools.send('HeapProfiler.collectGarbage');
    return (await devtools.send('Runtime.getHeapUsage')).usedSize;
  };
  await timed('openTimes', 3)();
  const few = await used();
  await timed('openTimes', 27)();
  const many = await used();
  await compare(
    'The memory after 30 documents, against that after 3',
    () => many,
    () => few,
    { atMost: 1.2, rounds: 1 },
  );
}

/** Compares how long folders take from the tap on them to their first files. */
async function compareFolders(compare: Compare): Promise<void> {
  const backend = await startBackend();
  const base = backend.addressOf('tolvarin');
  const token = await backend.signIn('office@marigold.example');
  const create = (collection: string, records: object[]) =>
    // Node cannot resolve the host names of the editions, such as `tolvarin.localhost`.
    fetch(`http://localhost:${new URL(base).port}/api/${collection}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
      body: JSON.stringify(records),
    });
  const folders = { 'A few': 50, 'Very many': 5000 };
  for (const [at, [name, count]] of Object.entries(folders).entries()) {
    // Padding gives an id of 24 hexadecimal digits: 23 times f, then 0 for the small folder or 1
    // for the large one. The files below refer to their folder by it.
    const folder = `${at}`.padStart(24, 'f');
    await create('folders', [{ _id: folder, name }]);
    const files = Array.from({ length: count }, (_, number) => ({
      _filename: `${name} ${number}.pdf`,
      folder,
      origin: 'document',
    }));
    await create('files', files);
  }
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, hasTouch: true });
  // An init script runs only in pages loaded after it was added, so this has to stand before goto.
  await page.addInitScript(knowUser, token);
  await page.goto(`${base}/?device=phone#/login/${token}?returnUrl=menu/documents`);
  const open = (name: string) => () => timeToOpen(page, name);
  await compare('A folder of 5,000 files, against one of 50', open('Very many'), open('A few'), { atMost: 1.3 });
  await browser.close();
  await backend.stop();
}

/**
 * Waits for the folder's name before the clock starts, so loading the list is not counted. Exact
 * matching keeps "A few" from also finding "A few 0.pdf". Closing the folder and waiting until its
 * page is gone is not timed, but the next round needs it to start from the list again.
 */
async function timeToOpen(page: Page, name: string): Promise<number> {
  const folder = page.getByText(name, { exact: true }).first();
  await folder.waitFor();
  const start = performance.now();
  await folder.click();
  await page.getByText(`${name} 0.pdf`, { exact: true }).waitFor();
  const took = performance.now() - start;
  const detail = page.locator('documents-detail-page');
  await detail.getByRole('button', { name: 'Close' }).click();
  await detail.waitFor({ state: 'detached' });
  return took;
}

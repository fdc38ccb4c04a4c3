/** A record's form in its dialog, compared with the form alone: how soon it is ready, and what closed dialogs leave in the memory. */
import { type Page, chromium } from 'playwright';
import { startBackend } from '../../e2e/backend';
import { knowUser } from '../../e2e/known-user';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';
import { slowDown } from './page';

const FIELDS = 60;
/**
 * Milliseconds in which a dialog should be ready, used as the yardstick on the fast and on the
 * slowed page.
 */
const BUDGET = 300;
const OPENINGS = 100;

/**
 * Runs in the client. The dialog is opened in the client's usual way; the form alone has the same fields in a box of the
 * same size.
 */
const WORKS = `
  const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  const TYPES = ['text', 'selectbuttons', 'number', 'email'];
  const pages = () => [{ title: 'Item', items: Array.from({ length: ${FIELDS} }, (_, index) => (
    { name: 'f' + index, title: 'Field ' + index, type: TYPES[index % 4], values: ['Yes', 'No'], required: index % 2 === 0 }
  )) }];
  const loaded = () => new Promise((resolve) => addEventListener('formHasLoaded', resolve, { once: true, capture: true }));
  const closed = async () => { while (document.querySelector('app-form-dynamic-dialog-page')) await nextFrame(); };
  window.openDialog = async () => {
    const start = performance.now();
    const isLoaded = loaded();
    utils.showFormDynamic({ options: { slides: pages(), width: 840 } });
    await isLoaded;
    await nextFrame();
    const time = performance.now() - start;
    await document.querySelector('app-form-dynamic-dialog-page').componentInstance.closeModal();
    await closed();
    return time;
  };
  window.openForm = async () => {
    const box = document.querySelector('app-root').appendChild(document.createElement('div'));
    box.style.cssText = 'position:fixed;inset:60px 200px;z-index:1000;background:white';
    const start = performance.now();
    const isLoaded = loaded();
    box.append(Object.assign(document.createElement('zux-form-dynamic'), { slides: pages(), data: {}, showRecap: false, focusForm: true }));
    await isLoaded;
    await nextFrame();
    const time = performance.now() - start;
    box.remove();
    return time;
  };`;

/**
 * Counts the nodes and listeners that the browser still keeps, including nodes that have left the
 * document but are held by a script. That is how a closed dialog that was not released shows up.
 */
async function counters(page: Page): Promise<{ nodes: number; listeners: number }> {
  const devtools = await page.context().newCDPSession(page);
  // Repeated because objects freed in one pass can let go of others that only a later pass
  // collects.
  for (let time = 0; time < 3; time++) await devtools.send('HeapProfiler.collectGarbage');
  const { nodes, jsEventListeners: listeners } = await devtools.send('Memory.getDOMCounters');
  await devtools.detach();
  return { nodes, listeners };
}

export default async function (compare: Compare): Promise<void> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  // The base URL lets the goto below name just a path.
  const page = await (await browser.newContext({ baseURL: backend.addressOf('tolvarin') })).newPage();
  const token = await backend.signIn('admin@marigold.example');
  // Nobody needs the walkthrough here.
  await page.addInitScript(knowUser, token);
  await page.goto(`/?device=web#/login/${token}`);
  // The hash is changed only once the sign-in has reached the menu. Earlier, the sign-in's own
  // navigation could come later and replace it.
  await page.waitForURL(/#\/menu/);
  await page.locator('zux-side-menu').waitFor();
  // A new hash changes the view without loading the document again, so the client stays signed in.
  await page.evaluate(() => (location.hash = '#/menu/records/contacts'));
  // This dialog is opened only for its component, from which the services are taken below.
  await page.getByRole('button', { name: 'New', exact: true }).click();
  await page.getByLabel('First name').waitFor();
  // Every page of the client has its services: take them from the open dialog.
  await page.evaluate(`(async () => {
    const { componentInstance } = document.querySelector('app-form-dynamic-dialog-page');
    window.utils = componentInstance.utils;
    await componentInstance.closeModal();
  })()`);
  // Added after the services are stored on the window, as openDialog calls utils from there.
  // Loading the page again would lose both.
  await page.addScriptTag({ content: WORKS });
  // The name becomes source text, such as openDialog(), and evaluate waits for the promise and
  // answers its milliseconds.
  const timed = (work: string) => () => page.evaluate<number>(`${work}()`);

  // The first openings load code and fill caches that stay for good. Five unmeasured ones keep
  // these out of the comparison.
  for (let time = 0; time < 5; time++) await timed('openDialog')();
  const before = await counters(page);
  for (let time = 0; time < OPENINGS; time++) await timed('openDialog')();
  const after = await counters(page);
  // The counts are fixed by now, so one round is enough. With 10,000 nodes before, a factor of
  // 1.02 leaves room for 10,200, or two for each of the 100 openings.
  const rounds = { rounds: 1, atMost: 1.02 };
  await compare(
    `Elements after ${OPENINGS} openings, against before`,
    async () => after.nodes,
    async () => before.nodes,
    rounds,
  );
  await compare(
    `Listeners after ${OPENINGS} openings, against before`,
    async () => after.listeners,
    async () => before.listeners,
    rounds,
  );

  await compare(`A dialog with ${FIELDS} fields, of 300 ms`, timed('openDialog'), () => BUDGET, { atMost: 1 });
  // Acts on the page from here on, so the counts and the first time limit above are taken at full
  // speed.
  await slowDown(page);
  await compare(`A dialog with ${FIELDS} fields, against the form alone`, timed('openDialog'), timed('openForm'));
  await compare(`A dialog with ${FIELDS} fields on a simple device, of 300 ms`, timed('openDialog'), () => BUDGET);
  await browser.close();
  await backend.stop();
}

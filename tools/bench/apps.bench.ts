/**
 * How soon a page of thirty tiles shows its content on a phone four times slower than this machine, compared with the
 * slowest of its requests. Every request takes half a second, as in a weak network. Also how soon a new tile appears while
 * somebody designs an app.
 */
import { type Browser, type Page, chromium } from 'playwright';
import { type RunningBackend, startBackend } from '../../e2e/backend';
import { knowUser } from '../../e2e/known-user';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';

const USER = 'store@marigold.example';
/**
 * Milliseconds for which a request to the API is held back before it goes on to the backend.
 */
const NETWORK = 500;
const SLOWER = 4;

export default async function (compare: Compare): Promise<void> {
  const backend = await startBackend();
  // The app has to exist before the first page opens, because `open` waits for the button that
  // bears its name.
  await addApp(backend);
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  // `open` writes this and the yardstick reads it, so the yardstick stands at 0 until `open` has
  // run once.
  let slowest = 0;
  const open = async (): Promise<number> => {
    // A context of its own starts with empty storage and an empty cache, so no round profits from
    // the one before.
    const page = await (await browser.newContext({ viewport: { width: 390, height: 844 } })).newPage();
    const token = await backend.signIn(USER);
    await page.addInitScript(knowUser, token);
    await page.goto(`${backend.addressOf('tolvarin')}/?device=phone#/login/${token}?returnUrl=menu/home`);
    await page.getByRole('button', { name: 'Thirty' }).waitFor();
    // The start of the client has to be over before the network and the processor are slowed down.
    // Otherwise its late requests would mix with those that the opened page sends.
    await untilQuiet(page);
    // A request may still be held back when the context closes. Continuing it then fails, and the
    // `catch` keeps that from ending the whole run.
    await page.route('**/api/**', (route) => setTimeout(() => void route.continue().catch(() => undefined), NETWORK));
    await (await page.context().newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
    const opened = await page.evaluate<{ time: number; slowest: number }>(OPEN);
    // The parentheses are needed: a statement that begins with a brace would be read as a block.
    ({ slowest } = opened);
    await page.context().close();
    return opened.time;
  };
  await compare('A page of thirty tiles, against its slowest request', open, () => slowest, { atMost: 1.5, rounds: 5 });
  await compare(
    'A new tile in an app of 300 tiles, against one of 10',
    () => addTile(browser, backend, 20, 15),
    () => addTile(browser, backend, 3, 3),
    {
      atMost: 1.5,
      rounds: 3,
    },
  );
  await browser.close();
  await backend.stop();
}

/** Runs in the page: adds a tile, and answers the milliseconds until it appears both in the author's list and in the preview. */
const ADD = `(async () => {
  const count = () => document.querySelectorAll('app-entry-list li').length + document.querySelectorAll('app-tiles app-update-banner').length;
  const before = count();
  const palette = document.querySelector('zux-form-creator-field-selector').renderRoot;
  const start = performance.now();
  [...palette.querySelectorAll('.tools button')].find((button) => button.ariaLabel.endsWith('Notice of updates')).click();
  while (count() < before + 2) await new Promise((next) => requestAnimationFrame(next));
  return performance.now() - start;
})()`;

/**
 * Stores an app with `pageCount` pages of `tileCount` tiles, opens its first page in the app
 * creator as an administrator, and times new tiles there with `ADD`. Each run stores one more app
 * under the same title, so the grid may show several: `first()` picks one, where Playwright would
 * otherwise refuse to click an ambiguous match.
 */
async function addTile(browser: Browser, backend: RunningBackend, pageCount: number, tileCount: number): Promise<number> {
  const title = `App of ${pageCount}`;
  const tiles = Array.from({ length: tileCount }, (_, at) => ({
    type: 'page',
    page: { name: 'home' },
    layout: 'layout6x3',
    _id: `${at}`,
    title: `Tile ${at}`,
  }));
  // The number of the page goes in front of the tile's id, so that ids stay unique within the app:
  // tile 7 of page 3 becomes `3/7`.
  const pages = Array.from({ length: pageCount }, (_, at) => ({
    _id: `${title}/${at}`,
    text: `Page ${at}`,
    icon: 'store',
    tiles: tiles.map((tile) => ({ ...tile, _id: `${at}/${tile._id}` })),
  }));
  await post(backend, 'customapps', { title, pages });
  const page = await (await browser.newContext({ viewport: { width: 1440, height: 900 } })).newPage();
  const token = await backend.signIn('admin@marigold.example');
  await page.addInitScript(knowUser, token);
  await page.goto(`${backend.addressOf('tolvarin')}/#/login/${token}?returnUrl=menu/activity`);
  await untilQuiet(page);
  await page.locator('zux-side-menu').locator('button.account').first().click();
  await page.getByText('Configuration', { exact: true }).click();
  await page.locator('app-configuration-page zux-side-menu').getByText('App creator', { exact: true }).click();
  await page.locator('app-customapps-page app-grid').getByText(title, { exact: true }).first().click();
  await page.locator('app-entry-list').getByText('Page 0', { exact: true }).click();
  await page.locator('app-tiles zux-tile').first().waitFor();
  await untilQuiet(page);
  // Slowed down only now, so that the way through the menus stays quick and just the new tiles are
  // measured at phone speed.
  await (await page.context().newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
  // The first tile warms the page up, and its time is dropped. The runs follow one another,
  // because `ADD` counts the elements before and after and would mistake the tile of a parallel
  // run for its own.
  await page.evaluate(ADD);
  const times = [await page.evaluate<number>(ADD), await page.evaluate<number>(ADD), await page.evaluate<number>(ADD)];
  await page.context().close();
  // The median of three, so that one slow run does not decide: 90, 35 and 40 ms give 40. The
  // comparison function matters, because `sort` would otherwise compare the numbers as text.
  return times.sort((one, other) => one - other)[1] ?? 0;
}

async function post(backend: RunningBackend, collection: string, record: object): Promise<void> {
  // Takes just the port from the backend's address and calls it as plain `localhost`, since this
  // request comes from Node and not from the browser.
  const address = `http://localhost:${new URL(backend.addressOf('tolvarin')).port}/api/${collection}`;
  const headers = {
    'Content-Type': 'application/json',
    Authorization: `Bearer ${await backend.signIn('admin@marigold.example')}`,
  };
  // `fetch` does not fail on an error status, so a rejected record has to be turned into an error
  // here, with the backend's answer as its text.
  const answer = await fetch(address, { method: 'POST', headers, body: JSON.stringify(record) });
  if (!answer.ok) throw new Error(await answer.text());
}

/** Runs in the page: opens the app, and waits until all lists on the screen have their rows. */
const OPEN = `(async () => {
  // The browser remembers only 250 requests.
  performance.clearResourceTimings();
  const start = performance.now();
  const isFilled = ({ items, isLoading, renderRoot }) => items && !isLoading && renderRoot.querySelector('.entry');
  document.querySelector('zux-mobile-tabbar').shadowRoot.querySelector('button').click();
  for (;;) {
    // Only the first two lists fit on the screen. Finding out which are visible would take longer than drawing them.
    const lists = [...document.querySelectorAll('app-tiles zux-grid')].slice(0, 2);
    if (lists.length && lists.every(isFilled)) {
      const calls = performance.getEntriesByType('resource').filter(({ name }) => name.includes('/api/custommodelinstances'));
      return { time: performance.now() - start, slowest: Math.max(...calls.map(({ duration }) => duration)) };
    }
    await new Promise((next) => requestAnimationFrame(next));
  }
})()`;

async function untilQuiet(page: Page): Promise<void> {
  // Three seconds without a new request count as quiet, so this takes at least that long. The
  // start of a request counts, not its end: one that begins after 2.9 s starts the waiting afresh.
  let last = Date.now();
  page.on('request', () => (last = Date.now()));
  while (Date.now() - last < 3000) await new Promise((next) => setTimeout(next, 100));
}

/** Creates an app with ten lists and twenty tiles that lead to other pages. */
async function addApp(backend: RunningBackend): Promise<void> {
  const address = `http://localhost:${new URL(backend.addressOf('tolvarin')).port}/api`;
  const headers = {
    'Content-Type': 'application/json',
    Authorization: `Bearer ${await backend.signIn('admin@marigold.example')}`,
  };
  // The list tiles carry the record of their dataset, so it is looked up by name first. The filter
  // is JSON and has to be encoded to fit into the address.
  const [dataset] = (await (
    await fetch(`${address}/custommodels?filter=${encodeURIComponent('{"where":{"name":"appdeliveries"}}')}`, { headers })
  ).json()) as { _id: string; name: string }[];
  // Every third tile is a list, beginning with tile 0. The first two lists are therefore tiles 0
  // and 3, near the top of the page, and these are the ones that `OPEN` waits for.
  const tiles = Array.from({ length: 30 }, (_, at) =>
    at % 3
      ? { _id: `tile ${at}`, type: 'page', title: `Tile ${at}`, page: { name: 'home' }, layout: 'layout6x3', icon: 'store' }
      : { _id: `tile ${at}`, type: 'dataset', title: `List ${at}`, customModel: dataset, isFramed: true },
  );
  const app = { title: 'Thirty', isActive: true, pages: [{ _id: 'thirty', text: 'Thirty', icon: 'store', tiles }] };
  const answer = await fetch(`${address}/customapps`, { method: 'POST', headers, body: JSON.stringify(app) });
  if (!answer.ok) throw new Error(await answer.text());
}

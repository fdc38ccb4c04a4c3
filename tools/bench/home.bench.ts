/** The phone's home page: how soon it shows rows with twelve widgets compared with one, and how much code it adds to the download. */
import { type Browser, type Page, chromium } from 'playwright';
import { type RunningBackend, startBackend } from '../../e2e/backend';
import { scriptWeight } from '../../e2e/weight';
import { knowUser } from '../../e2e/known-user';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';

const USER = 'region@marigold.example';
/**
 * Stands first in both settings that are compared, so the same widget is timed with the others and
 * without them.
 */
const FIRST = 'MISSIONPLURAL';
/** Together with `FIRST` these are twelve widgets. */
const OTHERS = [
  ...['TODOPLURAL', 'MYTASKS', 'TOVALIDATE', 'TOVALIDATEVISIT', 'REQUESTRECEIVEDS', 'REQUESTRAISEDS', 'POLLS'],
  ...['LOCATIONPLURAL', 'CONTACTS', 'NOTES', 'PHOTOS'],
];
/**
 * Widgets that are not shown in either setting. They are named only so that `openPage` can list
 * them as inactive.
 */
const MORE = ['PROJECTS', 'INVENTORY', 'STARTREQUEST'];
const WEIGHT_BUDGET = 60_000;

/** Runs in the page before the client: notes when the first list has its rows, and when all lists have theirs. */
const WATCH = `
  const isFilled = (grid) => {
    const { items, isLoading, renderRoot } = grid;
    if (!items || isLoading || renderRoot.querySelector('zux-card-placeholder')) return false;
    return !items.length || renderRoot.querySelector('.entry');
  };
  const when = async (isTrue) => {
    while (!isTrue()) await new Promise((next) => requestAnimationFrame(next));
    return performance.now();
  };
  const gridsOf = (places) => [...document.querySelectorAll(places)].map((place) => place.querySelector('zux-grid'));
  const areFilled = (grids) => grids.length > 0 && grids.every((grid) => grid && isFilled(grid));
  window.firstRows = when(() => areFilled(gridsOf('app-home-widget, missions-page').slice(0, 1)));
  // The chats' widget shows pictures of people, not a list.
  window.settled = when(() => areFilled(gridsOf('app-home-widget:not(:has(app-chat-wizard))')));`;

export default async function (compare: Compare): Promise<void> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  // Makes a work for `compare`. Each run opens a page in a browser context of its own and closes
  // it after the figure is taken, so no run profits from what an earlier one has cached.
  const open =
    (shown: string[], figure: (page: Page) => Promise<number>, path = 'home') =>
    async () => {
      const page = await openPage(browser, backend, path, shown);
      const answer = await figure(page);
      await page.context().close();
      return answer;
    };
  // `WATCH` leaves promises on the window, and `evaluate` waits for them. Their times count from
  // the start of the page's navigation, so loading and login are included on both sides.
  const firstRows = (page: Page) => page.evaluate<number>('firstRows');
  const settled = (page: Page) => page.evaluate<number>('settled');
  // The scripts are weighed only once the first rows stand; asked earlier, the figure would miss
  // code that is still loading.
  const weightOfRows = (page: Page) => firstRows(page).then(() => scriptWeight(page));

  const [all, alone] = [[FIRST, ...OTHERS], [FIRST]];
  await compare('Rows of the first of twelve widgets, against it alone', open(all, firstRows), open(alone, firstRows), {
    atMost: 1.3,
    rounds: 5,
  });
  await compare('Twelve widgets with all their rows, against one', open(all, settled), open(alone, settled), {
    atMost: 2,
    rounds: 5,
  });
  // The list's own page with the same user and the same widgets set, so that the code which both
  // pages need cancels out. If home came to 250,000 and the list to 200,000, the 50,000 between
  // them would be held against the budget.
  const ofList = open(all, weightOfRows, 'missions');
  await compare(
    'What home adds to the scripts of a list until its first row, of 60 kB',
    async () => (await open(all, weightOfRows)()) - (await ofList()),
    () => WEIGHT_BUDGET,
    { atMost: 1, rounds: 1 },
  );
  await browser.close();
  await backend.stop();
}

/**
 * Stores the choice of widgets in the user's record before the client starts. The backend outlives
 * the runs, so each run writes the choice again instead of relying on the last one.
 */
async function openPage(browser: Browser, backend: RunningBackend, path: string, shown: string[]): Promise<Page> {
  const address = backend.addressOf('tolvarin');
  const token = await backend.signIn(USER);
  // The user's id is in the middle one of the token's three parts, which is JSON in base64url.
  // Without that part the empty text fails in `JSON.parse`.
  const { _id } = JSON.parse(Buffer.from(token.split('.')[1] ?? '', 'base64url').toString()) as { _id: string };
  // Active and inactive together name all fifteen widgets: with one shown, fourteen are listed as
  // hidden.
  const hidden = [FIRST, ...OTHERS, ...MORE].filter((name) => !shown.includes(name));
  const answer = await fetch(`http://localhost:${new URL(address).port}/api/user/${_id}`, {
    method: 'PATCH',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
    body: JSON.stringify({ _id, homeWidgets: { active: shown, inactive: hidden } }),
  });
  if (!answer.ok) throw new Error(await answer.text());
  const page = await (await browser.newContext({ viewport: { width: 390, height: 844 } })).newPage();
  // Init scripts run only in documents loaded after they were added, so all of them have to come
  // before `goto`.
  await page.addInitScript(knowUser, token);
  await page.addInitScript({ content: WATCH });
  // Keep the client from loading code for other pages while it is idle.
  await page.addInitScript(() => (window.requestIdleCallback = () => 0));
  await page.goto(`${address}/?device=phone#/login/${token}?returnUrl=menu/${path}`);
  return page;
}

/** A challenge with thousands of participants: how long opening it and reporting another sale take. */
import { type Page, chromium } from 'playwright';
import { type RunningBackend, startBackend } from '../../e2e/backend';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';

const PEOPLE = 2000;
const LINES = 50_000;
const DAY = 86_400_000;

type Api = <Answer = { _id: string }>(path: string, body: unknown) => Promise<Answer>;

export default async function (compare: Compare): Promise<void> {
  const backend = await startBackend();
  const token = await backend.signIn('office@quill.example');
  const api = apiOf(backend, token);
  const users = await api<{ _id: string }[]>('user/query', { where: {}, fields: ['_id'], limit: 20, order: ['_id'] });
  // Up to twenty participants are real users. The others get made-up ids of 24 hexadecimal digits:
  // number 20 is 14 in hexadecimal, with 22 times "a" before it.
  const people = Array.from({ length: PEOPLE }, (_, at) => users[at]?._id ?? at.toString(16).padStart(24, 'a'));
  // `large` and `young` have the same people and differ only in their sales, which isolates the
  // effect of the sales on reporting one more. `plain` has twenty people and no sales, as the
  // yardstick for opening.
  const [large, young, plain] = [
    await makeIncentive(api, 'Large', people, LINES),
    await makeIncentive(api, 'Young', people, 100),
    await makeIncentive(api, 'Plain', people.slice(0, 20), 0),
  ];

  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const context = await browser.newContext({ baseURL: backend.addressOf('quelm'), viewport: { width: 1280, height: 800 } });
  const page = await context.newPage();
  await page.goto(`/?device=web#/login/${token}?returnUrl=menu/incentives`);
  // Waits until the list is shown, so that login and the first loading stay out of the first run.
  await page.getByText('Large', { exact: true }).waitFor();
  await compare(
    'An incentive of 2,000 people and 50,000 sales until its ranking stands, against a record with a list of 20',
    () => openIncentive(page, large.id),
    () => openIncentive(page, plain.id),
    { atMost: 1.5, rounds: 9 },
  );
  // The browser goes first, so that no open page keeps the machine or the backend busy while
  // single sales are timed.
  await browser.close();
  await compare('One more sale among 50,000, against one among 100', () => large.report(), () => young.report(), { atMost: 1.2, rounds: 60 }); // prettier-ignore
  await backend.stop();
}

/**
 * Makes a function that posts as the signed-in user. A refused request throws with the backend's
 * text, so no measurement goes on with data that is missing.
 */
function apiOf(backend: RunningBackend, token: string): Api {
  const { port } = new URL(backend.addressOf('quelm'));
  return async (path, body) => {
    const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` };
    const answer = await fetch(`http://localhost:${port}/api/${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
    if (!answer.ok) throw new Error(await answer.text());
    return (await answer.json()) as never;
  };
}

async function makeIncentive(api: Api, title: string, people: string[], lines: number) {
  const [product] = await api<{ _id: string }[]>('products/query', { where: {}, limit: 1 });
  const productRef = product!._id;
  // From yesterday until tomorrow, so the challenge is running while it is measured. The sales
  // carry the same period.
  const period = { startDate: new Date(Date.now() - DAY), endDate: new Date(Date.now() + DAY) };
  const participants = people.map((participantRef) => ({ participantRef }));
  const rules = { type: 'competition', partType: 'individual', winners: 3, unit: 'pieces', products: [{ productRef }] };
  const { _id: id } = await api('incentives', { title, ...period, ...rules, participants });
  // Shared by the first sales and by `report`, so later reports go on with the next person. Among
  // 2,000 people, 50,000 sales give 25 to each; after 100 sales the next one is for `people[100]`.
  let number = 0;
  const next = () => ({ incentiveRef: id, participantRef: people[number++ % people.length], productRef, ...period, value: 1 });
  // Sends at most 5,000 sales in one request: 50,000 take ten requests, 100 take one, and 0 take
  // none.
  for (let left = lines; left > 0; left -= 5000) await api('incentivesKpi', Array.from({ length: Math.min(left, 5000) }, next));
  return { id, report: () => api('incentivesKpi', next()) };
}

/** Milliseconds from opening the challenge's address until the first places of the ranking are shown. */
async function openIncentive(page: Page, id: string): Promise<number> {
  // Goes back to the list and waits until the detail page is gone, so each run opens the challenge
  // from the same place, even when the same one is opened twice.
  await page.evaluate(() => (location.hash = '#/menu/incentives'));
  await page.locator('incentive-detail-page').waitFor({ state: 'detached' });
  // The clock runs within the page, which keeps the exchange between test and browser out of the
  // figure.
  const time = await page.evaluate(async (id) => {
    const start = performance.now();
    location.hash = `#/menu/incentive?id=${id}`;
    for (;;) {
      // The page still shows the challenge that was opened before.
      const detail = document.querySelector<HTMLElement & { incentive?: { _id: string } }>('zux-incentive-detail');
      const isRanked = detail?.querySelector('zux-grid')?.shadowRoot?.querySelector('zux-entity');
      // The id alone is not enough, as the challenge may be there before its ranking has a row.
      if (detail?.incentive?._id === id && isRanked) break;
      await new Promise((drawn) => requestAnimationFrame(drawn));
    }
    return performance.now() - start;
  }, id);
  return time;
}

/**
 * Lists of stores with the user's last visit and open missions: how quickly the client shows them, and the backend finds
 * them among many.
 */
import { type Browser, type Route, chromium } from 'playwright';
import { startBackend } from '../../e2e/backend';
import { acl, startTestBackend } from '../../backend/testing/test-backend';
import { rankedStores } from '../../src/features/analytics/stores/store-pipelines';
import { storePipeline } from '../../src/core/services/locations/store-pipelines';
import type { EntityBase, PipelineStage } from '../../src/contract/wire';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';

const STORES_SHOWN = 60;
const STORES = 3000;
const MISSIONS = 50_000;
const DAY = 86_400_000;

export default async function (compare: Compare): Promise<void> {
  // Runs to its end first, so that its browser and backend are stopped before the database
  // comparisons begin.
  await compareInClient(compare);
  const backend = await startTestBackend();
  const records = { locationtypes: [type], locations: stores(), missions: missions() };
  await backend.fill(records);
  // The same user makes the requests and is the viewer for whom the pipelines are built.
  const user = backend.caller('seller');
  const viewer = { userId: user.userId, groups: user.groups, isAdmin: false };
  // The centre is the position of `store0`, and the positions of the other stores spread out from
  // there.
  const around = [[{ field: '_geoloc', operator: { _id: 'nearSphere' }, value: [4.84, 45.76], max: 400_000 }]];
  const pipeline = storePipeline(around, () => viewer);
  const read = async (options: unknown[]) => {
    const params = { collectionName: 'locations', where: {}, options, includeCount: false, subQuery: [] };
    const { status, body } = await backend.call('seller', 'POST', '/api/businesslogic/aggregateQuery', { params });
    // Both pipelines must answer a full page of 21 stores. An error or a short page would
    // otherwise count as a quick answer.
    if (status !== 200 || body.data.length !== 21) throw new Error(`${status}: ${JSON.stringify(body).slice(0, 300)}`);
  };
  // Prepared outside the comparison, so that the baseline measures parsing alone.
  const json = JSON.stringify(records.missions);

  // The limit means 150 ms: it was set on a machine that reads the missions as JSON in about 60 ms.
  await compare(
    'The nearest 21 of 3,000 stores with 50,000 missions, against reading these as JSON',
    () => read(pipeline(0, 21, [], null, [])),
    () => void JSON.parse(json),
    { atMost: 2.5 },
  );
  // This list and the plain one below are both called with 42 and 21, so that they differ in their
  // order and figures, not in the part that they read.
  const ranked = rankedStores('sales', true, 0, true, user.userId);
  const sorted = storePipeline(null, () => viewer);
  await compare(
    'A page of 3,000 stores by one of their figures, against the plain list by its titles',
    () => read(ranked(42, 21)),
    () => read(sorted(42, 21, [{ colId: 'title', sort: 'asc' }], null, [])),
    { atMost: 2 },
  );
  await backend.stop();
}

/** Compares opening the list of 60 stores with everything that it shows about them, and with the stored records only. */
async function compareInClient(compare: Compare): Promise<void> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  // The token is part of the address, so each new browser context signs in by opening it.
  const address = `${backend.addressOf('tolvarin')}/?device=web#/login/${await backend.signIn('office@marigold.example')}`;
  await compare(
    '60 stores with distance and last visit, against the plain list',
    () => openList(browser, address, () => true),
    () => openList(browser, address, (stage) => !isOfMissions(stage)),
    { atMost: 1.5, rounds: 5 },
  );
  await browser.close();
  await backend.stop();
}

/**
 * A stage counts as one of missions when either name occurs anywhere in its JSON, however deeply
 * nested and whether as a key or within a value. The plain list leaves out these stages.
 */
const OF_MISSIONS = ['lastVisit', 'availableMissions'];
const isOfMissions = (stage: PipelineStage): boolean => OF_MISSIONS.some((name) => JSON.stringify(stage).includes(name));

/**
 * Answers the milliseconds from the change of route until the first store card is visible. Each
 * call has its own browser context, so no cache or session carries over from the call before.
 */
async function openList(browser: Browser, address: string, isKept: (stage: PipelineStage) => boolean): Promise<number> {
  const page = await (await browser.newContext({ viewport: { width: 1280, height: 800 } })).newPage();
  // Must be in place before the page loads, so that no request for stores slips past it. Requests
  // for other collections go on unchanged.
  await page.route('**/businesslogic/aggregateQuery', (route: Route) => {
    const { params } = route.request().postDataJSON() as { params: { collectionName: string; options: PipelineStage[] } };
    if (params.collectionName !== 'locations') return route.continue();
    // Stages are filtered first, then each remaining `$limit` is set to 60, so both variants ask
    // for equally many stores.
    const options = params.options.filter(isKept).map((stage) => ('$limit' in stage ? { $limit: STORES_SHOWN } : stage));
    return route.continue({ postData: { params: { ...params, options } } });
  });
  await page.goto(address);
  await page.waitForURL(/menu/);
  // Lets the requests of the start page finish, which would otherwise compete with the list being
  // timed.
  await page.waitForLoadState('networkidle');
  const start = performance.now();
  // Changing only the hash moves within the running client, without loading the page again.
  await page.evaluate(() => (location.hash = '/menu/locations'));
  await page.locator('locations-page zux-entity').first().waitFor();
  const time = performance.now() - start;
  await page.context().close();
  return time;
}

const own = { _tenantRef: 'garden', _acl: acl(['all']) };
const type: EntityBase = { _id: 'type', title: 'City store', ...own };

/**
 * The sales figures run from 0 to 100 and repeat, so many stores tie: `store15` has 105 % 101 = 4,
 * as has `store116`.
 */
const stores = (): EntityBase[] =>
  Array.from({ length: STORES }, (_, at) => ({
    _id: `store${at}`,
    title: `Store ${at}`,
    kpiData: { sales: { value: (at * 7) % 101 } },
    typeRef: type._id,
    ...own,
    _geoloc: [4.84 + (at % 60) / 50, 45.76 + at / 3000],
  }));

/**
 * Stores 0 to 1999 get 17 missions and the others 16. As 3000 is divisible by 2 and 3, all
 * missions of a store agree in being finished and in their owner: those of `store3` are finished
 * by `seller`, the latest 3 days ago, those of `store6` by `manager`, and `store1` has no finished
 * one.
 */
const missions = (): EntityBase[] =>
  Array.from({ length: MISSIONS }, (_, at) => ({
    _id: `mission${at}`,
    title: `Mission ${at}`,
    type: 'mission',
    locationRef: `store${at % STORES}`,
    ...own,
    ...(at % 3 === 0 && {
      status: 'finished',
      ownerRef: at % 2 ? 'seller' : 'manager',
      finishedDate: new Date(Date.now() - at * DAY),
    }),
  }));

/**
 * The desktop's first page: how long the backend computes its figures with many missions, and how much code the page adds to
 * the download.
 */
import { chromium } from 'playwright';
import type { HomePeriod, homeProcedures } from '../../src/contract/home.procedures';
import type { EntityBase } from '../../src/contract/wire';
import { withoutKeys } from '../../src/kpis/data/definitions';
import { CampaignsProgressKpi } from '../../src/kpis/types/progress/campaigns-progress';
import { acl, startTestBackend } from '../../backend/testing/test-backend';
import { startBackend } from '../../e2e/backend';
import { scriptWeight } from '../../e2e/weight';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';

const MISSIONS = 100_000;
const DAY = 86_400_000;
/**
 * The position of a mission modulo 5 picks from this list, so its length has to stay five.
 */
const TYPES = ['mission', 'poll', 'service', 'todo', 'visit'];
// prettier-ignore
const SERIES: (keyof typeof homeProcedures)[] = [
  'getHomeActiveUsersData', 'getHomeOperationExcellenceData', 'getHomeCollaborativeLearningData', 'getHomeEmployeeEngagementData',
];

/**
 * The questions to the test backend come first, all on the same 100,000 missions. The weight of
 * the page is measured last, with a backend and a browser of its own.
 */
export default async function (compare: Compare): Promise<void> {
  const backend = await startTestBackend();
  // The function is a constant declared further down. That works because this body runs only after
  // the whole module has been evaluated.
  await backend.fill({ missions: missions() });
  const period: HomePeriod = '1year';
  for (const name of SERIES) {
    const ask = async () => {
      const params = { period, timezone: 'Europe/Paris' };
      const { status, body } = await backend.call('admin', 'POST', `/api/businesslogic/${name}`, { params });
      // A refused request may be answered very quickly, so without this check an error would pass
      // as an excellent time.
      if (status !== 200) throw new Error(JSON.stringify(body));
    };
    await compare(`${name} with 100,000 missions, of 500 ms`, ask, () => 500, { atMost: 1 });
  }
  const aggregateOptions = CampaignsProgressKpi.getAggregate({ groupBy: 'CAMPAIGN' }).aggregateOptions;
  const draw = async () => {
    const params = { collectionName: 'missions', where: {}, options: withoutKeys(aggregateOptions) };
    const { status, body } = await backend.call('admin', 'POST', '/api/businesslogic/aggregateQuery', { params });
    if (status !== 200) throw new Error(JSON.stringify(body));
  };
  await compare('A chart of the states of 100,000 missions by campaign, of 1 s', draw, () => 1000, { atMost: 1 });
  // Stopped before the weighing, which starts another backend, so that the two never run side by
  // side.
  await backend.stop();
  await compare('What the page adds beside the chart library, of 50 kB', addedWeight, () => 50_000, { atMost: 1, rounds: 1 });
}

const missions = (): EntityBase[] =>
  Array.from({ length: MISSIONS }, (_, at) => ({
    _id: `mission${at}`,
    title: `Mission ${at}`,
    type: TYPES[at % 5],
    descriptionRef: `form${at % 40}`,
    status: at % 4 ? 'finished' : 'booked',
    finishedDate: new Date(Date.now() - (at % 700) * DAY),
    _tenantRef: 'garden',
    _acl: acl(['all']),
  }));

/**
 * Weighs the scripts of two pages and answers the difference, so that the code which both of them
 * load cancels out: 900 kB with the home page and 860 kB without it would give 40 kB.
 */
async function addedWeight(): Promise<number> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const token = await backend.signIn('office@marigold.example');
  const weigh = async (path: string, ready: string, without?: RegExp) => {
    // A new context starts with an empty cache, so the second page loads the common code again and
    // has it counted too. In a shared context, the subtraction would not compare like with like.
    const page = await (await browser.newContext()).newPage();
    // Keep the client from loading code for other pages while it is idle.
    await page.addInitScript(() => (window.requestIdleCallback = () => 0));
    await page.goto(`${backend.addressOf('tolvarin')}/?device=web#/login/${token}?returnUrl=menu/${path}`);
    await page.locator(ready).first().waitFor({ state: 'attached' });
    // The frame goes on loading code after it is shown.
    await page.waitForLoadState('networkidle');
    return scriptWeight(page, without);
  };
  // Only the first page gets the pattern for the chart library, as the limit is for what comes
  // beside it.
  const weight = (await weigh('webhome', 'zux-chart svg', /echarts|zrender/)) - (await weigh('nowhere', 'zux-side-menu'));
  await browser.close();
  await backend.stop();
  return weight;
}

/** A dashboard of many charts: how soon it is ready as a PDF, and whether moving one of its cards is smooth. */
import type { Page } from 'playwright';
import { newObjectId } from '../../src/helpers/ids';
import type { ChartDefinition } from '../../src/kpis/kpi-type';
import type { DashboardItem } from '../../src/models/dashboard.model';
import type { Compare } from './compare';
import { slowDown } from './page';
import { type SignedIn, signedIn } from './signed-in';

const KINDS: [kpiType: string, values?: object][] = [
  ['CampaignsTemporalProgressKpi', { groupBySlider: 'year' }],
  ['CampaignsProgressKpi', { chartType: 'doughnut', showValues: true }],
  ['CampaignsConformityProgressKpi', { groupBy: 'CAMPAIGN' }],
  ['CampaignsTemporalUserKpi', { groupBySlider: 'year', chartType: 'areaspline' }],
  ['CampaignsProgressKpi', { groupBy: 'LOCATION', chartType: 'bar' }],
  ['CampaignsActivePOSKpi', { chartType: 'pie', showValues: true }],
  ['CampaignsDurationKpi', { groupBy: 'CAMPAIGN', chartType: 'bar' }],
];

const chartsOf = (count: number, more: object = {}): ChartDefinition[] =>
  Array.from({ length: count }, (_, at) => {
    const [kpiType, values] = KINDS[at % KINDS.length]!;
    const title = `Chart ${at + 1}`;
    return { title, kpi: true, kpiType, kpiFormValues: { title, kpiType, ...values }, ...more };
  });

const photos: ChartDefinition = { title: 'Latest photos', showAs: 'carousel', collectionName: 'photos' };
const map: ChartDefinition = {
  title: 'Where',
  kpi: true,
  kpiType: 'CampaignsMapKpi',
  kpiFormValues: { kpiType: 'CampaignsMapKpi' },
};

const ON_PAPER = [...chartsOf(24), ...Array.from({ length: 5 }, () => photos), map];

const ALL_IN_SIGHT = `
  window.IntersectionObserver = class extends IntersectionObserver {
    constructor(callback, options) {
      super(callback, { ...options, rootMargin: '20000px', scrollMargin: '20000px' });
    }
  }`;

/** Runs in the page: whether every card shows its chart, photos or map. */
const STANDS = `(() => {
  const inside = (element, selector) => element?.shadowRoot?.querySelector(selector);
  // The map needs its land and towns, as in print. Reading a pixel makes the browser finish painting.
  const isPainted = (map) => {
    if (!map?.getSource('towns') || !map.loaded()) return false;
    const gl = map.getCanvas().getContext('webgl2');
    gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
    return true;
  };
  const isDrawn = (card) => {
    const kpi = inside(card.querySelector('zux-kpi-container'), 'zux-kpi');
    const [strip, chart] = [inside(kpi, '.photos'), inside(kpi, 'zux-chart')];
    if (strip) {
      const { bottom } = strip.getBoundingClientRect();
      return [...strip.querySelectorAll('zux-img')].every(
        (photo) => photo.style.backgroundImage || photo.getBoundingClientRect().top > bottom,
      );
    }
    const element = inside(kpi, 'zux-map');
    return element ? isPainted(inside(element, 'zux-map-gl')?.map) : inside(chart, '.chart svg, .empty-state');
  };
  const cards = [...document.querySelectorAll('app-dashboard-page app-kpi')];
  return cards.length > 0 && cards.every(isDrawn);
})()`;

export default async function (compare: Compare): Promise<void> {
  const client = await signedIn('office@marigold.example');
  const page = await openOffice(client);
  await measurePaper(compare, client, page);
  await measureMove(compare, client, page);
  await client.close();
}

const openOffice = (client: SignedIn): Promise<Page> =>
  client.open('menu/campaigns', async (page) => {
    await page.setViewportSize({ width: 1440, height: 900 });
    await page.emulateMedia({ reducedMotion: 'reduce' });
    // Charts load only when they are on the screen: here all of them count as visible.
    await page.addInitScript({ content: ALL_IN_SIGHT });
  });

/** Makes and opens a new dashboard each time, so that no figures are remembered from before. */
async function openDashboard(
  { call, userId: creatorRef }: SignedIn,
  page: Page,
  charts: readonly ChartDefinition[],
): Promise<void> {
  const items = charts.map((definition): DashboardItem => ({ size: 2, definition: { ...definition, _id: newObjectId() } }));
  const tabs = [
    { title: 'Empty', items: [] },
    { title: 'Charts', items },
  ];
  const title = `Everything of ${newObjectId()}`;
  const [made] = await call<{ _id: string }[]>('POST', 'dashboards', [{ title, creatorRef, tabs, filters: [] }]);
  // A dashboard opens on the tab that the one before has shown: so that must be "Empty".
  if (await page.getByRole('tab', { name: 'Empty' }).isVisible()) await page.getByRole('tab', { name: 'Empty' }).click();
  await page.evaluate((id) => (location.hash = `#/menu/dashboard/${id}`), made!._id);
  await page.locator('app-dashboard-page').getByText(title).waitFor();
  await page.getByText('This tab is still empty').waitFor();
}

/** The time of the next press of the mouse. Measuring from there leaves out the time in which the test looks for the button. */
const pressIn = (page: Page): Promise<number> =>
  page.evaluate(
    () =>
      new Promise<number>((resolve) => addEventListener('pointerdown', () => resolve(Date.now()), { capture: true, once: true })),
  );

async function showAll(page: Page): Promise<number> {
  const pressed = pressIn(page);
  await page.getByRole('tab', { name: 'Charts' }).click();
  await page.waitForFunction(STANDS);
  return Date.now() - (await pressed);
}

async function measurePaper(compare: Compare, client: SignedIn, page: Page): Promise<void> {
  const print = async (): Promise<number> => {
    await openDashboard(client, page, ON_PAPER);
    await page.getByRole('button', { name: 'More' }).first().click();
    await page.getByText('Print as PDF').click();
    const form = page.getByRole('dialog').last();
    await form.getByText('Print all tabs').click();
    const pressed = pressIn(page);
    const download = page.waitForEvent('download', { timeout: 120_000 });
    await form.getByRole('button', { name: 'Download' }).click();
    await download;
    return Date.now() - (await pressed);
  };
  const draw = async (): Promise<number> => {
    await openDashboard(client, page, ON_PAPER);
    return showAll(page);
  };
  await compare('Thirty charts with photos and a map as a PDF, against loading and drawing them', print, draw, {
    atMost: 1.5,
    rounds: 5,
  });
}

async function measureMove(compare: Compare, client: SignedIn, page: Page): Promise<void> {
  const move = (charts: readonly ChartDefinition[]) => async (): Promise<number> => {
    await openDashboard(client, page, charts);
    await showAll(page);
    await page.waitForTimeout(1500);
    await slowDown(page);
    const longest = await longestTask(client, page, () => moveFirst(page));
    await slowDown(page, 1);
    // Save, because leaving a changed dashboard would ask.
    await page.getByRole('button', { name: 'Save' }).click();
    await page.locator('zux-button[disabled]', { hasText: 'Save' }).waitFor();
    return longest;
  };
  await compare(
    'The longest task while one of 40 cards is moved, against empty cards',
    move(chartsOf(40)),
    move(chartsOf(40, { data: [] })),
    {
      atMost: 1.5,
      rounds: 5,
    },
  );
}

/** Drags the first card so far that other cards have to make room. */
async function moveFirst(page: Page): Promise<void> {
  const handle = (await page.locator('app-kpi .draggable').first().boundingBox())!;
  const [x, y] = [handle.x + handle.width / 2, handle.y + handle.height / 2];
  await page.mouse.move(x, y);
  await page.mouse.down();
  for (let step = 1; step <= 30; step++) await page.mouse.move(x + step * 20, y + step * 10);
  await page.mouse.up();
  await page.waitForTimeout(1500);
}

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** The processor time of the task, in microseconds. */
  tdur?: number;
  args: { name?: string };
}

/** The milliseconds of processor time that the page's longest task takes during `work`. Other programs on the machine do not count. */
async function longestTask({ browser }: SignedIn, page: Page, work: () => Promise<void>): Promise<number> {
  await browser.startTracing(page, { categories: ['toplevel'] });
  await work();
  const { traceEvents } = JSON.parse((await browser.stopTracing()).toString()) as { traceEvents: TraceEvent[] };
  const idOf = ({ pid, tid }: TraceEvent): string => `${pid}/${tid}`;
  const pages = new Set(traceEvents.filter(({ args }) => args.name === 'CrRendererMain').map(idOf));
  const tasks = traceEvents.filter((event) => event.name.endsWith('RunTask') && pages.has(idOf(event)));
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur)) / 1000;
}

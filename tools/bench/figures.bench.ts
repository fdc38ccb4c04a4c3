/** Charts for head office: how long the backend computes them, and how soon the table of missions shows its groups. */
import { acl, startTestBackend } from '../../backend/testing/test-backend';
import type { EntityBase } from '../../src/contract/wire';
import { withoutKeys } from '../../src/kpis/data/definitions';
import { getKpiClass } from '../../src/kpis/kpi-catalogue';
import type { KpiFormValues } from '../../src/kpis/kpi-type';
import type { Compare } from './compare';
import { openPage } from './page';

const MISSIONS = 100_000;
const DAY = 86_400_000;
/**
 * The missions refer to these by remainder, so the ids run from store0 to store499 and from form0
 * to form39.
 */
const [STORES, CAMPAIGNS] = [500, 40];

/**
 * Chooses a number field of form0. The name has to be a key of the rows filled in below, such as
 * sold or returned, or the chart finds no values.
 */
const numbers = (name: string) => ({ selectedDescription: { _id: 'form0' }, fields: { name, type: 'number', title: name } });
const KINDS: [kpiType: string, values: KpiFormValues][] = [
  ['CampaignsFreqencyPOSKpi', {}],
  ['CampaignsCorrelationPOSKpi', { yfield: 'SCORE' }],
  ['CampaignsCorrelationDataKpi', { xfield: numbers('sold'), yfield: numbers('returned') }],
  ['CampaignsPivotTableKpi', {}],
  ['CampaignsMapKpi', {}],
  ['DatasetKpi', { datasetfields: numbers('sold'), groupByDate: true, customDateGrouping: 'month' }],
  ['WorkflowOpenedKpi', {}],
  ['WorkflowClosedKpi', {}],
  ['WorkflowStatusKpi', {}],
  ['SalesDatasKpi', { category: 'sales', customDateGrouping: 'month' }],
] as [string, KpiFormValues][];

/**
 * Fills one backend with 100,000 rows in each of four collections, then has each kind of chart
 * build its own query and times that query through the API. The table is measured afterwards in a
 * browser, with rows that the page makes itself.
 */
export default async function (compare: Compare): Promise<void> {
  const backend = await startTestBackend();
  // Spread into the rows below, so that they carry the same tenant and access list as the
  // missions.
  const own = { _tenantRef: 'garden', _acl: acl(['all']) };
  const all = missions();
  await backend.fill({
    missions: all,
    missiondatas: all.map(({ _id, finishedDate, _ect }, at) => ({
      ...own,
      _id: `data${at}`,
      missionRef: _id,
      missiondescriptionRef: 'form0',
      date: finishedDate,
      _ect: _ect!,
      sold: { value: at % 90 },
      returned: { value: at % 7 },
    })),
    custommodelinstances: all.map(({ _ect }, at) => ({
      ...own,
      _id: `row${at}`,
      custommodelRef: 'form0',
      sold: at % 90,
      _ect: _ect!,
    })),
    salesdata: all.map(({ finishedDate }, at) => ({
      ...own,
      _id: `sold${at}`,
      category: 'sales',
      value: at % 90,
      reporting_date: finishedDate,
    })),
    locations: Array.from({ length: STORES }, (_, at) => ({ ...own, _id: `store${at}`, title: `Store ${at}`, typeRef: 'shop' })),
    locationtypes: [{ ...own, _id: 'shop', name: 'Shop' }],
    missiondescriptions: Array.from({ length: CAMPAIGNS }, (_, at) => ({ ...own, _id: `form${at}`, title: `Form ${at}` })),
  });
  // The yardstick is writing the missions as JSON. A bare loop would not do, as queries count their steps and pause to let others in.
  const write = (): void => void JSON.stringify(all);
  for (const [kpiType, values] of KINDS) {
    // The catalogue must know each name in the list: without a class, the next line throws and the
    // run ends.
    const kind = getKpiClass(kpiType)!;
    kind.getChartDefinition(values, { kpiType, kpiFormValues: values });
    const { collectionName, aggregateOptions } = kind.getAggregate(values)!;
    const params = { collectionName, where: {}, options: withoutKeys(aggregateOptions) };
    const ask = async (): Promise<void> => {
      const { status, body } = await backend.call('admin', 'POST', '/api/businesslogic/aggregateQuery', { params });
      // A refused query would be answered quickly and pass for a fast one, so it ends the run
      // instead.
      if (status !== 200) throw new Error(JSON.stringify(body));
    };
    await compare(`${kpiType} over 100,000 missions, against writing them down`, ask, write, { atMost: 3, rounds: 5 });
  }
  // The page needs no backend, and stopping it here keeps it from taking processor time during the
  // drawing.
  await backend.stop();

  const { tab, timed, close } = await openPage('figures', true);
  await tab.setViewportSize({ width: 1440, height: 900 });
  await compare('20,000 missions under two groups, against the plain table', timed('grouped'), timed('plain'), { atMost: 1.5 });
  await close();
}

/**
 * Derives each field from the index, so the spread is the same in each run and only the dates move
 * with the clock. Mission 1000 gets form0 (1000 % 40), store0 (1000 % 500), the status booked,
 * validated false (1000 % 3 is 1, but 1000 % 5 is 0) and the score 91 (1000 % 101), and was
 * finished 300 days ago (1000 % 700).
 */
const missions = (): EntityBase[] =>
  Array.from({ length: MISSIONS }, (_, at) => ({
    _id: `mission${at}`,
    title: `Mission ${at}`,
    descriptionRef: `form${at % CAMPAIGNS}`,
    locationRef: `store${at % STORES}`,
    status: at % 4 ? 'finished' : 'booked',
    validated: at % 3 ? at % 5 > 0 : undefined,
    score: { value: at % 101 },
    finishedDate: new Date(Date.now() - (at % 700) * DAY),
    _ect: new Date(Date.now() - (at % 710) * DAY - at),
    hasWorkflow: true,
    workflowState: { stepId: `step${at % 4}` },
    _geoloc: [at % 8, 43 + (at % 7)],
    _tenantRef: 'garden',
    _acl: acl(['all']),
  }));

/** The pipelines of the client's charts, counted here as for a real one. */
import { type AuditCampaign, auditCharts, auditsOfStore } from '@kpis/definitions/audit-charts';
import { getKpiClass } from '@kpis/kpi-catalogue';
import type { ChartDefinition, KpiDataRow, KpiFormValues } from '@kpis/kpi-type';
import { reviveDates } from '../../http/dates';
import { aggregate } from '../../query/pipeline';

/**
 * m1 to m3 are finished, m4 is open and long overdue. The scores 90, 70 and 60 all differ, so a
 * mean shows which missions went into it: 80 is Paris with both of its own.
 */
const MISSIONS = reviveDates([
  // Paris has finished two missions, one of them well; Lyon has finished one that nobody has judged, and has another to do.
  { ...mission('m1', 'paris', '2026-03-10', true), score: { value: 90 } },
  { ...mission('m2', 'paris', '2026-05-20', false), score: { value: 70 } },
  { ...mission('m3', 'lyon', '2026-05-21'), score: { value: 60 } },
  { ...mission('m4', 'lyon'), duedate: '2020-01-01T00:00:00.000Z', hasWorkflow: true, workflowState: { stepId: 'sign' } },
]);
/**
 * What the pipelines look up by the name of a collection; a name that is missing here gives no
 * records. All tests share this object, and one of them swaps its stores for a while.
 */
const OTHERS: Record<string, Record<string, unknown>[]> = {
  // Missions of a campaign count also after the campaign was archived.
  missiondescription_archive: [
    {
      _id: 'c1',
      title: 'Audit',
      workflow: {
        steps: [
          { _id: 'ask', title: 'Ask' },
          { _id: 'sign', title: 'Sign' },
        ],
      },
    },
  ],
  locations: [
    { _id: 'paris', title: 'Paris', tags: ['open', 'north'] },
    { _id: 'lyon', title: 'Lyon', tags: ['south'] },
  ],
  hierarchy: [{ _id: 'h', locationRef: 'paris', level1: 'France', level2: 'Île-de-France' }],
};

/**
 * Without a day the mission stays open. Without a verdict it has no `validated` at all, which
 * differs from false: m2 is rejected, while m3 still waits. Spreading undefined or false adds no
 * fields. Each mission is created on 1 January, the month in which the open workflow of m4 is
 * counted.
 */
function mission(_id: string, locationRef: string, day?: string, validated?: boolean): Record<string, unknown> {
  const done = day && { status: 'finished', finishedDate: `${day}T10:00:00.000Z`, ownerRef: 'ada' };
  const judged = validated !== undefined && { validated, validatedDate: `${day}T12:00:00.000Z` };
  return { _id, locationRef, descriptionRef: 'c1', title: 'Audit', _ect: '2026-01-01T12:00:00.000Z', ...done, ...judged };
}

/**
 * The times in `opens` are made in the zone of the machine, so they read as 07:00 wherever the
 * tests run. d2 has no `returned`, which keeps m2 out of the comparison of sold and returned. d4
 * has no `date` and counts in January, by its `_ect`.
 */
const DATA = reviveDates([
  {
    _id: 'd1',
    missionRef: 'm1',
    date: '2026-03-10T10:00:00.000Z',
    clean: { value: true },
    sold: { value: 4 },
    returned: { value: 1 },
    smell: { value: ['Rose', 'Fig'] },
    queue: { value: [20, 60] },
    opens: { value: new Date(2026, 2, 10, 7) },
  },
  {
    _id: 'd2',
    missionRef: 'm2',
    date: '2026-05-20T10:00:00.000Z',
    clean: { value: false },
    sold: { value: 2 },
    smell: { value: ['Fig'] },
    opens: { value: new Date(2026, 4, 20, 7) },
  },
  { _id: 'd3', missionRef: 'm3', date: '2026-05-21T10:00:00.000Z', sold: { value: 3 }, returned: { value: 2 } },
  // An answer in a request that is still open.
  { _id: 'd4', missionRef: 'm4', _ect: '2026-01-02T10:00:00.000Z', agreed: { value: 'Yes' } },
]);

/**
 * 22:30 is local time: in a zone well to the west, r1 is already in April by UTC, yet it has to
 * count in March.
 */
const DATASET = reviveDates([
  // Late in the evening where the chart is read.
  { _id: 'r1', count: 3, state: { _id: 'new', title: 'New' }, date: new Date(2026, 2, 31, 22, 30), missionRef: 'm1' },
  // This row was written by hand, without a date: it counts on the day on which it was made.
  { _id: 'r2', count: 5, state: { _id: 'new', title: 'New' }, _ect: '2026-05-02T10:00:00.000Z' },
]);

/**
 * A lesson holds its answer, its store and its date in one record, unlike the rows of DATA, which
 * only name their mission.
 */
const LESSONS = reviveDates([
  { _id: 'l1', ownerRef: 'ada', locationRef: 'paris', finishedDate: '2026-03-10T10:00:00.000Z', pen: { value: 'Nib' } },
  { _id: 'l2', ownerRef: 'ben', locationRef: 'lyon', finishedDate: '2026-05-10T10:00:00.000Z', pen: { value: 'Ball' } },
  { _id: 'l3', ownerRef: 'cy', locationRef: 'paris', finishedDate: '2026-05-11T10:00:00.000Z', pen: { value: 'Nib' } },
]);

/**
 * March has 90 and 100, which gives 95 as a mean and 190 as a sum. May has a single value, the
 * same either way.
 */
const SALES = reviveDates([
  { _id: 's1', value: 90, reporting_date: '2026-03-10T20:00:00.000Z' },
  { _id: 's2', value: 100, reporting_date: '2026-03-11T20:00:00.000Z' },
  { _id: 's3', value: 110.25, reporting_date: '2026-05-02T20:00:00.000Z' },
]);

/** The rows as the backend counts them; filters are not tried here. */
async function rowsOf(kpiType: string, values: KpiFormValues): Promise<KpiDataRow[]> {
  // The same `definition` goes through `getChartDefinition` first and then to `mapTransform` with
  // the counted rows, so this order matters.
  const type = getKpiClass(kpiType)!;
  const definition: ChartDefinition = { kpi: true, kpiType, kpiFormValues: values };
  type.getChartDefinition(values, definition);
  const { aggregateOptions, mapTransform, collectionName } = type.getAggregate(values)!;
  // The stages go the way of a request: in JSON, dates become texts and undefined fields vanish,
  // and `reviveDates` makes dates again. A stage that does not survive this would fail here, too.
  const stages = reviveDates(JSON.parse(JSON.stringify(aggregateOptions)));
  // Rows are copied, so that no pipeline can change what the next test counts. A collection
  // without a list of its own here falls back to the missions.
  const rows = aggregate(
    structuredClone(
      { missiondatas: DATA, lessondatas: LESSONS, salesdata: SALES, custommodelinstances: DATASET }[collectionName] ?? MISSIONS,
    ),
    stages,
    (name) => (name === 'missions' ? MISSIONS : (OTHERS[name] ?? [])),
  ) as KpiDataRow[];
  return (await mapTransform!(rows, definition)) as KpiDataRow[];
}
/**
 * Makes one object of the rows, keyed by date or id, then title or serie: `{ date: '2026-03',
 * title: 'Audit' }` becomes `2026-03/Audit`. Parts that are no text are left out, and of two rows
 * with the same key the later one stays.
 */
const figures = (rows: KpiDataRow[]) =>
  Object.fromEntries(
    rows.map(({ _id, serie, value }) => {
      const { date, title } = (_id ?? {}) as { date?: string; title?: string };
      return [[date ?? _id, title ?? serie].filter((part) => typeof part === 'string').join('/'), value];
    }),
  );

const ofDataset = (name: string, type: string) => ({
  datasetfields: { selectedDescription: { _id: 'stock' }, fields: { name, type, title: 'Column' } },
});
const about = (name: string, type: string) => ({ missionfields: { fields: [{ name, type, title: 'Question' }] } });
/**
 * The type `lesson` is what makes the same chart count LESSONS instead of DATA.
 */
const inLesson = {
  missionfields: { ...about('pen', 'select').missionfields, selectedDescription: { _id: 'l', type: 'lesson' } },
};
const field = (name: string) => ({ fields: { name, type: 'number', title: name } });
const tags = (...names: string[]) => ({ _id: names.join(), tags: names });

it.each<[string, KpiFormValues, object]>([
  [
    'CampaignsProgressKpi',
    { groupBy: 'LOCATIONTAGS', tagGroup1: tags('north', 'south') },
    { 'north/finished': 2, 'south/finished': 1, 'south/late': 1 },
  ],
  ['CampaignsTemporalPOSKpi', { groupBySlider: 'year' }, { '2026-03': 1, '2026-05': 2 }],
  ['CampaignsActivePOSKpi', {}, { visited: 2 }],
  ['CampaignsActivePOSKpi', { isOfOpenStores: true }, {}],
  ['CampaignsActiveValidationPOSKpi', { isOfOpenStores: true }, {}],
])(
  'What was done in a store counts also after it has closed, but not where a list of stores opens: %s',
  async (kind, values, expected) => {
    // The stores move to the archive for the length of one count. The lookup in `rowsOf` reads
    // OTHERS when it is called, so it sees the change.
    const { locations: stores } = OTHERS;
    Object.assign(OTHERS, { locations: [], locations_archive: stores });
    const rows = await rowsOf(kind, values);
    // Put back before the comparison: if that fails, the next tests still find their stores.
    Object.assign(OTHERS, { locations: stores, locations_archive: [] });
    expect(figures(rows)).toEqual(expected);
  },
);

it('A store is visited once somebody has been there, and not when he plans to', async () => {
  // It is 08:00, and m3 is finished at 10:00 on the same day, so the visit to Lyon is still to
  // come. Only `Date` is replaced; real timers go on, and nothing that waits for one gets stuck.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-05-21T08:00:00.000Z') });
  const kinds = ['CampaignsActivePOSKpi', 'CampaignsActiveValidationPOSKpi'];
  const counted = await Promise.all(kinds.map(async (kind) => figures(await rowsOf(kind, {}))));
  vi.useRealTimers();
  // Paris counts as rejected by m2, the later of its two missions. Lyon has no verdict to show,
  // not even one to be awaited, since m3 is in the future.
  expect(counted).toEqual([{ visited: 1, notvisited: 1 }, { rejected: 1 }]);
});

// Numbers are means unless the values ask otherwise: in May, sold is (2 + 3) / 2 = 2.5. Without
// rejected missions, the score of May is the 60 of m3 alone, as m2 falls out with its 70. With
// each store counted only once, Paris belongs to March and leaves Lyon for May. The learning curve
// looks at judged missions: m1 makes 100 in March, m2 makes 0 in May, and m3 doesn't count.
describe('figures', () => {
  it.each<[string, KpiFormValues, object]>([
    ['CampaignsProgressKpi', {}, { finished: 3, late: 1 }],
    ['CampaignsProgressKpi', { groupBy: 'LOCATION' }, { 'Paris/finished': 2, 'Lyon/finished': 1, 'Lyon/late': 1 }],
    [
      'CampaignsProgressKpi',
      { groupBy: 'LOCATIONTAGS', tagGroup1: tags('north') },
      { 'north/finished': 2, 'OTHER1/finished': 1, 'OTHER1/late': 1 },
    ],
    [
      'CampaignsProgressKpi',
      { groupBy: 'HIERARCHY', levelSlider: 2 },
      { 'Île-de-France/finished': 2, 'OTHER1/finished': 1, 'OTHER1/late': 1 },
    ],
    ['CampaignsProgressKpi', { showValidationStatus: true }, { validated: 1, rejected: 1, tobevalidated: 1, available: 1 }],
    ['CampaignsValidationProgressKpi', {}, { analyzed: 2, tobevalidated: 1 }],
    ['CampaignsConformityProgressKpi', { useReasonKey: true }, { validated: 1, other: 1, tobevalidated: 1 }],
    // Half of the judged missions were good, and three of four are finished.
    ['CampaignsConformityRelativeProgressKpi', {}, { TOTAL: 37.5 }],
    // Lyon is missing: nobody has judged what came back from there.
    ['CampaignsConformityRelativeProgressKpi', { groupBy: 'LOCATION' }, { Paris: 50 }],
    ['CampaignsActivePOSKpi', {}, { visited: 2 }],
    ['CampaignsActivePOSKpi', { groupBy: 'CAMPAIGN' }, { 'Audit/visited': 2 }],
    ['CampaignsActiveValidationPOSKpi', {}, { rejected: 1, tobevalidated: 1 }],
    ['CampaignsTemporalProgressKpi', { groupBySlider: 'year' }, { '2026-03': 1, '2026-05': 2 }],
    ['CampaignsTemporalProgressKpi', { groupBySlider: 'year', showCumulate: true }, { '2026-03': 1, '2026-05': 3 }],
    ['CampaignsTemporalProgressKpi', { groupBySlider: 'year', groupBy: 'CAMPAIGN' }, { '2026-03/Audit': 1, '2026-05/Audit': 2 }],
    ['CampaignsTemporalPOSKpi', { groupBySlider: 'year' }, { '2026-03': 1, '2026-05': 2 }],
    ['CampaignsTemporalPOSKpi', { groupBySlider: 'year', countStoreOnlyOnce: true }, { '2026-03': 1, '2026-05': 1 }],
    ['CampaignsTemporalValidationPOSKpi', { groupBySlider: 'year' }, { '2026-03': 1 }],
    ['CampaignsTemporalUserKpi', { groupBySlider: 'year' }, { '2026-03': 1, '2026-05': 1 }],
    ['MissionDatasKpi', about('clean', 'toggle'), { 'ZUVEXATRUE/Question': 1, 'FALSE/Question': 1 }],
    ['MissionDatasKpi', about('smell', 'selectmulti'), { 'Rose/Question': 1, 'Fig/Question': 2 }],
    ['MissionDatasKpi', about('queue', 'range'), { '20/Question': 1 }],
    ['MissionDatasKpi', inLesson, { 'Nib/Question': 2, 'Ball/Question': 1 }],
    ['MissionDatasKpi', { ...inLesson, groupBy: 'LOCATION' }, { 'Nib/Paris': 2, 'Ball/Lyon': 1 }],
    // A time is stored with the day on which it was answered.
    ['MissionDatasKpi', about('opens', 'time'), { '07:00/Question': 2 }],
    [
      'MissionDatasKpi',
      { missionscores: { scores: { title: 'Main', isActive: true } }, groupBySlider: 'year', ignoreRejected: true },
      { '2026-03/Main': 90, '2026-05/Main': 60 },
    ],
    ['MissionDatasKpi', { ...about('sold', 'number'), groupBy: 'LOCATION' }, { Paris: 3, Lyon: 3 }],
    [
      'MissionDatasKpi',
      { ...about('sold', 'number'), groupBy: 'DATE', groupBySlider: 'year' },
      { '2026-03/Question': 4, '2026-05/Question': 2.5 },
    ],
    ['MissionDatasKpi', { ...about('agreed', 'select'), groupBy: 'DATE', groupBySlider: 'year' }, { '2026-01/Yes': 1 }],
    ['CampaignsTemporalLearningCurveKpi', { groupBySlider: 'year' }, { '2026-03': 100, '2026-05': 0 }],
    ['CampaignsFreqencyPOSKpi', {}, { 1: 1, 2: 1 }],
    ['CampaignsCorrelationPOSKpi', { yfield: 'CONFORMITY' }, { paris: 50 }],
    ['CampaignsCorrelationPOSKpi', {}, { paris: 80, lyon: 60 }],
    [
      'CampaignsCorrelationDataKpi',
      { xfield: { selectedDescription: { _id: 'c1' }, ...field('sold') }, yfield: field('returned') },
      { m1: 1, m3: 2 },
    ],
    ['DatasetKpi', ofDataset('state', 'select'), { 'New/Column': 2 }],
    ['DatasetKpi', { ...ofDataset('count', 'number'), groupByDate: true }, { '2026-03/Column': 3, '2026-05/Column': 5 }],
    [
      'DatasetKpi',
      { ...ofDataset('count', 'number'), groupByDate: true, accumulator: 'count' },
      { '2026-03/Column': 1, '2026-05/Column': 1 },
    ],
    ['WorkflowOpenedKpi', { customDateGrouping: 'month' }, { '2026-01/Audit': 1 }],
    ['WorkflowClosedKpi', { customDateGrouping: 'month', groupBy: 'GLOBAL' }, {}],
    ['WorkflowStatusKpi', {}, { 'Sign/Audit': 1 }],
    ['SalesDatasKpi', { groupBySlider: 'year' }, { '2026-03': 95, '2026-05': 110.25 }],
    ['SalesDatasKpi', { groupBySlider: 'year', accumulator: 'sum' }, { '2026-03': 190, '2026-05': 110.25 }],
  ])('%s %o', async (kpiType, values, expected) => {
    // The comparison is exact, so a group too many fails as well as a wrong number.
    expect(figures(await rowsOf(kpiType, values))).toEqual(expected);
  });
});

describe.each(['Europe/Paris', 'Europe/London', 'America/Montreal'])('A day that Paris has chosen, read in %s', (zone) => {
  // Read while the tests are collected, before any `beforeAll` has run: all three zones therefore
  // remember the same original one.
  const own = process.env['TZ'];
  // The zone holds only while the tests of this block run. Dates made at the top of the module
  // belong to the original zone, so these tests bring records of their own.
  beforeAll(() => void (process.env['TZ'] = zone));
  afterAll(() => void (process.env['TZ'] = own));
  // Unlike `rowsOf`, this returns the rows as the pipeline leaves them, without `mapTransform`.
  // Every lookup gets `related`, whatever collection it names.
  const rowsFor = (kpiType: string, values: object, records: object[], related: object[] = []) => {
    const { aggregateOptions } = getKpiClass(kpiType)!.getAggregate(values as KpiFormValues)!;
    return aggregate(reviveDates(records) as never, reviveDates(JSON.parse(JSON.stringify(aggregateOptions))), () => reviveDates(related) as never); // prettier-ignore
  };

  it('has its sales', () => {
    // In summer, 22:00 UTC is midnight in Paris: these are the first moments of 30 April, 1 May
    // and 1 June there. In Montreal the second one still falls on 30 April.
    const sales = ['2026-04-29T22:00:00.000Z', '2026-04-30T22:00:00.000Z', '2026-05-31T22:00:00.000Z'];
    const may = { operator: 'absoluteRange', value: ['2026-05-01', '2026-05-31'] };
    // The values are 1, 10 and 100, so the result tells which sales were counted.
    const records = sales.map((reporting_date, at) => ({ _id: String(at), reporting_date, value: 10 ** at }));
    const rows = rowsFor('SalesDatasKpi', { customDates: may, customDateGrouping: 'month' }, records);
    // Only the second sale is left: the range takes in 1 May from its first moment and ends before
    // 1 June. A row for another month would fail, too, since the lengths of the lists are
    // compared.
    expect(rows).toMatchObject([{ _id: '2026-05', value: 10 }]);
  });

  it('is the last day of a mission', () => {
    const finished = ['2026-05-06T09:00:00.000Z', '2026-05-07T09:00:00.000Z'];
    const missions = finished.map((finishedDate, at) => ({ _id: `m${at}`, status: 'finished', finishedDate }));
    // The date stands for 6 May in Paris. With no margin, m0, finished on that day at 09:00 UTC,
    // is on time, and m1, finished a day later, is late.
    const answer = { missionRef: 'm0', until: { value: '2026-05-05T22:00:00.000Z' } };
    const values = { marginDays: 0, duedatefield: { fields: { name: 'until', type: 'date' } } };
    const rows = rowsFor('CampaignsTransformationRateKpi', values, missions, [answer, { ...answer, missionRef: 'm1' }]);
    // The order of the groups is left open; both words have to turn up.
    expect(rows.map((row) => JSON.stringify(row)).join()).toMatch(/ontime.*late|late.*ontime/);
  });
});

it('The audits of a store are those of the campaigns that come again, and one that was deleted takes nothing with it', async () => {
  // The values become the scores of pages numbered from 0, so an audit without values has an empty
  // `extraScores`.
  const audit = (_id: string, descriptionRef: string, day: number, ...values: number[]) => ({
    _id,
    descriptionRef,
    finishedDate: new Date(2026, 0, day),
    extraScores: Object.fromEntries(values.map((value, at) => [`Page ${at}`, { title: `Page ${at}`, value }])),
  });
  // The audits are out of order, and a3 has one page fewer than the others. The campaign of c1 is
  // not among those below, as if deleted, and that of d1 takes place only once.
  const missions = [
    ...[audit('a1', 'audit', 1, 50, 60, 70), audit('a3', 'audit', 3, 80, 90), audit('a2', 'audit', 2, 70, 80, 90)],
    ...[audit('b1', 'tidy', 9), audit('c1', 'deleted', 10, 1, 2, 3), audit('d1', 'once', 11, 1, 2, 3)],
  ];
  const campaigns = [
    {
      _id: 'audit',
      title: 'Audit',
      recurrenceType: 'permanent',
      scoring: [{ title: 'Quality', isActive: true }, { title: 'Page 0' }],
    },
    { _id: 'tidy', title: 'Tidiness', recurring: true, scoring: [{ title: 'Order', isActive: true }] },
    { _id: 'once', title: 'Opening', recurrenceType: 'oneoff' },
  ];
  const { aggregateOptions } = auditsOfStore('lyon');
  const rows = aggregate(missions, aggregateOptions as object[], () => campaigns) as unknown as AuditCampaign[];
  const charts = auditCharts(rows, 'lyon');
  // Neither the deleted campaign nor the single one has a chart. Tidiness has no radar, as its
  // audit has no pages, and `Page 0` gets no chart of its own, as its scoring is not active.
  expect(charts.map(({ title, type }) => [title, type])).toEqual([
    ['Tidiness - Order', undefined],
    ['Audit', 'radar'],
    ['Audit - Quality', undefined],
  ]);
  // The second chart is the radar, as just compared. It holds the two latest audits by date, a3
  // and a2, and not a1. The missing third page of a3 gives no point, rather than a zero.
  const points = charts[1]!.data as KpiDataRow[];
  expect(points.map(({ _id, value, keys }) => [_id, value, ...(keys ?? [])].join(' ')).reverse()).toEqual([
    ...['Page 0 80 a3', 'Page 1 90 a3'],
    ...['Page 0 70 a2', 'Page 1 80 a2', 'Page 2 90 a2'],
  ]);
});

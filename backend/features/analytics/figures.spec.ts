/**
 * Each kind of chart with the demo's data, beside a plain sum over the same records. What is summed here knows nothing of
 * pipelines, filters or buckets: it goes through all records that the reader may see.
 */
import type { AggregateParams } from '@contract/wire';
import { addToDate, endOfUnit, formatDate, startOfUnit, subtractFromDate } from '@helpers/dates';
import { translateStoredText } from '@helpers/text';
import { getKpiClass } from '@kpis/kpi-catalogue';
import type { ChartDefinition, KpiDataRow, KpiFormValues } from '@kpis/kpi-type';
import { withFlatKeys } from '@kpis/data/definitions';
import { asPreviousYear } from '@kpis/data/previous-year';
import type { MissionTable } from '@kpis/types/answers/mission-table';
import { exportSubQuery, exportWhere } from '@models/filter-export';
import { fixCollectionName } from '@models/registry/collection-names';
import type { Caller } from '../../backend';
import { reviveDates } from '../../http/dates';
import { aggregateFor } from '../../records/aggregations';
import { matching } from '../../records/matches';
import { atOnce } from '../../work/turns';
import { closeDays } from '../upkeep/shelf.module';
import { type TestBackend, acl, startTestBackend } from '../../testing/test-backend';
import { EVERY_COMPANY } from '../../database/companies';

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- Records of all kinds.
type Plain = any;
type Figures = Record<string, number>;
type Accumulator = 'sum' | 'avg' | 'count';

const DAY = 86_400_000;
const now = new Date();
type Period = readonly Date[];
const [start, end] = [100, 10].map((age) => startOfUnit(subtractFromDate(now, 'day', age), 'day')!);
/** A period that the reader has chosen on the calendar. */
const dates = { mode: 'calendar' as const, startDate: start, endDate: end };
const isWithin = (date: unknown, [from, to]: Period = [start!, end!]): boolean =>
  Boolean(date) && new Date(date as string) >= from! && new Date(date as string) < to!;
const month = (date: string): string => formatDate(new Date(date), 'YYYY-MM');

let backend: TestBackend;
let caller: Caller;
const all = (name: string): Plain[] => atOnce(matching(backend.database, caller, name, { where: {} }));
const one = (name: string, title: string): Plain => all(name).find((record) => record.title === title);
const finished = (): Plain[] => all('missions').filter(({ status }) => status === 'finished');
/** A mission that was rejected and published again counts once, but in charts of verdicts. */
function counted(missions = finished()): Plain[] {
  const repeated = new Set(all('missions').map(({ republishCount, originalId }) => republishCount && originalId));
  return missions.filter(({ _id, validated }) => validated !== false || !repeated.has(_id));
}
function nameIn(collection: string, id: string): string {
  const { title, name } = all(collection).find(({ _id }) => _id === id) ?? {};
  return title ?? name ?? 'OTHER1';
}

beforeAll(async () => {
  backend = await startTestBackend({ scale: 1 });
  // Where it is a day later than here, the backend would write the last day of the shelves between a chart and its sum.
  await closeDays(backend);
  // The demo's records are marked after the start.
  await vi.waitFor(() => expect(backend.database.collection('companiesToMark').all()).toEqual([]), 10_000);
  const [office] = backend.database.collection('user').find({ username: 'office@marigold.example' }, EVERY_COMPANY);
  caller = backend.caller(office!._id);
  // The demo has no payments.
  const payment = (age: number, amount: number) => {
    const transactionDate = subtractFromDate(now, 'day', age);
    return { _id: `payment-${age}`, _tenantRef: caller.tenantId, _acl: acl([office!._id]), transactionDate, amount };
  };
  const { _id: descriptionRef, _tenantRef, _acl } = one('missiondescriptions', AUDIT);
  await backend.fill({
    payments: [payment(200, 5), payment(50, 7), payment(48, 2.5), payment(20, 11)],
    missions: [{ _id: 'follows', type: 'todo', originalMissionId: 'audit', descriptionRef, _tenantRef, _acl }],
  });
});
afterAll(() => backend.stop());

/** One figure for each group. Records without a group do not count. */
function summed(records: Plain[], groupOf: (record: Plain) => unknown, of = (_: Plain): number => 1, how: Accumulator = 'sum') {
  const groups = new Map<string, number[]>();
  for (const record of records) {
    for (const group of [groupOf(record)].flat()) {
      if (group === undefined || group === null) continue;
      groups.set(String(group), [...(groups.get(String(group)) ?? []), of(record)]);
    }
  }
  const figureOf = (values: number[]): number => {
    const sum = values.reduce((total, value) => total + value, 0);
    return how === 'count' ? values.length : how === 'avg' ? sum / values.length : sum;
  };
  return Object.fromEntries([...groups].map(([name, values]) => [name, figureOf(values)]));
}

async function rowsOf(kpiType: string, values: KpiFormValues, isPreviousYear = false): Promise<KpiDataRow[]> {
  const type = getKpiClass(kpiType)!;
  const definition: ChartDefinition = { title: 'Chart', kpi: true, kpiType, kpiFormValues: values };
  type.getChartDefinition(values, definition);
  const { collectionName, filters, aggregateOptions, mapTransform } = type.getAggregate(values, isPreviousYear)!;
  const params: AggregateParams = {
    collectionName: fixCollectionName(collectionName, true),
    includeCount: false,
    where: exportWhere(collectionName, filters) ?? {},
    options: aggregateOptions,
    subQuery: exportSubQuery(collectionName, filters, true),
  };
  const answer = await aggregateFor(backend.database, caller, reviveDates(JSON.parse(JSON.stringify(params))));
  const rows = (JSON.parse(JSON.stringify(answer)) as KpiDataRow[]).map(withFlatKeys);
  const shown = (mapTransform ? await mapTransform(rows, definition) : rows) as KpiDataRow[];
  return isPreviousYear ? asPreviousYear(shown, definition) : shown;
}

const figuresOf = (rows: KpiDataRow[], isNamed = false): Figures =>
  Object.fromEntries(
    rows.map(({ _id, serie, value }) => {
      const { date, title } = (_id ?? {}) as { date?: string; title?: string };
      const name = [date ?? _id, isNamed ? (title ?? serie) : undefined].filter((part) => typeof part === 'string').join('/');
      return [name, value ?? 0];
    }),
  );

function expectSame(shown: Figures, plain: Figures): void {
  expect(Object.keys(plain).length).toBeGreaterThan(0);
  expect(Object.keys(shown).sort()).toEqual(Object.keys(plain).sort());
  // Charts show two decimals.
  for (const [name, value] of Object.entries(plain)) expect([name, shown[name]]).toEqual([name, expect.closeTo(value, 1)]);
}

/** A question of the demo. Its name was made by the form creator, so it is found by its title. */
const asked = (campaign: string, question: string): Plain =>
  one('missiondescriptions', campaign)
    .slides.flatMap(({ items }: Plain) => items)
    .find(({ title }: Plain) => title === question);
function question(campaign: string, title: string) {
  const { name, type } = asked(campaign, title);
  const selectedDescription = one('missiondescriptions', campaign);
  return { missionfields: { selectedDescription, fields: [{ name: `${name}.value`, type, title: 'Q' }] } };
}
function answersTo(campaign: string, title: string): Plain[] {
  const { name } = asked(campaign, title);
  return all('missiondatas')
    .filter(({ missiondescriptionRef }) => missiondescriptionRef === one('missiondescriptions', campaign)._id)
    .map((data) => ({ ...data, answer: data[name]?.value, when: data.date ?? data._ect }))
    .filter(({ answer }) => answer !== undefined && answer !== null);
}
const missionOf = ({ missionRef }: Plain): Plain => all('missions').find(({ _id }) => _id === missionRef);

/** Charts count unfinished missions whatever the period. */
const inPeriod = (mission: Plain): boolean => mission.status !== 'finished' || isWithin(mission.finishedDate);
const stateOf = ({ status, duedate }: Plain): string =>
  status === 'finished'
    ? 'finished'
    : status === 'archived'
      ? 'pausedmission'
      : duedate && new Date(duedate) < now
        ? 'late'
        : 'available';
const judged = ({ validated }: Plain): boolean => validated === true || validated === false;
const campaignOf = ({ descriptionRef }: Plain): Plain => all('missiondescriptions').find(({ _id }) => _id === descriptionRef);
/** Missions of campaigns only: visits have none. */
const ofCampaigns = (): Plain[] => finished().filter(campaignOf);

interface Case {
  kind: string;
  by?: string;
  values?: () => KpiFormValues;
  plain: () => Figures;
  /** Whether each point of the chart opens as many records as it counts. */
  isCount?: boolean;
  /** Whether the series of the chart have names of their own. */
  isNamed?: boolean;
}

const CHECK = 'Weekly cold-chain check';
const AUDIT = 'Store audit';
const FRIDGES = ['Temperature of fridge 1 (°C)', 'Temperature of fridge 2 (°C)'] as const;
const degrees = () => question(CHECK, FRIDGES[0]);
const degreesOf = (): Plain[] => answersTo(CHECK, FRIDGES[0]).filter(({ when }) => isWithin(when));
const answerOf = ({ answer }: Plain): number => answer;
const monthOf = (field: string) => (record: Plain) => record[field] && month(record[field]);
/** One record for each combination of the keys. */
const once = (records: Plain[], ...keys: ((record: Plain) => unknown)[]): Plain[] => [
  ...new Map(records.map((record) => [keys.map((key) => key(record)).join(), record])).values(),
];
const storeOf = ({ locationRef }: Plain): string => locationRef;
const ofShelf = (name: string): Plain[] => all(name).filter(({ locationRef }) => locationRef === shelf());
const shelf = (): string => all('aisles')[0].locationRef;
const tools = () =>
  all('custommodelinstances').filter(({ custommodelRef }) => custommodelRef === one('custommodels', 'Deliveries')._id);
const column = (name: string, type: string) => ({
  datasetfields: { selectedDescription: one('custommodels', 'Deliveries'), fields: { name, type, title: 'Column' } },
});
const goodsDate = ['Short dates', 'The date printed on it'] as const;
const requests = (): Plain[] => all('missions').filter(({ hasWorkflow }) => hasWorkflow);

const CASES: Case[] = [
  { kind: 'CampaignsProgressKpi', isCount: true, plain: () => summed(counted(all('missions')), (some) => stateOf(some)) },
  {
    kind: 'CampaignsProgressKpi',
    by: 'by store, in a period',
    values: () => ({ groupBy: 'LOCATION', dates }),
    isCount: true,
    isNamed: true,
    plain: () =>
      summed(counted(all('missions')).filter(inPeriod), (some) => `${nameIn('locations', some.locationRef)}/${stateOf(some)}`),
  },
  {
    kind: 'CampaignsProgressKpi',
    by: 'of one campaign, without the to-dos that follow from its answers',
    values: () => ({ campaigns: [one('missiondescriptions', AUDIT)] }),
    isCount: true,
    plain: () => {
      const own = counted(all('missions')).filter((some) => campaignOf(some)?.title === AUDIT && some.type !== 'todo');
      return summed(own, (some) => stateOf(some));
    },
  },
  {
    kind: 'CampaignsValidationProgressKpi',
    by: 'in a period',
    values: () => ({ dates }),
    isCount: true,
    plain: () =>
      summed(ofCampaigns().filter(inPeriod), (some) =>
        judged(some) ? 'analyzed' : campaignOf(some).withoutValidation ? 'finished' : 'tobevalidated',
      ),
  },
  {
    kind: 'CampaignsConformityProgressKpi',
    isCount: true,
    plain: () =>
      summed(ofCampaigns(), (some) =>
        campaignOf(some).withoutValidation
          ? 'finished'
          : judged(some)
            ? some.validated
              ? 'validated'
              : 'rejected'
            : 'tobevalidated',
      ),
  },
  {
    kind: 'CampaignsConformityRelativeProgressKpi',
    by: 'by region',
    values: () => ({ groupBy: 'HIERARCHY', levelSlider: 2 }),
    plain: () => {
      const regionOf = ({ locationRef }: Plain) =>
        all('hierarchy').find((place) => place.locationRef === locationRef)?.level2 ?? 'OTHER1';
      const back = summed(all('missions'), regionOf, ({ status }) => Number(status === 'finished'), 'avg');
      const fine = summed(all('missions').filter(judged), regionOf, ({ validated }) => Number(validated), 'avg');
      // What nobody has judged is neither good nor bad.
      const known = Object.entries(back).filter(([name, share]) => name in fine || !share);
      return Object.fromEntries(known.map(([name, share]) => [name, 100 * share * (fine[name] ?? 0)]));
    },
  },
  {
    kind: 'CampaignsActivePOSKpi',
    by: 'in a period',
    values: () => ({ dates }),
    isCount: true,
    plain: () => {
      const active = new Set(finished().filter(inPeriod).map(storeOf));
      const known = once(all('missions').filter(inPeriod).filter(storeOf), storeOf);
      return summed(known, (some) => (active.has(some.locationRef) ? 'visited' : 'notvisited'));
    },
  },
  {
    kind: 'CampaignsActiveValidationPOSKpi',
    isCount: true,
    plain: () => {
      const latest = finished()
        .filter(storeOf)
        .sort((some, other) => Date.parse(other.finishedDate) - Date.parse(some.finishedDate))
        .reverse();
      return summed(once(latest, storeOf), ({ validated }) =>
        validated === true ? 'validated' : validated === false ? 'rejected' : 'tobevalidated',
      );
    },
  },
  {
    kind: 'CampaignsAuditProgressKpi',
    by: 'by kind of store, in a period',
    values: () => ({ campaigns: [one('missiondescriptions', AUDIT)], groupBy: 'LOCATIONTYPE', dates }),
    plain: () => {
      const audits = counted(ofCampaigns()).filter((some) => campaignOf(some).title === AUDIT && isWithin(some.finishedDate));
      return summed(
        audits,
        (some) => nameIn('locationtypes', some.locationTypeRef),
        ({ score }) => score.value,
        'avg',
      );
    },
  },
  {
    kind: 'CampaignsDurationKpi',
    by: 'by campaign',
    values: () => ({ groupBy: 'CAMPAIGN' }),
    plain: () => {
      const took = ({ finishedDate, _ect }: Plain): number => (Date.parse(finishedDate) - Date.parse(_ect)) / DAY;
      return summed(
        counted().filter((some) => took(some) >= 0),
        (some) => translateStoredText(campaignOf(some)?.title ?? 'OTHER1'),
        took,
        'avg',
      );
    },
  },
  {
    kind: 'CampaignsFreqencyPOSKpi',
    by: 'in a period',
    values: () => ({ dates }),
    isCount: true,
    plain: () => {
      const visits = Object.values(summed(counted().filter(storeOf).filter(inPeriod), storeOf));
      const shown = Array.from({ length: Math.min(10, Math.max(...visits)) }, (_, at) => at + 1);
      return Object.fromEntries(
        shown.map((times) => [times < 10 ? times : '10+', visits.filter((count) => Math.min(count, 10) === times).length]),
      );
    },
  },
  {
    kind: 'CampaignsTemporalProgressKpi',
    by: 'over a year',
    values: () => ({ groupBySlider: 'year', missionType: 'mission' }),
    isCount: true,
    plain: () => {
      const year = [startOfUnit(subtractFromDate(now, 'year', 1), 'day')!, now];
      return summed(
        counted().filter(({ type, finishedDate }) => type === 'mission' && isWithin(finishedDate, year)),
        monthOf('finishedDate'),
      );
    },
  },
  {
    kind: 'CampaignsTemporalProgressKpi',
    by: 'by campaign and day, in a period',
    values: () => ({ groupBy: 'CAMPAIGN', customDateGrouping: 'day', dates }),
    isCount: true,
    isNamed: true,
    plain: () =>
      summed(
        counted().filter(({ finishedDate }) => isWithin(finishedDate)),
        ({ finishedDate, title }) => `${formatDate(new Date(finishedDate), 'YYYY-MM-DD')}/${title ?? 'OTHER1'}`,
      ),
  },
  {
    kind: 'CampaignsTemporalValidationKpi',
    by: 'in a period',
    values: () => ({ customDateGrouping: 'month', dates }),
    isCount: true,
    plain: () =>
      summed(
        finished().filter(({ validatedDate }) => isWithin(validatedDate)),
        monthOf('validatedDate'),
      ),
  },
  {
    kind: 'CampaignsTemporalPOSKpi',
    by: 'in a period',
    values: () => ({ customDateGrouping: 'month', dates }),
    isCount: true,
    plain: () => {
      const visits = counted().filter(({ finishedDate, locationRef }) => locationRef && isWithin(finishedDate));
      return summed(once(visits, storeOf, monthOf('finishedDate')), monthOf('finishedDate'));
    },
  },
  {
    kind: 'CampaignsTemporalValidationPOSKpi',
    by: 'each store at its latest validation',
    values: () => ({ customDateGrouping: 'month' }),
    isCount: true,
    plain: () => {
      const fine = all('missions').filter(
        ({ validated, validatedDate, locationRef }) => validated && validatedDate && locationRef,
      );
      const sorted = fine.sort((some, other) => Date.parse(some.validatedDate) - Date.parse(other.validatedDate));
      return summed(once(sorted, storeOf), monthOf('validatedDate'));
    },
  },
  {
    kind: 'CampaignsTemporalUserKpi',
    by: 'in a period',
    values: () => ({ customDateGrouping: 'month', dates }),
    isCount: true,
    plain: () => {
      const done = counted().filter(({ finishedDate, ownerRef }) => ownerRef && isWithin(finishedDate));
      return summed(
        once(done, ({ ownerRef }) => ownerRef, monthOf('finishedDate')),
        monthOf('finishedDate'),
      );
    },
  },
  {
    kind: 'CampaignsTemporalLearningCurveKpi',
    by: 'in a period',
    values: () => ({ customDateGrouping: 'month', dates }),
    plain: () => {
      const known = finished().filter((some) => judged(some) && isWithin(some.finishedDate));
      return summed(known, monthOf('finishedDate'), ({ validated }) => 100 * Number(validated), 'avg');
    },
  },
  ...(['avg', 'sum', 'count'] as const).flatMap((accumulator): Case[] => [
    {
      kind: 'MissionDatasKpi',
      by: `${accumulator} by month, in a period`,
      values: () => ({ ...degrees(), accumulator, groupBy: 'DATE', customDateGrouping: 'month', dates }),
      plain: () => summed(degreesOf(), monthOf('when'), answerOf, accumulator),
    },
    {
      kind: 'MissionDatasKpi',
      by: `${accumulator} by kind of store, in a period`,
      values: () => ({ ...degrees(), accumulator, groupBy: 'LOCATIONTYPE', dates }),
      plain: () => summed(degreesOf(), (data) => nameIn('locationtypes', missionOf(data).locationTypeRef), answerOf, accumulator),
    },
    {
      kind: 'DatasetKpi',
      by: `${accumulator} by month`,
      values: () => ({ ...column('pieces', 'number'), accumulator, groupByDate: true }),
      plain: () =>
        summed(
          tools().filter(({ pieces }) => pieces !== undefined),
          monthOf('_ect'),
          ({ pieces }) => pieces,
          accumulator,
        ),
    },
    {
      kind: 'SalesDatasKpi',
      by: `${accumulator} over half a year`,
      values: () => ({ category: 'sales', groupBySlider: '6months', accumulator }),
      plain: () => {
        const recent = [startOfUnit(subtractFromDate(now, 'month', 6), 'day')!, now];
        const sales = all('salesdata').filter(
          ({ category, reporting_date: date }) => category === 'sales' && isWithin(date, recent),
        );
        return summed(sales, monthOf('reporting_date'), ({ value }) => value, accumulator);
      },
    },
  ]),
  {
    kind: 'MissionDatasKpi',
    by: 'choices',
    values: () => question('FAQ', 'What did you talk about?'),
    plain: () => summed(answersTo('FAQ', 'What did you talk about?'), answerOf),
  },
  {
    kind: 'MissionDatasKpi',
    by: 'a score over time',
    values: () => {
      const audit = one('missiondescriptions', AUDIT);
      const score = audit.scoring.find(({ isActive }: Plain) => isActive) ?? audit.scoring[0];
      return { missionscores: { selectedDescription: audit, scores: [score] }, customDateGrouping: 'month', dates };
    },
    plain: () => {
      const audits = counted(ofCampaigns()).filter((some) => campaignOf(some).title === AUDIT && isWithin(some.finishedDate));
      return summed(audits, monthOf('finishedDate'), ({ score }) => score.value, 'avg');
    },
  },
  {
    kind: 'DatasetKpi',
    by: 'values',
    values: () => column('state', 'select'),
    plain: () => summed(tools(), ({ state }) => state),
  },
  {
    kind: 'WorkflowOpenedKpi',
    by: 'by month',
    values: () => ({ groupBy: 'GLOBAL', customDateGrouping: 'month' }),
    isCount: true,
    plain: () => summed(requests(), monthOf('_ect')),
  },
  {
    kind: 'WorkflowClosedKpi',
    by: 'by month',
    values: () => ({ groupBy: 'GLOBAL', customDateGrouping: 'month' }),
    isCount: true,
    plain: () =>
      summed(
        requests().filter(({ status }) => status === 'finished'),
        monthOf('finishedDate'),
      ),
  },
  {
    kind: 'WorkflowStatusKpi',
    isCount: true,
    isNamed: true,
    plain: () =>
      summed(
        requests().filter(({ status }) => status !== 'finished' && status !== 'archived'),
        (some) => {
          const { steps } = campaignOf(some).workflow;
          const at = steps.find(({ _id }: Plain) => _id === some.workflowState?.stepId) ?? steps[0];
          return `${at.title}/${campaignOf(some).title}`;
        },
      ),
  },
  {
    kind: 'ProductBatchTemporalKpi',
    by: 'as a share',
    values: () => ({ locationRef: shelf(), useRatio: true, customDateGrouping: 'month' }),
    plain: () => {
      const [due, done] = ['total', 'treated'].map((name) =>
        summed(ofShelf('productbatchdailydata'), monthOf('date'), (day) => day[name]),
      );
      return Object.fromEntries(Object.entries(due!).map(([name, total]) => [name, (100 * done![name]!) / total]));
    },
  },
  {
    kind: 'ProductBatchTimeSpentTemporalKpi',
    by: 'by month',
    values: () => ({ locationRef: shelf(), customDateGrouping: 'month' }),
    plain: () =>
      summed(
        ofShelf('productbatch').filter(({ archived }) => archived),
        monthOf('treatedDate'),
        ({ timeSpent }) => timeSpent ?? 0,
      ),
  },
  {
    kind: 'ProductBatchDailyKpi',
    values: () => ({ locationRef: shelf() }),
    isCount: true,
    isNamed: true,
    plain: () => {
      const tonight = endOfUnit(now, 'day')!.getTime();
      return summed(ofShelf('productbatch'), ({ aisleRef, archived, treatedDate, status, date }) => {
        const aisle = all('aisles').find(({ _id }) => _id === aisleRef);
        const days = Math.ceil((Date.parse(date) - tonight) / DAY);
        const isToday =
          archived && new Date(treatedDate) >= startOfUnit(now, 'day')! && ['markdown', 'withdrawal'].includes(status);
        const isMarkedDown = aisle.markdownDelay > 0 && days <= aisle.markdownDelay;
        const state = archived ? isToday && 'treated' : days <= aisle.withdrawalDelay ? 'withdrawal' : isMarkedDown && 'markdown';
        return state ? `${aisle.title}/${state}` : undefined;
      });
    },
  },
  {
    kind: 'CampaignsTransformationRateKpi',
    values: () => {
      const { missionfields: duedatefield } = question(...goodsDate);
      return { duedatefield, marginDays: 0 };
    },
    isCount: true,
    plain: () =>
      summed(answersTo(...goodsDate), (data) => {
        const { status, finishedDate } = missionOf(data);
        const dayOf = (date: string) => formatDate(new Date(date), 'YYYY-MM-DD');
        return status !== 'finished' ? 'available' : dayOf(finishedDate) <= dayOf(data.answer) ? 'ontime' : 'late';
      }),
  },
  {
    kind: 'PaymentsTemporalKpi',
    by: 'in a period',
    values: () => ({ customDateGrouping: 'month', dates }),
    plain: () =>
      summed(
        all('payments').filter(({ transactionDate }) => isWithin(transactionDate)),
        monthOf('transactionDate'),
        ({ amount }) => -amount,
      ),
  },
  {
    kind: 'CampaignsCorrelationPOSKpi',
    by: 'in a period',
    values: () => ({ yfield: 'SCORE', dates }),
    plain: () => {
      const done = counted().filter((some) => some.locationRef && some.score && isWithin(some.finishedDate));
      return summed(done, storeOf, ({ score }) => score.value, 'avg');
    },
  },
  {
    kind: 'CampaignsCorrelationDataKpi',
    by: 'in a period',
    values: () => {
      const [x, y] = FRIDGES.map((title) => question(CHECK, title).missionfields);
      return { xfield: x, yfield: y, dates };
    },
    plain: () => {
      const { name } = asked(CHECK, FRIDGES[0]);
      const both = answersTo(CHECK, FRIDGES[1]).filter((data) => data[name] && isWithin(data.when));
      return summed(both, ({ missionRef }) => missionRef, answerOf);
    },
  },
];

describe('charts show what a plain sum comes to', () => {
  it.each(CASES)('$kind $by', async ({ kind, values, plain, isCount, isNamed }) => {
    const rows = await rowsOf(kind, values?.() ?? {});
    expectSame(figuresOf(rows, isNamed), plain());
    if (isCount) for (const { keys, value } of rows) expect(keys).toHaveLength(value!);
  });

  it('as places on a map, and as rows of a table', async () => {
    const placed = counted().filter(({ _geoloc, finishedDate }) => _geoloc && isWithin(finishedDate));
    const shown = await rowsOf('CampaignsMapKpi', { dates, status: ['finished'] });
    expect(shown.map(({ _id }) => _id).sort()).toEqual(placed.map(({ _id }) => _id).sort());
    const { missions } = (await rowsOf('CampaignsPivotTableKpi', { dates, status: ['finished'] })) as unknown as MissionTable;
    const ofStores = finished().filter(({ locationRef, finishedDate }) => locationRef && isWithin(finishedDate));
    expect(missions.map(({ _id }) => _id).sort()).toEqual(ofStores.map(({ _id }) => _id).sort());
  });

  it('of the year before, at the place of this year', async () => {
    const recent = { mode: 'calendar' as const, startDate: subtractFromDate(now, 'day', 60), endDate: now };
    const rows = await rowsOf('CampaignsTemporalProgressKpi', { customDateGrouping: 'month', dates: recent }, true);
    const bounds = [recent.startDate, now].map((date) => subtractFromDate(date, 'year', 1));
    const plain = summed(
      counted().filter(({ finishedDate }) => isWithin(finishedDate, bounds)),
      ({ finishedDate }) => month(addToDate(finishedDate, 'year', 1).toISOString()),
    );
    expectSame(figuresOf(rows), plain);
  });
});

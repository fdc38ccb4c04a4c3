/** Ready-made charts of the whole company, and single figures that compare the last week with the one before. */
import type { PipelineStage } from '@contract/wire';
import type { ChartType } from '@design-system/charts/chart-options';
import { dateDifference, parseDate, startOfUnit } from '@helpers/dates';
import { translateKey } from '@helpers/texts';
import type { ChartDefinition, KpiDataRow } from '../kpi-type';
import { lookUpCampaign } from '../pipelines/with-archive';
import { COUNTED } from '../pipelines/conditions';
import { dateBucket } from '../pipelines/date-buckets';
import { type ChartedCampaign, getMissionFinishedChartDefinition } from './campaign-charts';
import { getUserActiveChartDefinition } from './learning-charts';
import { getChartDefinition } from './plain-chart';

/** In how many stores missions were finished, for each of the last seven days. */
export const getLocationVisitedChartDefinition = (): ChartDefinition => ({
  ...getChartDefinition({ title: 'LOCATIONVISITED' }),
  _id: 'location-visited',
  aggregateOptions: [
    COUNTED,
    { $group: { _id: { date: dateBucket('finishedDate'), location: '$locationRef' } } },
    { $group: { _id: '$_id.date', value: { $sum: 1 } } },
    { $sort: { _id: 1 } },
  ],
});

/**
 * A title of exactly 30 characters stays whole. One of 31 is cut to 30 and gets three dots, so a
 * shown name has 33 characters at most.
 */
const LONGEST = 30;

/** The five campaigns with the most finished missions. */
export const getFinishedMissionByCampaignChartDefinition = (timescale = 'last7days'): ChartDefinition => ({
  ...getChartDefinition({ title: 'CAMPAIGNS', timeScale: timescale }),
  _id: `finished-by-campaign-${timescale}`,
  type: 'pie',
  showLegend: true,
  showValues: true,
  legendVerticalAlign: 'middle',
  legendAlign: 'left',
  legendWidth: 150,
  aggregateOptions: [
    COUNTED,
    { $group: { _id: '$descriptionRef', value: { $sum: 1 }, keys: { $addToSet: '$_id' } } },
    ...lookUpCampaign('_id', 'campaign'),
    { $unwind: '$campaign' },
    { $project: { _id: '$campaign.title', value: 1, keys: 1 } },
    { $sort: { value: -1, _id: 1 } },
    { $limit: 5 },
  ],
  // Only the shown name changes here. The value and the mission ids in `keys` pass through as they
  // are.
  mapTransform: (rows) =>
    rows.map((row) => {
      const title = String(row._id);
      return { ...row, _id: title.length > LONGEST ? `${title.slice(0, LONGEST)}...` : title };
    }),
});

/** Counts people by a field of their record, such as the version that they use. */
export function getUserInfoChartDefinition(field = 'version', type: ChartType = 'column', title = 'USERS'): ChartDefinition {
  // People without the field are left out, but a stored null still matches `$exists` and forms its
  // own group. Devices come with the most frequent first, and other fields in the order of their
  // values.
  const aggregateOptions: PipelineStage[] = [
    { $match: { [field]: { $exists: true } } },
    { $group: { _id: `$${field}`, value: { $sum: 1 }, keys: { $addToSet: '$_id' } } },
    { $sort: field === 'device' ? { value: -1 } : { _id: 1 } },
  ];
  // The spread comes first so that the lines below replace its defaults, such as grouping by day.
  // With `groupByDate` false, the keys are drawn as categories and not as dates.
  return {
    ...getChartDefinition({ title, collectionName: 'user', groupByDate: false }),
    _id: `users-by-${field}`,
    customDateGrouping: null,
    type,
    showLegend: true,
    showValues: false,
    aggregateOptions,
  };
}

const WEEK = 7;
/**
 * As a function, it looks the texts up at each call and not once on import.
 */
const lastWeek = (): Partial<ChartDefinition> => ({
  title: translateKey('LAST7DAYS'),
  microInfo: translateKey('COMPAREDTOPREVIOUSWEEK'),
  showAs: 'micro',
});

/** The value of the last week, and its change in whole per cent. The change is 0 if there was nothing in the week before. */
export function comparedWeeks(rows: readonly KpiDataRow[], count: (rows: readonly KpiDataRow[]) => number) {
  const today = startOfUnit(new Date(), 'day') as Date;
  // Whole days before today, with 0 for today. Rounding keeps a fraction of a day from moving a
  // row into the other week.
  const ageOf = ({ _id }: KpiDataRow): number => Math.round(dateDifference(today, parseDate(String(_id)), 'day'));
  // Ages 0 to 6 give week 0 and ages 7 to 13 give week 1. Older rows and days in the future count
  // in neither.
  const [value, previous] = [0, 1].map((week) => count(rows.filter((row) => Math.floor(ageOf(row) / WEEK) === week)));
  // With 12 now and 8 before, this is 100 * 4 / 8 = 50. The check also prevents a division by
  // zero.
  return { value, delta: previous ? Math.round((100 * (value - previous)) / previous) : 0 };
}

const sumOf = (rows: readonly KpiDataRow[]): number => rows.reduce((sum, { value }) => sum + (value ?? 0), 0);
/**
 * Counts distinct keys, because somebody who was active on several days must count once: days with
 * keys [a, b] and [a] give 2, not 3.
 */
const peopleIn = (rows: readonly KpiDataRow[]): number => new Set(rows.flatMap(({ keys }) => keys ?? [])).size;

/**
 * Needs a definition with a stable `_id`, as the new id is built from it. Grouping by day is fixed
 * because `comparedWeeks` reads each row's `_id` as a day.
 */
const compared = (definition: ChartDefinition, count: typeof sumOf): ChartDefinition => ({
  ...definition,
  ...lastWeek(),
  _id: `${definition._id}-two-weeks`,
  kpiFormValues: {
    ...definition.kpiFormValues,
    title: undefined,
    showAs: 'micro',
    customDateGrouping: 'day',
    groupBySlider: null,
    mapTransform: (rows: KpiDataRow[]) => comparedWeeks(rows, count),
  },
});

export const getMissionFinishedDelta2WeekChartDefinition = (campaign: ChartedCampaign): ChartDefinition =>
  compared(getMissionFinishedChartDefinition(campaign, { amount: 2, type: 'column' }), sumOf);

/**
 * The inner definition gets a new random id at each call, so a fixed one for the campaign replaces
 * it. Its timescale defaults to weeks, so an amount of 2 covers both weeks compared.
 */
export const getUserActiveDelta2WeekChartDefinition = (missionDescription: ChartedCampaign): ChartDefinition =>
  compared(
    {
      ...getUserActiveChartDefinition({ missionDescription, type: 'column', amount: 2 }),
      _id: `active-${missionDescription._id}`,
    },
    peopleIn,
  );

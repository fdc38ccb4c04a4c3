/** Sums up the history of a store for each campaign: how often it was done, when and by whom the last time, and a chart. */
import type { ChartOptions } from '@design-system/charts/chart-options';
import { dateDifference, parseDate } from '@helpers/dates';
import { translateKey } from '@helpers/texts';
import { getChartConfig } from '@kpis/display/chart';
import type { DateGrouping } from '@kpis/kpi-type';
import { startOfBucket } from '@kpis/pipelines/date-buckets';
import type { Mission } from '@models/mission.model';
import type { MissionDescription } from '@models/mission-description.model';

export type Check = Pick<Mission, '_id' | 'title' | 'descriptionRef' | 'ownerDisplayName'> & { finishedDate: string };

export interface HistoryCard {
  _id: string;
  icon: string;
  color?: string;
  title: string;
  count: number;
  lastDate: string;
  /** Who has done the campaign the last time. */
  user?: string;
  chartConfig: ChartOptions;
}

/** How the chart groups its columns, by the number of days that it covers: too many columns would be unreadable. */
const GROUPINGS: [days: number, grouping: DateGrouping][] = [
  [2, 'hour'],
  [45, 'day'],
  [300, 'week'],
  [Infinity, 'month'],
];

/** The campaign that was done last comes first. `checks` must be sorted by date, the newest first. */
export function historyCards(campaigns: readonly MissionDescription[], checks: readonly Check[]): HistoryCard[] {
  const byCampaign = new Map<string | undefined, Check[]>();
  for (const check of checks) {
    const known = byCampaign.get(check.descriptionRef);
    if (known) known.push(check);
    else byCampaign.set(check.descriptionRef, [check]);
  }
  const cards = new Map<string, HistoryCard>();
  for (const { _id, title = '', processIcon, color } of campaigns) {
    const own = byCampaign.get(_id);
    if (!own || cards.has(_id)) continue;
    const [{ finishedDate, ownerDisplayName }] = own as [Check];
    cards.set(_id, {
      _id,
      title,
      color,
      icon: processIcon || 'campaign',
      count: own.length,
      lastDate: finishedDate,
      user: ownerDisplayName,
      chartConfig: activityOf(own),
    });
  }
  return [...cards.values()].sort((one, other) => (one.lastDate < other.lastDate ? 1 : -1));
}

function activityOf(checks: Check[]): ChartOptions {
  const dates = checks.map(({ finishedDate }) => finishedDate);
  const days = dateDifference(dates[0] ?? '', dates.at(-1) ?? '', 'day');
  const grouping = GROUPINGS.find(([most]) => days <= most)?.[1] ?? 'month';
  const counts = new Map<number, number>();
  for (const date of dates) {
    const bucket = startOfBucket(parseDate(date), grouping).getTime();
    counts.set(bucket, (counts.get(bucket) ?? 0) + 1);
  }
  const rows = Array.from(counts, ([time, value]) => ({ _id: new Date(time).toISOString(), value }));
  const shown = { showAs: 'chart' as const, showLegend: false, showValues: false, groupByDate: true, kpiFormValues: {} };
  return getChartConfig({ ...shown, title: translateKey('ACTIVITY'), type: 'column', customDateGrouping: grouping }, rows);
}

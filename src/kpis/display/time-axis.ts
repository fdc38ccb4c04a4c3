/** The time axis of a chart: its labels and their distance, and rows for periods without records. */
import { asUTC } from '@design-system/charts/chart-dates';
import type { ChartAxis } from '@design-system/charts/chart-options';
import { dateRangeFromPreset } from '@helpers/date-filters';
import type { ChartDefinition, DateGrouping, KpiDataRow } from '../kpi-type';
import { dateOfKey, getDates, groupingOfDefinition, nextBucket, startOfBucket } from '../pipelines/date-buckets';

const DAY = 86_400_000;
const MONTH = 30 * DAY;
const YEAR = 360 * DAY;
const isLong = (slider: string): boolean => /^slider-(3months|6months|year)$/.test(slider);

/** `slider` is "slider-" followed by the name of the time tab. */
export function getDateTimeFormat(grouping?: DateGrouping | null, slider = 'slider-'): string {
  return `{value:${formatOf(grouping, slider)}}`;
}

function formatOf(grouping: DateGrouping | null | undefined, slider: string): string {
  switch (grouping) {
    case 'hour':
      return isLong(slider) ? '%e %b' : '%e %b %H:%M';
    case 'day':
      return slider === 'slider-year' ? '%e %b %y' : '%e %b';
    case 'week':
      return isLong(slider) ? '%e %b %y' : '%e %b';
    case 'month':
      return '%b %y';
    case 'year':
      return '%Y';
    default:
      if (slider === 'slider-day') return '%e %b %H:%M';
      if (slider === 'slider-week' || slider === 'slider-month') return '%e %b';
      return isLong(slider) || slider === 'slider-2' ? '%b %y' : '%e. %b';
  }
}

/** The distance between two labels in milliseconds, or null if the chart should choose it. */
export function getDateTimeIntervalByGroupingDate(grouping?: DateGrouping | null, slider = 'slider-'): number | null {
  if (slider === 'slider-') return null;
  switch (grouping) {
    case 'hour':
      return isLong(slider) ? MONTH : DAY / 24;
    case 'day':
    case 'week':
      return isLong(slider) ? MONTH : DAY;
    case 'month':
      return MONTH;
    case 'year':
      return slider === 'slider-year' ? YEAR : MONTH;
    default:
      if (slider === 'slider-3months') return 7 * DAY;
      if (isLong(slider) || slider === 'slider-2') return MONTH;
      return /^slider-(day|week|month)$/.test(slider) ? DAY : null;
  }
}

/** The axis covers the whole period that was chosen. With a single bucket, it would otherwise only cover some hours. */
export function timeAxis(definition: ChartDefinition, moments: readonly number[] = []): ChartAxis {
  const grouping = groupingOfDefinition(definition);
  const slider = `slider-${definition.kpiFormValues?.groupBySlider ?? ''}`;
  const format = getDateTimeFormat(grouping, slider);
  const axis: ChartAxis = { type: 'datetime', labels: { format }, ...(grouping && { unit: grouping }) };
  const tickInterval = getDateTimeIntervalByGroupingDate(grouping, slider);
  const [first, last] = spanOf(definition);
  if (grouping && !first && moments.length) {
    // Without a start date, one bucket is left free before the first point, and one after the last.
    const [least, most] = moments.reduce(([low, high], one) => [Math.min(low, one), Math.max(high, one)], [Infinity, -Infinity]);
    const length = nextBucket(new Date(most), grouping).getTime() - most;
    return { ...axis, tickInterval: Math.max(length, tickInterval ?? 0), min: least - length, max: most + length };
  }
  if (!grouping || !first || !last) return { ...axis, tickInterval };
  const [start, end] = [startOfBucket(first, grouping), startOfBucket(last, grouping)];
  // Columns are drawn around their date, so they need half a bucket more on both sides.
  const isColumn = definition.type === 'column';
  const half = isColumn ? (nextBucket(start, grouping).getTime() - start.getTime()) / 2 : 0;
  return { ...axis, tickInterval, from: asUTC(first), min: asUTC(start) - half, max: asUTC(end) + half };
}

function spanOf({ kpiFormValues, timescale, endDate }: ChartDefinition): (Date | undefined)[] {
  const preset = timescale ? dateRangeFromPreset(timescale, endDate) : undefined;
  const { startDate, endDate: end } = kpiFormValues ? getDates(kpiFormValues) : { startDate: preset?.[0], endDate: preset?.[1] };
  const now = new Date();
  // The end date itself is not part of the period.
  const last = end ? new Date(new Date(end).getTime() - 1) : now;
  return [startDate ? new Date(startDate) : undefined, last > now && startDate ? now : last];
}

/**
 * Adds the buckets without records, for which the backend returns no rows. There, a count is 0, an average has a gap, and
 * a running total stays the same. Otherwise, the line from one point to the next would show figures that do not exist.
 */
export function withMissingBuckets(definition: ChartDefinition, rows: readonly KpiDataRow[]): readonly KpiDataRow[] {
  const grouping = groupingOfDefinition(definition);
  if (!grouping) return rows;
  const dateOf = ({ _id }: KpiDataRow): number => {
    const key = typeof _id === 'object' && _id !== null && 'date' in _id ? _id.date : (_id as string);
    const date = dateOfKey(key, grouping);
    return date ? startOfBucket(date, grouping).getTime() : NaN;
  };
  const moments = rows.map(dateOf);
  const [first, latest] = [Math.min(...moments), Math.max(...moments)];
  const isAddedUp = definition.kpiFormValues?.['showCumulate'] === true;
  const today = startOfBucket(spanOf(definition)[1] ?? new Date(), grouping).getTime();
  // A running total continues to the end of the chosen period, but not beyond today.
  const last = isAddedUp ? Math.max(latest, today) : latest;
  if (!Number.isFinite(first) || last === first) return rows;
  const series = new Map<string, Map<number, KpiDataRow>>();
  for (const [index, row] of rows.entries()) {
    const name = JSON.stringify([row.serie, (row._id as { title?: string } | null)?.title]);
    const known = series.get(name) ?? new Map<number, KpiDataRow>();
    series.set(name, known.set(moments[index], row));
  }
  const isAverage = definition.legendValue === 'avg';
  return [...series.values()].flatMap((known) => {
    const filled: KpiDataRow[] = [];
    const [any] = known.values();
    const end = any.isPreviousYear ? latest : Math.min(last, Math.max(today, ...known.keys()));
    for (let date = new Date(first); date.getTime() <= end; date = nextBucket(date, grouping)) {
      const { _id, serie, color, isPreviousYear } = any;
      const isParted = typeof _id === 'object' && _id !== null && 'title' in _id;
      const value = isAverage ? null : isAddedUp ? (filled.at(-1)?.value ?? 0) : 0;
      const missing = { _id: isParted ? { ..._id, date } : date, serie, color, isPreviousYear, value, keys: [] };
      filled.push(known.get(date.getTime()) ?? missing);
    }
    return filled;
  });
}

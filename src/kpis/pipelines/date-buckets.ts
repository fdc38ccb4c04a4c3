/**
 * Puts moments into buckets, such as days or months. Decides which period a chart covers and how long its buckets are, and
 * reads their keys.
 */
import { asUTC } from '@design-system/charts/chart-dates';
import { type DateFilter, type DateRangeValue, dateFilterToRange, dateRangeFilterFromValue } from '@helpers/date-filters';
import { type DateInput, addToDate, currentTimeZone, dateDifference, parseDate, subtractFromDate } from '@helpers/dates';
import type { ChartDefinition, DateGrouping, KpiFormValues, TimeTab } from '../kpi-type';

export interface DateBounds {
  startDate?: string;
  endDate?: string;
}

/** The period of each tab, and the grouping of its points. */
export const TIME_TABS: Record<TimeTab, { grouping: DateGrouping; amount: number; timescale: string }> = {
  day: { grouping: 'hour', amount: 1, timescale: 'day' },
  week: { grouping: 'day', amount: 1, timescale: 'week' },
  month: { grouping: 'day', amount: 4, timescale: 'week' },
  '3months': { grouping: 'month', amount: 3, timescale: 'month' },
  '6months': { grouping: 'month', amount: 6, timescale: 'month' },
  year: { grouping: 'month', amount: 1, timescale: 'year' },
};

const FORMATS: Record<DateGrouping, string> = {
  hour: '%Y-%m-%d %H:00',
  day: '%Y-%m-%d',
  week: '%G-%V',
  month: '%Y-%m',
  year: '%Y',
};

export const timeTabOf = ({ groupBySlider }: KpiFormValues): (typeof TIME_TABS)[TimeTab] | undefined =>
  Object.hasOwn(TIME_TABS, String(groupBySlider)) ? TIME_TABS[String(groupBySlider) as TimeTab] : undefined;

/**
 * For periods of more days than this, charts have a point for each week, and above `MOST_WEEKS` days one for each month.
 * More points would be hard to read.
 */
const MOST_DAYS = 14;
const MOST_WEEKS = 92;

/** The grouping that suits the length of a period. */
export function groupingFor({ startDate, endDate }: DateBounds): DateGrouping {
  const days = dateDifference(endDate ?? new Date(), startDate ?? new Date(0), 'day');
  return days > MOST_WEEKS ? 'month' : days > MOST_DAYS ? 'week' : 'day';
}

/** The grouping that the user has chosen or, without one, that which suits the period. Calendars always have days. */
export function groupingOf(values: KpiFormValues): DateGrouping {
  if (values.showAs === 'calendar') return 'day';
  const suited = timeTabOf(values)?.grouping ?? (values.customDates ? groupingFor(getDates(values)) : 'day');
  return values.customDateGrouping ?? suited;
}

/** The format in which the backend writes the bucket of a moment. */
export const getDateFormat = (grouping?: string | null): string =>
  Object.hasOwn(FORMATS, grouping ?? '') ? FORMATS[grouping as DateGrouping] : FORMATS.day;

export interface DatedBy {
  dateField: string;
  /** The date for records that have no `dateField`. */
  elseField?: string;
}

/** An expression for the moment of a record. */
export const momentOf = ({ dateField, elseField }: DatedBy): unknown =>
  elseField ? { $ifNull: [`$${dateField}`, `$${elseField}`] } : `$${dateField}`;

/** An expression for the bucket of a date, in the user's time zone. */
export const dateBucket = (by: string | DatedBy, grouping?: string | null) => ({
  $dateToString: {
    date: typeof by === 'string' ? `$${by}` : momentOf(by),
    format: getDateFormat(grouping),
    timezone: currentTimeZone(),
  },
});

const isFilter = (dates: DateFilter | DateRangeValue): dates is DateFilter => 'operator' in dates;

const rangeOf = (dates: DateFilter | DateRangeValue | null | undefined): DateRangeValue | undefined =>
  (dates && isFilter(dates) ? dateFilterToRange(dates) : dates) ?? undefined;

const saysNothing = (dates: KpiFormValues['dates']): boolean =>
  !dates || (dates.mode === null && dates.startDate === null && dates.endDate === null);

/**
 * The period that a chart covers. "In the last 7 days" moves with today. Older charts also contain the dates of the day on
 * which this was chosen, and these are ignored.
 */
export function timeOf(values: KpiFormValues): DateRangeValue | undefined {
  const { dates, customDates } = values;
  const tab = timeTabOf(values);
  if (tab) return { mode: 'dynamic', amount: tab.amount, timescale: tab.timescale };
  const isChosen = customDates && isFilter(customDates);
  return isChosen || saysNothing(dates) ? rangeOf(customDates) : (dates ?? undefined);
}

/** The start and the end of the period that is counted. Both are missing if the form has no period. */
export function getDates(values: KpiFormValues, isPreviousYear = false): DateBounds {
  const bounds = dateRangeFilterFromValue(timeOf(values));
  if (!isPreviousYear) return bounds;
  const before = (date?: string): string | undefined => date && subtractFromDate(date, 'year', 1).toISOString();
  return {
    ...(bounds.startDate && { startDate: before(bounds.startDate) }),
    ...(bounds.endDate && { endDate: before(bounds.endDate) }),
  };
}

/** The grouping that applies to a definition. */
export const groupingOfDefinition = ({ kpiFormValues, customDateGrouping }: ChartDefinition): DateGrouping | null =>
  kpiFormValues?.customDateGrouping ?? customDateGrouping ?? null;

/** The start of a bucket, or null if the key does not belong to one. If weeks are counted, "2026-05" is the fifth week, not May. */
export function dateOfKey(key: DateInput | null | undefined, grouping?: string | null): Date | null {
  const [, year, week] = /^(\d{4})(?:-(\d{1,2}))?$/.exec(String(key)) ?? [];
  if (week && grouping === 'week') return mondayOf(Number(year), Number(week));
  const date = year && !week ? new Date(Number(year), 0, 1) : parseDate(key);
  return date && !Number.isNaN(date.getTime()) ? date : null;
}

/** The 4th of January is always in the first week. */
function mondayOf(year: number, week: number): Date {
  const fourth = new Date(year, 0, 4);
  return new Date(year, 0, 4 - ((fourth.getDay() + 6) % 7) + 7 * (week - 1));
}

/** The position of a bucket on the axis of a chart, which shows the user's local time. */
export function fixDates(definition: ChartDefinition, key?: DateInput | null): number {
  const date = dateOfKey(key, groupingOfDefinition(definition)) ?? new Date();
  return definition.disableLocalTimeZone ? date.getTime() : asUTC(date);
}

/** The start of the bucket that contains a moment. */
export function startOfBucket(date: Date, grouping: DateGrouping): Date {
  const [year, month, day] = [date.getFullYear(), date.getMonth(), date.getDate()];
  if (grouping === 'year') return new Date(year, 0, 1);
  if (grouping === 'month') return new Date(year, month, 1);
  if (grouping === 'week') return new Date(year, month, day - ((date.getDay() + 6) % 7));
  return grouping === 'day' ? new Date(year, month, day) : new Date(year, month, day, date.getHours());
}

export const nextBucket = (date: Date, grouping: DateGrouping): Date => addToDate(date, grouping, 1);

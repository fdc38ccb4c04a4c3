/** Moments as buckets: which time a chart covers, what one point of it stands for, and how its keys are read. */
import { asUTC } from '@design-system/charts/chart-dates';
import {
  type DateFilter,
  type DateRangeValue,
  dateFilterToRange,
  dateRangeFilterFromValue,
} from '@design-system/foundation/helpers/date-filters';
import {
  type DateInput,
  addToDate,
  currentTimeZone,
  dateDifference,
  parseDate,
  subtractFromDate,
} from '@design-system/foundation/helpers/dates';
import type { ChartDefinition, DateGrouping, KpiFormValues, TimeTab } from '../kpi-type';

export interface DateBounds {
  startDate?: string;
  endDate?: string;
}

/** What each tab covers, and the time of one point in it. */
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

/** So many points are read at a glance. */
const MOST_DAYS = 14;
const MOST_WEEKS = 92;

/** By its length. */
export function groupingFor({ startDate, endDate }: DateBounds): DateGrouping {
  const days = dateDifference(endDate ?? new Date(), startDate ?? new Date(0), 'day');
  return days > MOST_WEEKS ? 'month' : days > MOST_DAYS ? 'week' : 'day';
}

/** The one chosen by hand wins over what suits the time. A calendar has days. */
export function groupingOf(values: KpiFormValues): DateGrouping {
  if (values.showAs === 'calendar') return 'day';
  const suited = timeTabOf(values)?.grouping ?? (values.customDates ? groupingFor(getDates(values)) : 'day');
  return values.customDateGrouping ?? suited;
}

/** How the backend writes a moment as a bucket. */
export const getDateFormat = (grouping?: string | null): string =>
  Object.hasOwn(FORMATS, grouping ?? '') ? FORMATS[grouping as DateGrouping] : FORMATS.day;

export interface DatedBy {
  dateField: string;
  /** The date of records without the other one. */
  elseField?: string;
}

/** The moment of a record, as an expression. */
export const momentOf = ({ dateField, elseField }: DatedBy): unknown =>
  elseField ? { $ifNull: [`$${dateField}`, `$${elseField}`] } : `$${dateField}`;

/** The bucket of a date field, by the clock of the reader. */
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
 * What a chart covers. "In the last 7 days" moves with today: dates that older charts have stored beside it are those of the
 * day on which it was chosen.
 */
export function timeOf(values: KpiFormValues): DateRangeValue | undefined {
  const { dates, customDates } = values;
  const tab = timeTabOf(values);
  if (tab) return { mode: 'dynamic', amount: tab.amount, timescale: tab.timescale };
  const isChosen = customDates && isFilter(customDates);
  return isChosen || saysNothing(dates) ? rangeOf(customDates) : (dates ?? undefined);
}

/** The time that is counted; open where the form says nothing. */
export function getDates(values: KpiFormValues, isPreviousYear = false): DateBounds {
  const bounds = dateRangeFilterFromValue(timeOf(values));
  if (!isPreviousYear) return bounds;
  const before = (date?: string): string | undefined => date && subtractFromDate(date, 'year', 1).toISOString();
  return {
    ...(bounds.startDate && { startDate: before(bounds.startDate) }),
    ...(bounds.endDate && { endDate: before(bounds.endDate) }),
  };
}

/** The grouping that is in force for a definition. */
export const groupingOfDefinition = ({ kpiFormValues, customDateGrouping }: ChartDefinition): DateGrouping | null =>
  kpiFormValues?.customDateGrouping ?? customDateGrouping ?? null;

/** Where a bucket begins; nothing when the key is none. "2026-05" is the fifth week where weeks are counted. */
export function dateOfKey(key: DateInput | null | undefined, grouping?: string | null): Date | null {
  const [, year, week] = /^(\d{4})(?:-(\d{1,2}))?$/.exec(String(key)) ?? [];
  if (week && grouping === 'week') return mondayOf(Number(year), Number(week));
  const date = year && !week ? new Date(Number(year), 0, 1) : parseDate(key);
  return date && !Number.isNaN(date.getTime()) ? date : null;
}

/** 4 January always lies in the first week. */
function mondayOf(year: number, week: number): Date {
  const fourth = new Date(year, 0, 4);
  return new Date(year, 0, 4 - ((fourth.getDay() + 6) % 7) + 7 * (week - 1));
}

/** Where a bucket stands on the axis of a chart, whose clock is that of the reader. */
export function fixDates(definition: ChartDefinition, key?: DateInput | null): number {
  const date = dateOfKey(key, groupingOfDefinition(definition)) ?? new Date();
  return definition.disableLocalTimeZone ? date.getTime() : asUTC(date);
}

/** The beginning of the bucket in which a moment lies. */
export function startOfBucket(date: Date, grouping: DateGrouping): Date {
  const [year, month, day] = [date.getFullYear(), date.getMonth(), date.getDate()];
  if (grouping === 'year') return new Date(year, 0, 1);
  if (grouping === 'month') return new Date(year, month, 1);
  if (grouping === 'week') return new Date(year, month, day - ((date.getDay() + 6) % 7));
  return grouping === 'day' ? new Date(year, month, day) : new Date(year, month, day, date.getHours());
}

export const nextBucket = (date: Date, grouping: DateGrouping): Date => addToDate(date, grouping, 1);

/**
 * Converts between the three forms of a date range: the value of a date-range field, a filter with operator and value, and
 * a pair of ISO texts.
 */
import { type DateInput, addToDate, dayOf, endOfUnit, isDateValue, parseDate, startOfUnit } from './dates';

export interface DateRangeValue {
  /** Fixed dates, or a period that moves with today. */
  mode: 'calendar' | 'dynamic';
  startDate?: DateInput | null;
  endDate?: DateInput | null;
  /** How many units the moving period reaches back. */
  amount?: number;
  /** A unit, or the name of a preset such as "last30days". */
  timescale?: string;
  /** Uses whole calendar units instead of a period that ends now. */
  notsliding?: boolean;
}

export enum DateFilterOperator {
  absoluteAfter = 'absoluteAfter',
  absoluteBefore = 'absoluteBefore',
  absoluteOn = 'absoluteOn',
  absoluteRange = 'absoluteRange',
  relativeDay = 'relativeDay',
  relativeWeek = 'relativeWeek',
  relativeMonth = 'relativeMonth',
  relativeQuarter = 'relativeQuarter',
  relativeYear = 'relativeYear',
}

export interface DateFilter {
  operator: DateFilterOperator;
  value?: unknown;
}

const RELATIVE_UNITS: Partial<Record<DateFilterOperator, string>> = {
  relativeDay: 'day',
  relativeWeek: 'week',
  relativeMonth: 'month',
  relativeQuarter: 'quarter',
  relativeYear: 'year',
};

/** For each preset: how many units it reaches back, and the unit at whose start it begins. */
const PRESETS: Record<string, [back: number, unit: string, start: string]> = {
  last7days: [7, 'day', 'day'],
  last30days: [30, 'day', 'day'],
  '30days': [30, 'day', 'day'],
  last90days: [90, 'day', 'day'],
  last365days: [365, 'day', 'day'],
  lastweek: [0, 'week', 'week'],
  lastmonth: [0, 'month', 'month'],
  lastquarter: [2, 'month', 'month'],
  '6months': [6, 'month', 'month'],
  lastyear: [0, 'year', 'year'],
  '1year': [0, 'year', 'year'],
};

/**
 * The range that ends at `reference` (now) and reaches back by a preset, or by `amount` of the unit that `preset`
 * names. `previous` gives the period before it, for comparisons.
 */
export function dateRangeFromPreset(
  preset: string,
  reference?: DateInput | null,
  amount = 7,
  notsliding = false,
  previous = false,
): [start: string, end: string] {
  const end = parseDate(reference) ?? new Date();
  const count = amount || 7;
  const [back, unit, startUnit] = Object.hasOwn(PRESETS, preset)
    ? PRESETS[preset]
    : [notsliding ? Math.max(count - 1, 0) : count, preset, notsliding ? preset : 'day'];
  const first = addToDate(end, unit, -back);
  const start = startOfUnit(first, startUnit) ?? startOfUnit(first, 'day') ?? first;
  const range = previous ? [start, end].map((date) => addToDate(date, unit, -back)) : [start, end];
  return [range[0].toISOString(), range[1].toISOString()];
}

/** The bounds of a date-range field's value as ISO texts; a missing bound is left out. */
export function dateRangeFilterFromValue(range: DateRangeValue | null | undefined): { startDate?: string; endDate?: string } {
  if (range?.mode === 'dynamic') {
    if (!range.timescale || !((range.amount ?? 0) > 0)) return {};
    const [startDate, endDate] = dateRangeFromPreset(range.timescale, null, range.amount, range.notsliding);
    return { startDate, endDate };
  }
  return {
    ...(range?.startDate && { startDate: isoText(range.startDate) }),
    ...(range?.endDate && { endDate: isoText(range.endDate) }),
  };
}

const isoText = (date: DateInput): string => (typeof date === 'string' ? date : parseDate(date).toISOString());

/** The moment or pair of moments that a filter stands for, as ISO texts; null when the value does not fit the operator. */
export function dateFilterValue(operator: DateFilterOperator, value: unknown): string | [string, string] | null {
  const unit = RELATIVE_UNITS[operator];
  // A period that reaches back ends now: dates in the future lie outside.
  if (unit)
    return typeof value === 'number' ? wholeDays(addToDate(startOfUnit(new Date(), 'day'), unit, -value), new Date()) : null;
  if (operator === DateFilterOperator.absoluteRange)
    return Array.isArray(value) ? wholeDays(dayOf(value[0]), dayOf(value[1])) : null;
  const day = wholeDays(dayOf(value), dayOf(value));
  return operator === DateFilterOperator.absoluteOn ? day : (day?.[0] ?? null);
}

/** From the first moment of the first day to the last moment of the last one. */
function wholeDays(first: unknown, last: unknown): [string, string] | null {
  const start = isDateValue(first) && startOfUnit(first, 'day');
  const end = isDateValue(last) && endOfUnit(last, 'day');
  return start && end ? [start.toISOString(), end.toISOString()] : null;
}

/** Turns a filter into the value of a date-range field. */
export function dateFilterToRange(filter: DateFilter | null | undefined): DateRangeValue | undefined {
  if (!filter) return undefined;
  const bounds = dateFilterValue(filter.operator, filter.value);
  if (Array.isArray(bounds)) return { mode: 'calendar', startDate: bounds[0], endDate: bounds[1] };
  // "After" a day begins with the next one; "before" it ends with the last moment of the one before.
  if (filter.operator === DateFilterOperator.absoluteBefore)
    return { mode: 'calendar', startDate: null, endDate: bounds && momentBeside(bounds, -1).toISOString() };
  return { mode: 'calendar', startDate: bounds && addToDate(bounds, 'day', 1).toISOString(), endDate: null };
}

const momentBeside = (date: DateInput, milliseconds: number): Date => new Date(parseDate(date).getTime() + milliseconds);

/** Turns the value of a date-range field into a filter. */
export function dateRangeToFilter(range: DateRangeValue | null | undefined): DateFilter | undefined {
  if (!range) return undefined;
  const { mode, startDate, endDate, amount, timescale } = range;
  if (mode === 'dynamic') {
    const operator = Object.values(DateFilterOperator).find((name) => RELATIVE_UNITS[name] === timescale);
    return operator && timescale !== 'quarter' ? { operator, value: amount } : undefined;
  }
  if (startDate && endDate) return { operator: DateFilterOperator.absoluteRange, value: [startDate, endDate] };
  if (startDate) return { operator: DateFilterOperator.absoluteAfter, value: dayOf(addToDate(dayOf(startDate), 'day', -1)) };
  return endDate ? { operator: DateFilterOperator.absoluteBefore, value: dayOf(momentBeside(endDate, 1)) } : undefined;
}

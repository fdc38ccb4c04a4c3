/** What the recurrence field stores, as a rule of the iCalendar standard (RFC 5545). */
import { type ByWeekday, Frequency, type Options, RRule, Weekday } from 'rrule';
import { type DateInput, parseDate } from './dates';
import { compactList } from './objects';

export interface RecurrenceValue {
  options?: RecurrenceOptions;
  schedule?: RecurrenceSchedule;
  /** A finished rule; it counts before the other two. */
  rrule?: StoredRule | null;
}

export interface RecurrenceOptions {
  frequency?: 'ZUVEXADAY' | 'ZUVEXAWEEK' | 'MONTH' | (string & {});
  interval?: number;
  /** One hour of the day or several. */
  byhour?: number | number[];
  /** "MONDAY" … */
  weekOptions?: { byweekday?: string[] };
  monthOptions?: {
    mode?: 'MONTHDAY' | 'WEEKDAY';
    bymonthday?: number | number[];
    /** "FIRST", "SECOND", "THIRD" or "ZUVEXALAST"; without a week every such day counts. */
    byweekday?: { week?: string; weekday?: string };
  };
}

export interface RecurrenceSchedule {
  start?: { date?: DateInput | null };
  end?: { mode?: 'FIXEDBYCOUNT' | 'FIXEDBYDATE' | (string & {}); count?: number; date?: DateInput | null };
}

type StoredWeekday = ByWeekday | { weekday: number; n?: number };
type StoredRule = Partial<Omit<Options, 'dtstart' | 'until' | 'byweekday'>> & {
  dtstart?: DateInput | null;
  until?: DateInput | null;
  byweekday?: StoredWeekday | StoredWeekday[] | null;
};

const FREQUENCIES: Partial<Record<string, Frequency>> = {
  ZUVEXADAY: Frequency.DAILY,
  ZUVEXAWEEK: Frequency.WEEKLY,
  MONTH: Frequency.MONTHLY,
};
const WEEKDAYS: Partial<Record<string, Weekday>> = {
  MONDAY: RRule.MO,
  TUESDAY: RRule.TU,
  WEDNESDAY: RRule.WE,
  THURSDAY: RRule.TH,
  FRIDAY: RRule.FR,
  SATURDAY: RRule.SA,
  SUNDAY: RRule.SU,
};
const WEEKS: Partial<Record<string, number>> = { FIRST: 1, SECOND: 2, THIRD: 3, ZUVEXALAST: -1 };

export const recurrenceRuleOptions = ({ options = {}, schedule = {} }: RecurrenceValue): StoredRule => ({
  ...recurrenceFrequencyOptions(options),
  ...recurrenceScheduleOptions(schedule),
});

export function recurrenceFrequencyOptions(options: RecurrenceOptions): StoredRule {
  const { frequency = '', interval, byhour, weekOptions, monthOptions } = options;
  const rule: StoredRule = { byhour, byminute: 0, bysecond: 0, freq: FREQUENCIES[frequency], interval };
  if (frequency === 'ZUVEXAWEEK') {
    return { ...rule, byweekday: compactList(weekOptions?.byweekday?.map((name) => WEEKDAYS[name])) };
  }
  if (frequency !== 'MONTH') return rule;
  if (monthOptions?.mode === 'MONTHDAY') return { ...rule, bymonthday: monthOptions.bymonthday };
  if (monthOptions?.mode !== 'WEEKDAY') return rule;
  const { week = '', weekday = '' } = monthOptions.byweekday ?? {};
  const nth = WEEKS[week];
  return { ...rule, byweekday: nth ? WEEKDAYS[weekday]?.nth(nth) : WEEKDAYS[weekday] };
}

export function recurrenceScheduleOptions({ start, end }: RecurrenceSchedule): StoredRule {
  return {
    ...(start?.date && { dtstart: start.date }),
    ...(end?.mode === 'FIXEDBYCOUNT' && end.count && { count: end.count }),
    ...(end?.mode === 'FIXEDBYDATE' && end.date && { until: end.date }),
  };
}

/**
 * The rule of a stored value. Its dates bear the local clock as if it were UTC, as the library wants them, and the time
 * zone is named beside them. What began in the past goes on from this minute.
 */
export function buildRecurrenceRule(value: RecurrenceValue, timeZone?: string | null): RRule {
  const options = value.rrule ?? recurrenceRuleOptions(value);
  const { dtstart, until, byweekday } = options;
  const now = wholeMinute(new Date());
  const start = dtstart ? wholeMinute(parseDate(dtstart)) : now;
  const rule = {
    ...options,
    dtstart: toFloating(start > now ? start : now),
    until: until ? toFloating(wholeMinute(parseDate(until))) : null,
    byweekday: Array.isArray(byweekday) ? byweekday.map(toWeekday) : byweekday && toWeekday(byweekday),
    tzid: timeZone ?? options.tzid,
  };
  // A member without a value would hide the library's own.
  return new RRule(Object.fromEntries(Object.entries(rule).filter(([, member]) => member !== undefined && member !== null)));
}

/** The first occurrence from now on. */
export function nextRecurrenceDate(value: RecurrenceValue): Date | undefined {
  const next = buildRecurrenceRule(value).after(toFloating(new Date()), true);
  return next ? fromFloating(next) : undefined;
}

/** The next occurrences, at most `max` of them. */
export function listRecurrenceDates(value: RecurrenceValue, { max }: { max: number }): Date[] {
  return buildRecurrenceRule(value)
    .all((_, index) => index < max)
    .map(fromFloating);
}

const toWeekday = (day: StoredWeekday): ByWeekday =>
  typeof day === 'object' && !(day instanceof Weekday) ? new Weekday(day.weekday, day.n) : day;

function wholeMinute(date: Date): Date {
  const copy = new Date(date);
  copy.setSeconds(0, 0);
  return copy;
}

const toFloating = (date: Date): Date =>
  new Date(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate(), date.getHours(), date.getMinutes(), date.getSeconds()));

const fromFloating = (date: Date): Date =>
  new Date(
    date.getUTCFullYear(),
    date.getUTCMonth(),
    date.getUTCDate(),
    date.getUTCHours(),
    date.getUTCMinutes(),
    date.getUTCSeconds(),
  );

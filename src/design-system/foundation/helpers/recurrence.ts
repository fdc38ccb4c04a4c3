/**
 * What the recurrence field stores, as a rule of the iCalendar standard (RFC 5545). Client and backend ask here when
 * something comes next, so that a preview promises what is published.
 */
import type { ByWeekday, Options, RRule as Rule, Weekday as RuleWeekday } from 'rrule';
import * as library from 'rrule';
import { type DateInput, isDateValue, parseDate } from './dates';
import { compactList, isEmptyValue } from './objects';
import { clockIn, momentIn } from './time-zones';

/** Node hands the library over as the default of a module, bundlers as the module itself. */
const { Frequency, RRule, Weekday } = (Reflect.get(library, 'default') ?? library) as typeof library;

export interface RecurrenceValue {
  options?: RecurrenceOptions;
  schedule?: RecurrenceSchedule;
  /** A finished rule; it counts before the other two. */
  rrule?: StoredRule | null;
  /** By whose clock the hours and days are meant; without it by that of whoever asks. */
  timeZone?: string;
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

const FREQUENCIES: Partial<Record<string, number>> = {
  ZUVEXADAY: Frequency.DAILY,
  ZUVEXAWEEK: Frequency.WEEKLY,
  MONTH: Frequency.MONTHLY,
};
const WEEKDAYS: Partial<Record<string, RuleWeekday>> = {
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

/** Days that were left open are that of the beginning, as the standard has it. */
export function completeRecurrence({ options = {}, schedule, timeZone }: RecurrenceValue): RecurrenceOptions {
  const { frequency, weekOptions, monthOptions } = options;
  const start = clockAt(schedule?.start?.date ? parseDate(schedule.start.date) : new Date(), timeZone);
  const weekday = Object.keys(WEEKDAYS)[(start.getDay() + 6) % 7];
  if (frequency === 'ZUVEXAWEEK' && weekday && !weekOptions?.byweekday?.length)
    return { ...options, weekOptions: { byweekday: [weekday] } };
  const { week, weekday: chosen } = monthOptions?.byweekday ?? {};
  return frequency === 'MONTH' && monthOptions?.mode === 'WEEKDAY' && week && !chosen
    ? { ...options, monthOptions: { ...monthOptions, byweekday: { week, weekday } } }
    : options;
}

/** A rule is counted from its beginning: from a year that somebody mistyped that takes seconds. */
const EARLIEST_YEAR = 2000;
/** With these a rule of days may never come, such as on 30 February, and is looked for until the year 9999. */
const NARROWING = ['bymonth', 'bysetpos', 'byyearday', 'byweekno', 'byeaster'] as const;
/** The days of a month, from both ends. */
const LONGEST_LIST = 62;

/** Nobody finds the end of a rule that comes every −1 weeks, or every second. */
export function isRecurrenceSound(value: RecurrenceValue): boolean {
  const rule: StoredRule = value.rrule ?? recurrenceRuleOptions(value);
  const { freq, interval, byhour, byminute, bysecond, bymonthday, count, dtstart, until } = rule;
  const isWithin = (numbers: number | number[] | null | undefined, least: number, most = Infinity): boolean =>
    [numbers ?? []].flat().every((number) => Number.isInteger(number) && number >= least && number <= most);
  return (
    [Frequency.MONTHLY, Frequency.WEEKLY, Frequency.DAILY].includes(freq ?? NaN) &&
    isWithin(interval, 1) &&
    isWithin(count, 1) &&
    isWithin(byhour, 0, 23) &&
    isWithin(bymonthday, -31, 31) &&
    ![bymonthday].flat().includes(0) &&
    (freq === Frequency.MONTHLY || NARROWING.every((name) => isEmptyValue(rule[name]))) &&
    [byhour, byminute, bysecond].every((times, at) => [times ?? []].flat().length <= (at ? 1 : 24)) &&
    [dtstart, until].every((date) => !date || isDateValue(date)) &&
    (!dtstart || parseDate(dtstart).getFullYear() >= EARLIEST_YEAR) &&
    Object.values(rule).every((member) => !Array.isArray(member) || member.length <= LONGEST_LIST) &&
    !isOnOtherDays(buildRecurrenceRule(value))
  );
}

/** Each seventh day is always the same one: such a rule never comes on another. */
const isOnOtherDays = ({ options: { freq, interval, byweekday, dtstart } }: Rule): boolean =>
  freq === Frequency.DAILY && interval % 7 === 0 && byweekday?.includes((dtstart.getUTCDay() + 6) % 7) === false;

/**
 * The rule of a stored value, counted from its beginning, or from this minute where it has none. Its dates bear the local
 * clock as if it were UTC, as the library wants them, and the time zone is named beside them.
 */
export function buildRecurrenceRule(value: RecurrenceValue, timeZone?: string | null): Rule {
  const options = value.rrule ?? recurrenceRuleOptions({ ...value, options: completeRecurrence(value) });
  const { dtstart, until, byweekday } = options;
  const rule = {
    ...options,
    dtstart: toFloating(wholeMinute(dtstart ? parseDate(dtstart) : new Date()), value.timeZone),
    until: until ? toFloating(wholeMinute(parseDate(until)), value.timeZone) : null,
    byweekday: Array.isArray(byweekday) ? byweekday.map(toWeekday) : byweekday && toWeekday(byweekday),
    tzid: timeZone ?? options.tzid,
  };
  // A member without a value would hide the library's own.
  return new RRule(Object.fromEntries(Object.entries(rule).filter(([, member]) => !isEmptyValue(member))));
}

/** The first occurrence from now on, or the first after a given moment; none when it has come for the last time. */
export function nextRecurrenceDate(value: RecurrenceValue, after?: Date): Date | undefined {
  if (!isRecurrenceSound(value)) return undefined;
  const next = buildRecurrenceRule(value).after(toFloating(after ?? new Date(), value.timeZone), !after);
  return next ? fromFloating(next, value.timeZone) : undefined;
}

/** The latest occurrence until a moment; none before the first. */
export function lastRecurrenceDate(value: RecurrenceValue, until: Date): Date | undefined {
  if (!isRecurrenceSound(value)) return undefined;
  const last = buildRecurrenceRule(value).before(toFloating(until, value.timeZone), true);
  return last ? fromFloating(last, value.timeZone) : undefined;
}

const DAY_MS = 86_400_000;

/** The occurrence in whose time a moment lies. Before the first one it is counted as if the rule had been there always. */
export function recurrenceRoundAt(value: RecurrenceValue, moment: Date): Date | undefined {
  const known = lastRecurrenceDate(value, moment);
  if (known || !isRecurrenceSound(value)) return known;
  const { origOptions, options } = buildRecurrenceRule(value);
  const { freq, interval } = options;
  const until = toFloating(moment, value.timeZone);
  const earlier = new Date(options.dtstart);
  const isMonthly = freq === Frequency.MONTHLY;
  const length = interval * (isMonthly ? 366 : freq === Frequency.WEEKLY ? 7 : 1);
  const back = interval * (Math.ceil((Number(earlier) - Number(until)) / DAY_MS / length) + 1);
  // Whole years keep the day of the month.
  if (isMonthly) earlier.setUTCFullYear(earlier.getUTCFullYear() - back);
  else earlier.setUTCDate(earlier.getUTCDate() - back * (freq === Frequency.WEEKLY ? 7 : 1));
  const last = new RRule({ ...origOptions, dtstart: earlier, count: null, until: null }).before(until, true);
  return last ? fromFloating(last, value.timeZone) : undefined;
}

/** The next occurrences, at most `max` of them. */
export function listRecurrenceDates(value: RecurrenceValue, { max }: { max: number }): Date[] {
  const now = toFloating(new Date(), value.timeZone);
  const dates: Date[] = [];
  if (isRecurrenceSound(value))
    buildRecurrenceRule(value).all((date) => {
      if (date >= now) dates.push(fromFloating(date, value.timeZone));
      return dates.length < max;
    });
  return dates;
}

const toWeekday = (day: StoredWeekday): ByWeekday =>
  typeof day === 'object' && !(day instanceof Weekday) ? new Weekday(day.weekday, day.n) : day;

function wholeMinute(date: Date): Date {
  const copy = new Date(date);
  copy.setSeconds(0, 0);
  return copy;
}

const clockAt = (date: Date, timeZone?: string): Date => (timeZone ? clockIn(timeZone, date) : date);

function toFloating(moment: Date, timeZone?: string): Date {
  const date = clockAt(moment, timeZone);
  return new Date(
    Date.UTC(date.getFullYear(), date.getMonth(), date.getDate(), date.getHours(), date.getMinutes(), date.getSeconds()),
  );
}

function fromFloating(date: Date, timeZone?: string): Date {
  const clock = new Date(
    date.getUTCFullYear(),
    date.getUTCMonth(),
    date.getUTCDate(),
    date.getUTCHours(),
    date.getUTCMinutes(),
    date.getUTCSeconds(),
  );
  return timeZone ? momentIn(timeZone, clock) : clock;
}

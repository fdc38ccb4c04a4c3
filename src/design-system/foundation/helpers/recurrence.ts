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
/** With these a rule of days hardly ever comes, and each day is looked at. */
const NARROWING = ['bymonth', 'bysetpos', 'byyearday', 'byweekno', 'byeaster'] as const;
/** The days of a month, from both ends. */
const LONGEST_LIST = 62;
const MOST_TIMES = 10_000;

/** Nobody finds the end of a rule that comes every −1 weeks, every second or on 30 February. */
export function isRecurrenceSound(value: RecurrenceValue): boolean {
  const stored: StoredRule = value.rrule ?? recurrenceRuleOptions(value);
  const { freq, interval, byhour, byminute, bysecond, bymonthday, count, dtstart, until } = stored;
  return (
    [Frequency.MONTHLY, Frequency.WEEKLY, Frequency.DAILY].includes(freq ?? NaN) &&
    isWithin(interval, 1) &&
    isWithin(count, 1, MOST_TIMES) &&
    isWithin(byhour, 0, 23) &&
    isWithin(byminute, 0, 59) &&
    isWithin(bysecond, 0, 59) &&
    isWithin(bymonthday, -31, 31) &&
    ![bymonthday].flat().includes(0) &&
    (freq === Frequency.MONTHLY || NARROWING.every((name) => isEmptyValue(stored[name]))) &&
    [byhour, byminute, bysecond].every((times, at) => [times ?? []].flat().length <= (at ? 1 : 24)) &&
    [dtstart, until].every((date) => !date || isDateValue(date)) &&
    (!dtstart || parseDate(dtstart).getFullYear() >= EARLIEST_YEAR) &&
    Object.values(stored).every((member) => !Array.isArray(member) || member.length <= LONGEST_LIST) &&
    comesEver(value)
  );
}

const isWithin = (numbers: number | number[] | null | undefined, least: number, most = Infinity): boolean =>
  [numbers ?? []].flat().every((number) => Number.isInteger(number) && number >= least && number <= most);

/** The library looks for the next date until the year 9999. */
const LAST_YEARS = 9960;

const ENDLESS = { count: null, until: null };

/** Tries the rule in the last years that the library knows, whose days are those of its own year. */
function comesEver(value: RecurrenceValue): boolean {
  try {
    const rule = buildRecurrenceRule(value);
    const { byweekday, bynweekday, wkst } = rule.options;
    const weekdays = [byweekday ?? [], wkst, (bynweekday ?? []).map(([weekday = NaN]) => weekday)].flat();
    if (!isWithin(weekdays, 0, 6)) return false;
    const dtstart = new Date(rule.options.dtstart);
    dtstart.setUTCFullYear(sameYear(dtstart.getUTCFullYear()));
    return timeless(rule, dtstart, ENDLESS).after(dtstart, true) !== null;
  } catch {
    // It holds what no rule has.
    return false;
  }
}

/** Begins on the same day of the week, and is as long. */
function sameYear(year: number): number {
  const daysOf = (each: number): string => [0, 2].map((month) => new Date(Date.UTC(each, month, 1)).getUTCDay()).join();
  let late = LAST_YEARS;
  while (daysOf(late) !== daysOf(year)) late++;
  return late;
}

/**
 * The rule of a stored value, counted from its beginning, or from this minute where it has none. Its dates bear the local
 * clock as if it were UTC, as the library wants them, and the time zone is named beside them.
 */
export function buildRecurrenceRule(value: RecurrenceValue, timeZone?: string | null): Rule {
  const options = value.rrule ?? recurrenceRuleOptions({ ...value, options: completeRecurrence(value) });
  const { dtstart, until, byweekday } = options;
  const rule = {
    ...options,
    dtstart: toFloating(wholeMinute(dtstart ? parseDate(dtstart) : new Date()), zoneOf(value)),
    until: until ? toFloating(wholeMinute(parseDate(until)), zoneOf(value)) : null,
    byweekday: Array.isArray(byweekday) ? byweekday.map(toWeekday) : byweekday && toWeekday(byweekday),
    tzid: timeZone ?? options.tzid,
  };
  // A member without a value would hide the library's own.
  return new RRule(Object.fromEntries(Object.entries(rule).filter(([, member]) => !isEmptyValue(member))));
}

const zoneOf = ({ timeZone, rrule }: RecurrenceValue): string | undefined => timeZone ?? rrule?.tzid ?? undefined;

/** The first occurrence from now on, or the first after a given moment; none when it has come for the last time. */
export function nextRecurrenceDate(value: RecurrenceValue, after?: Date): Date | undefined {
  if (!isRecurrenceSound(value)) return undefined;
  const from = toFloating(after ?? new Date(), zoneOf(value));
  const next = ruleNear(value, from).after(from, !after);
  return next ? fromFloating(next, zoneOf(value)) : undefined;
}

/** The latest occurrence until a moment; none before the first. */
export function lastRecurrenceDate(value: RecurrenceValue, until: Date): Date | undefined {
  if (!isRecurrenceSound(value)) return undefined;
  const moment = toFloating(until, zoneOf(value));
  const last = ruleNear(value, moment).before(moment, true);
  return last ? fromFloating(last, zoneOf(value)) : undefined;
}

const DAY_MS = 86_400_000;

const ROUNDS_KEPT = 1000;

/** Looking at the clock of its place for each date, the library needs a second for a thousand. */
const timeless = ({ origOptions }: Rule, dtstart: Date, more: Partial<Options> = {}): Rule =>
  new RRule({ ...origOptions, tzid: null, dtstart, ...more });

/** The rule without the rounds that were long over by then: there may be an hour of each day since years. */
function ruleNear(value: RecurrenceValue, moment: Date): Rule {
  const rule = buildRecurrenceRule(value);
  const { freq, interval, dtstart, count } = rule.options;
  const length = interval * (freq === Frequency.WEEKLY ? 7 : 1) * DAY_MS;
  // It need not come in each of them.
  const over = Math.floor((Number(moment) - Number(dtstart)) / length) - ROUNDS_KEPT;
  const isWhole = count || freq === Frequency.MONTHLY || over <= 0;
  return timeless(rule, isWhole ? dtstart : new Date(Number(dtstart) + over * length));
}

/** The occurrence in whose time a moment lies. Before the first one it is counted as if the rule had been there always. */
export function recurrenceRoundAt(value: RecurrenceValue, moment: Date): Date | undefined {
  const known = lastRecurrenceDate(value, moment);
  if (known || !isRecurrenceSound(value)) return known;
  const rule = buildRecurrenceRule(value);
  const { freq, interval, dtstart } = rule.options;
  const until = toFloating(moment, zoneOf(value));
  const earlier = new Date(dtstart);
  const isMonthly = freq === Frequency.MONTHLY;
  const length = interval * (isMonthly ? 366 : freq === Frequency.WEEKLY ? 7 : 1);
  const back = interval * (Math.ceil((Number(earlier) - Number(until)) / DAY_MS / length) + 1);
  // Whole years keep the day of the month.
  if (isMonthly) earlier.setUTCFullYear(earlier.getUTCFullYear() - back);
  else earlier.setUTCDate(earlier.getUTCDate() - back * (freq === Frequency.WEEKLY ? 7 : 1));
  const last = timeless(rule, earlier, ENDLESS).before(until, true);
  return last ? fromFloating(last, zoneOf(value)) : undefined;
}

/** The next occurrences, at most `max` of them. */
export function listRecurrenceDates(value: RecurrenceValue, { max }: { max: number }): Date[] {
  const now = toFloating(new Date(), zoneOf(value));
  const dates: Date[] = [];
  if (isRecurrenceSound(value))
    ruleNear(value, now).all((date) => {
      if (date >= now) dates.push(fromFloating(date, zoneOf(value)));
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

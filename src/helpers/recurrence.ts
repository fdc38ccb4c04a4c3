/**
 * Turns the value of the recurrence field into a rule of the iCalendar standard (RFC 5545). Client and backend both
 * calculate dates here, so that a preview shows exactly what will be published.
 */
import type { ByWeekday, Options, RRule as Rule, Weekday as RuleWeekday } from 'rrule';
import * as library from 'rrule';
import { type DateInput, isDateValue, parseDate } from './dates';
import { compactList, isEmptyValue } from './objects';
import { clockIn, momentIn } from './time-zones';

/** The same package arrives as a module's default in Node, and as the module itself in the browser. */
const { Frequency, RRule, Weekday } = (Reflect.get(library, 'default') ?? library) as typeof library;

export interface RecurrenceValue {
  options?: RecurrenceOptions;
  schedule?: RecurrenceSchedule;
  /** A complete rule; when it is there, the other two don't count. */
  rrule?: StoredRule | null;
  /** The time zone in which hours and days are meant; without one, that of the machine which calculates. */
  timeZone?: string;
}

export interface RecurrenceOptions {
  frequency?: 'ZUVEXADAY' | 'ZUVEXAWEEK' | 'MONTH' | (string & {});
  interval?: number;
  /** One hour of the day, or several. */
  byhour?: number | number[];
  /** "MONDAY" … */
  weekOptions?: { byweekday?: string[] };
  monthOptions?: {
    mode?: 'MONTHDAY' | 'WEEKDAY';
    bymonthday?: number | number[];
    /** "FIRST", "SECOND", "THIRD" or "ZUVEXALAST"; without `week`, every such weekday of the month counts. */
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

/** Where no day was chosen, the weekday of the first date is used, as the standard says. */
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

/** The library counts from the first date on: from a mistyped year long ago, that takes seconds. */
const EARLIEST_YEAR = 2000;
/** With these restrictions a daily or weekly rule hardly ever applies, and the library looks at every single day. */
const NARROWING = ['bymonth', 'bysetpos', 'byyearday', 'byweekno', 'byeaster'] as const;
/** The longest possible list: all days of a month, counted from its beginning and from its end. */
const LONGEST_LIST = 62;
const MOST_TIMES = 10_000;

/**
 * Whether dates for the rule can be calculated. Rules for every −1 weeks, every second or 30 February would keep the
 * library busy without end.
 */
export function isRecurrenceSound(value: RecurrenceValue): boolean {
  try {
    return isPossible(value);
  } catch {
    // The value contains something that no rule can have.
    return false;
  }
}

function isPossible(value: RecurrenceValue): boolean {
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

/** The library searches until the year 9999; from here on, a search ends soon. */
const LAST_YEARS = 9960;

const ENDLESS = { count: null, until: null };

/** Whether the rule ever applies: looks for a date in the last years that the library knows, from one that has the same calendar. */
function comesEver(value: RecurrenceValue): boolean {
  const rule = buildRecurrenceRule(value);
  const { byweekday, bynweekday, wkst } = rule.options;
  const weekdays = [byweekday ?? [], wkst, (bynweekday ?? []).map(([weekday = NaN]) => weekday)].flat();
  if (!isWithin(weekdays, 0, 6)) return false;
  const dtstart = new Date(rule.options.dtstart);
  dtstart.setUTCFullYear(sameYear(dtstart.getUTCFullYear()));
  return timeless(rule, dtstart, ENDLESS).after(dtstart, true) !== null;
}

/** A late year that begins on the same weekday and has as many days. */
function sameYear(year: number): number {
  const daysOf = (each: number): string => [0, 2].map((month) => new Date(Date.UTC(each, month, 1)).getUTCDay()).join();
  let late = LAST_YEARS;
  while (daysOf(late) !== daysOf(year)) late++;
  return late;
}

/**
 * The rule for a stored value, counted from its first date, or from this minute without one. Its dates are local clock
 * times written as if they were in UTC, as the library expects them; the time zone is named beside them.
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
  // A field without a value would override the library's default.
  return new RRule(Object.fromEntries(Object.entries(rule).filter(([, member]) => !isEmptyValue(member))));
}

const zoneOf = ({ timeZone, rrule }: RecurrenceValue): string | undefined => timeZone ?? rrule?.tzid ?? undefined;

/** The next date from now on, or the first one after `after`; undefined when there are no more. */
export function nextRecurrenceDate(value: RecurrenceValue, after?: Date): Date | undefined {
  if (!isRecurrenceSound(value)) return undefined;
  const from = toFloating(after ?? new Date(), zoneOf(value));
  const next = ruleNear(value, from).after(from, !after);
  return next ? fromFloating(next, zoneOf(value)) : undefined;
}

/** The last date up to a moment; undefined before the first one. */
export function lastRecurrenceDate(value: RecurrenceValue, until: Date): Date | undefined {
  if (!isRecurrenceSound(value)) return undefined;
  const moment = toFloating(until, zoneOf(value));
  const last = ruleNear(value, moment).before(moment, true);
  return last ? fromFloating(last, zoneOf(value)) : undefined;
}

const DAY_MS = 86_400_000;

const ROUNDS_KEPT = 1000;

/** The rule without its time zone: looking up the local time of each date, the library needs a second for a thousand dates. */
const timeless = ({ origOptions }: Rule, dtstart: Date, more: Partial<Options> = {}): Rule =>
  new RRule({ ...origOptions, tzid: null, dtstart, ...more });

/** The rule without dates long before `moment`, as a rule with several times a day may have run for years. */
function ruleNear(value: RecurrenceValue, moment: Date): Rule {
  const rule = buildRecurrenceRule(value);
  const { freq, interval, dtstart, count } = rule.options;
  const length = interval * (freq === Frequency.WEEKLY ? 7 : 1) * DAY_MS;
  // Some of the weeks or days may have no date, so many more are kept than needed.
  const over = Math.floor((Number(moment) - Number(dtstart)) / length) - ROUNDS_KEPT;
  const isWhole = count || freq === Frequency.MONTHLY || over <= 0;
  return timeless(rule, isWhole ? dtstart : new Date(Number(dtstart) + over * length));
}

/** The last date before `moment`, or with `isNext` the first one after it. Before the first date, the rule is continued into the past. */
export function recurrenceRoundAt(value: RecurrenceValue, moment: Date, isNext = false): Date | undefined {
  const known = lastRecurrenceDate(value, moment);
  if (known || !isRecurrenceSound(value)) return isNext ? nextRecurrenceDate(value, moment) : known;
  const rule = buildRecurrenceRule(value);
  const { freq, interval, dtstart } = rule.options;
  const until = toFloating(moment, zoneOf(value));
  const earlier = new Date(dtstart);
  const isMonthly = freq === Frequency.MONTHLY;
  const length = interval * (isMonthly ? 366 : freq === Frequency.WEEKLY ? 7 : 1);
  const back = interval * (Math.ceil((Number(earlier) - Number(until)) / DAY_MS / length) + 1);
  // Going back whole years keeps the day of the month.
  if (isMonthly) earlier.setUTCFullYear(earlier.getUTCFullYear() - back);
  else earlier.setUTCDate(earlier.getUTCDate() - back * (freq === Frequency.WEEKLY ? 7 : 1));
  const endless = timeless(rule, earlier, ENDLESS);
  const round = isNext ? endless.after(until) : endless.before(until, true);
  return round ? fromFloating(round, zoneOf(value)) : undefined;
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

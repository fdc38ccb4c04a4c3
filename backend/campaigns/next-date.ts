/** When a recurring campaign comes again, by the value that the client's field for recurrences stores. */
import rrule from 'rrule';
import type { Options } from 'rrule';

interface Recurrence {
  rrule?: Partial<Options> | null;
  options?: {
    frequency?: string;
    interval?: number;
    byhour?: number | number[];
    weekOptions?: { byweekday?: string[] };
    monthOptions?: { mode?: string; bymonthday?: number | number[]; byweekday?: { week?: string; weekday?: string } };
  };
  schedule?: { start?: { date?: string | Date }; end?: { mode?: string; count?: number; date?: string | Date } };
}

const { RRule } = rrule;
const FREQUENCIES: Record<string, number> = { ZUVEXADAY: RRule.DAILY, ZUVEXAWEEK: RRule.WEEKLY, MONTH: RRule.MONTHLY };
const WEEKS: Record<string, number> = { FIRST: 1, SECOND: 2, THIRD: 3, ZUVEXALAST: -1 };
const weekdayOf = (name = '') => RRule[name.slice(0, 2) as 'MO'];

/** Nothing when it has come for the last time. */
export function nextDate({ rrule: rule, options = {}, schedule = {} }: Recurrence, after = new Date()): Date | undefined {
  const { frequency = '', interval, byhour, weekOptions, monthOptions } = options;
  const { week = '', weekday } = monthOptions?.byweekday ?? {};
  const ofMonth =
    monthOptions?.mode === 'WEEKDAY'
      ? { byweekday: WEEKS[week] ? weekdayOf(weekday).nth(WEEKS[week]) : weekdayOf(weekday) }
      : { bymonthday: monthOptions?.bymonthday };
  const { start, end } = schedule;
  const written = rule ?? {
    ...{ freq: FREQUENCIES[frequency], interval, byhour, byminute: 0, bysecond: 0 },
    ...(frequency === 'ZUVEXAWEEK' && { byweekday: (weekOptions?.byweekday ?? []).map(weekdayOf) }),
    ...(frequency === 'MONTH' && ofMonth),
    ...(end?.mode === 'FIXEDBYCOUNT' && { count: end.count }),
    ...(end?.mode === 'FIXEDBYDATE' && { until: end.date }),
    dtstart: start?.date,
  };
  const { dtstart, until } = written as { dtstart?: string | Date; until?: string | Date };
  const known = Object.entries(written).filter(([, member]) => member !== undefined && member !== null);
  const dates = { dtstart: floating(dtstart ? new Date(dtstart) : after), ...(until && { until: floating(new Date(until)) }) };
  const next = new RRule({ ...Object.fromEntries(known), ...dates }).after(floating(after));
  return next ? new Date(next.getTime() + next.getTimezoneOffset() * 60_000) : undefined;
}

/** The library reads the local clock as if it were UTC. */
const floating = (date: Date): Date => new Date(date.getTime() - date.getTimezoneOffset() * 60_000);

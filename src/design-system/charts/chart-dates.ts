/** How the axis of time is written and parted. */
import { formatDate, startOfUnit } from '../foundation/helpers/dates';

/** The codes of stored formats, as the client's own patterns. */
const CODES: Record<string, string> = {
  e: 'D',
  d: 'DD',
  b: 'MMM',
  B: 'MMMM',
  m: 'MM',
  y: 'YY',
  Y: 'YYYY',
  H: 'HH',
  M: 'mm',
  A: 'dddd',
  a: 'ddd',
};

/** "{value:%e %b}" of 3 May is "3 May". */
export function writeDate(format: string, moment: number, useUTC = false): string {
  const [, codes = format] = /^\{value:(.*)\}$/.exec(format) ?? [];
  const date = new Date(useUTC ? localOf(moment) : moment);
  return codes.replace(/%(\w)/g, (whole, code: string) => (CODES[code] ? formatDate(date, CODES[code]) : whole)).trim();
}

/** The moment at which the clock here shows what UTC shows then. */
function localOf(moment: number): number {
  const utc = new Date(moment);
  return new Date(
    ...([utc.getUTCFullYear(), utc.getUTCMonth(), utc.getUTCDate()] as const),
    ...([utc.getUTCHours(), utc.getUTCMinutes(), utc.getUTCSeconds()] as const),
  ).getTime();
}

/** The clock time here, written as if it were in UTC. */
export function asUTC(date: Date): number {
  const day = [date.getFullYear(), date.getMonth(), date.getDate()] as const;
  return Date.UTC(...day, date.getHours(), date.getMinutes(), date.getSeconds());
}

const DAY = 86_400_000;
/** In days: there the weeks are written, each where it begins for the reader. */
const IN_WEEKS = { atLeast: 14, atMost: 100 };

/** Where an axis of time is written; nothing where its usual places are as good. */
export function weeksBetween(first: number, last: number, useUTC = false): number[] | undefined {
  const days = (last - first) / DAY;
  if (!(days >= IN_WEEKS.atLeast && days <= IN_WEEKS.atMost)) return undefined;
  const begin = startOfUnit(new Date(useUTC ? localOf(first) : first), 'week');
  if (!begin) return undefined;
  const weeks: number[] = [];
  for (const date = new Date(begin); weeks.length <= days / 7 + 1; date.setDate(date.getDate() + 7)) {
    weeks.push(useUTC ? asUTC(date) : date.getTime());
  }
  return weeks.filter((week) => week >= first && week <= last);
}

/** How the axis of time is written and parted. */
import { formatDate } from '../foundation/helpers/dates';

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

/** Writes the labels of a time axis, and finds their places. */
import { addToDate, formatDate, startOfUnit } from '@helpers/dates';
import type { ChartAxis, TimeUnit } from './chart-options';

/** From the codes in stored date formats to the client's own patterns. */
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

/** The name of a point on a time axis. One that stands for a part of its month or week is named after the days that count. */
export function writePlace({ from, unit }: ChartAxis, format: string, moment: number, useUTC = false): string {
  if (from === undefined || from <= moment || !unit || unit === 'hour' || unit === 'day')
    return writeDate(format, moment, useUTC);
  const [first, start] = [from, moment].map((at) => new Date(useUTC ? localOf(at) : at));
  const last = addToDate(addToDate(start, unit, 1), 'day', -1);
  if (last <= first) return formatDate(last, 'D MMM');
  return `${formatDate(first, first.getMonth() === last.getMonth() ? 'D' : 'D MMM')}–${formatDate(last, 'D MMM')}`;
}

/** The moment at which the clock here shows what a clock in UTC shows at `moment`. */
function localOf(moment: number): number {
  const utc = new Date(moment);
  // prettier-ignore
  return new Date(
    utc.getUTCFullYear(), utc.getUTCMonth(), utc.getUTCDate(), utc.getUTCHours(), utc.getUTCMinutes(), utc.getUTCSeconds(),
  ).getTime();
}

/** The clock time here, written as if it were in UTC. */
export function asUTC(date: Date): number {
  const day = [date.getFullYear(), date.getMonth(), date.getDate()] as const;
  return Date.UTC(...day, date.getHours(), date.getMinutes(), date.getSeconds());
}

const DAY = 86_400_000;
/** Numbers of days: an axis between these lengths has a label at the beginning of each week. */
const IN_WEEKS = { atLeast: 14, atMost: 100 };
/** The most labels that are useful, however wide the chart is. */
const MOST_PLACES = 13;

interface Written {
  first: number;
  last: number;
  /** The unit of time that each point stands for, and the moment of one of the points. */
  unit?: TimeUnit;
  point?: number;
}

/** The places of the labels on a time axis that has room for so many of them; undefined where the chart's usual places are as good. */
export function writtenPlaces(
  { first, last, unit, point = first }: Written,
  useUTC = false,
  room = MOST_PLACES,
): number[] | undefined {
  const days = (last - first) / DAY;
  const level = levelOf(days, unit);
  if (!level) return undefined;
  const clockAt = (moment: number): Date => new Date(useUTC ? localOf(moment) : moment);
  // Labels for the points' own unit stand at the points, those for longer units where the unit begins.
  const start = level === unit ? clockAt(point) : (startOfUnit(clockAt(first), level) ?? clockAt(first));
  const at = (steps: number): number => {
    const date = addToDate(start, level, steps);
    return useUTC ? asUTC(date) : date.getTime();
  };
  let steps = 0;
  while (level === unit && at(steps - 1) >= first) steps--;
  const places: number[] = [];
  for (; at(steps) <= last; steps++) places.push(at(steps));
  const each = Math.ceil(places.length / Math.max(1, Math.min(room, MOST_PLACES)));
  return places.filter((place, index) => place >= first && index % each === 0);
}

function levelOf(days: number, unit?: TimeUnit): TimeUnit | undefined {
  if (unit && unit !== 'hour' && unit !== 'day') return unit;
  if (days >= IN_WEEKS.atLeast && days <= IN_WEEKS.atMost) return 'week';
  if (!unit || !Number.isFinite(days)) return undefined;
  if (days > IN_WEEKS.atMost) return 'month';
  return unit === 'hour' && days > 2 ? 'day' : unit;
}

/** Parts of time for figures that are counted per day or month. They begin at midnight where the reader lives. */
import type { HomePeriod } from '@contract/home.procedures';
import { invalid } from '../../http/errors';
import { shiftAt } from '../../query/date-texts';

/** All times are in milliseconds. `end` is the first moment after the period. */
export interface Period {
  start: number;
  end: number;
  /** The same days or months before the period, up to the day and hour that the last of them has reached by now. */
  previousStart: number;
  previousEnd: number;
  /** When each day or month of the period begins. */
  buckets: number[];
}

const DAYS = 30;
const MONTHS: Record<HomePeriod, number> = { '30days': 0, '6months': 6, '1year': 12 };

export function periodOf(name: HomePeriod, timezone = 'UTC', now = Date.now()): Period {
  const months = Object.hasOwn(MONTHS, name) ? MONTHS[name] : undefined;
  if (months === undefined) throw invalid(`"period" is one of ${Object.keys(MONTHS).join(', ')}`);
  const today = new Date(now + shiftAt(now, timezone));
  const [year, month, day] = [today.getUTCFullYear(), today.getUTCMonth(), today.getUTCDate()];
  const midnight = (...date: [year: number, month: number, day: number]): number => midnightIn(timezone, ...date);
  /** When a bucket begins: 0 is the one of today, -1 the one before. */
  const bucket = (at: number): number => (months ? midnight(year, month + at, 1) : midnight(year, month, day + at));
  const count = months || DAYS;
  const buckets = Array.from({ length: count }, (_, index) => bucket(index + 1 - count));
  const start = buckets[0]!;
  const sinceMidnight = now - midnight(year, month, day);
  const sameDayBefore = months ? midnight(year, month - months, day) : midnight(year, month, day - DAYS);
  const previousEnd = Math.min(sameDayBefore + sinceMidnight + 1, start);
  return { start, end: now + 1, previousStart: bucket(1 - 2 * count), previousEnd, buckets };
}

/** The index of the bucket in which a moment lies. */
export function bucketAt(buckets: readonly number[], moment: number): number {
  let [low, high] = [0, buckets.length - 1];
  while (low < high) {
    const middle = (low + high + 1) >> 1;
    if (buckets[middle]! <= moment) low = middle;
    else high = middle - 1;
  }
  return low;
}

function midnightIn(timezone: string, year: number, month: number, day: number): number {
  const shown = Date.UTC(year, month, day);
  const near = shown - shiftAt(shown, timezone);
  // Where the clocks change in between, only the offset at the place found is the right one.
  return shown - shiftAt(near, timezone);
}

/** Parts of time for figures that are counted per day or month. They begin at midnight where the reader lives. */
import type { HomePeriod } from '@contract/home.procedures';
import { invalid } from '../../http/errors';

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
  const { midnight, dayOf } = clockOf(timezone);
  const { year, month, day } = dayOf(now);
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

function clockOf(timeZone: string) {
  const format = formatOf(timeZone);
  const partsAt = (moment: number): Record<string, number> =>
    Object.fromEntries(format.formatToParts(moment).map(({ type, value }) => [type, Number(value)]));
  const shiftAt = (moment: number): number => {
    const { year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0 } = partsAt(moment);
    return Date.UTC(year, month - 1, day, hour, minute, second) - Math.floor(moment / 1000) * 1000;
  };
  return {
    dayOf(moment: number) {
      const { year = 0, month = 0, day = 0 } = partsAt(moment);
      return { year, month: month - 1, day };
    },
    midnight(year: number, month: number, day: number): number {
      const wall = Date.UTC(year, month, day);
      const near = wall - shiftAt(wall);
      // Where the clocks change in between, only the offset at the place found is the right one.
      return wall - shiftAt(near);
    },
  };
}

function formatOf(timeZone: string): Intl.DateTimeFormat {
  const numeric = 'numeric';
  const parts = { year: numeric, month: numeric, day: numeric, hour: numeric, minute: numeric, second: numeric } as const;
  try {
    return new Intl.DateTimeFormat('en', { timeZone, calendar: 'gregory', hourCycle: 'h23', ...parts });
  } catch {
    throw invalid('"timezone" is the name of a time zone');
  }
}

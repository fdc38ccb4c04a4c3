/*
 * Checks `periodOf` and `bucketAt` at fixed moments, passed in as `now`, so the results do not
 * depend on the day of the run. Expected times are written in UTC, while days and months begin at
 * midnight in the given timezone. Ends are exclusive, hence the extra millisecond in some of them.
 */
import { bucketAt, periodOf } from './periods';

const iso = (moment: number): string => new Date(moment).toISOString();
const at = (text: string): number => new Date(text).getTime();

describe('periods', () => {
  it('begin their days where the reader lives, also when the clocks change', () => {
    // This is 23:30 on 2 April in Paris. The clocks go forward on 29 March, which is
    // `buckets[25]`, so midnight is 23:00Z up to that day and 22:00Z after it.
    const { buckets, start, previousStart, previousEnd } = periodOf('30days', 'Europe/Paris', at('2026-04-02T21:30:00Z'));
    expect(buckets).toHaveLength(30);
    expect([buckets[0], buckets[24], buckets[25], buckets[29]].map((moment) => iso(moment!))).toEqual([
      '2026-03-03T23:00:00.000Z',
      '2026-03-27T23:00:00.000Z',
      '2026-03-28T23:00:00.000Z',
      '2026-04-01T22:00:00.000Z',
    ]);
    expect(start).toBe(buckets[0]);
    expect([previousStart, previousEnd].map(iso)).toEqual(['2026-02-01T23:00:00.000Z', '2026-03-03T22:30:00.001Z']);
    const inAmerica = periodOf('30days', 'America/New_York', at('2026-04-02T02:30:00Z'));
    expect(iso(inAmerica.buckets[29]!)).toBe('2026-04-01T04:00:00.000Z');
  });

  it('compare this part of a month with the same part of earlier months', () => {
    const year = periodOf('1year', 'UTC', at('2026-12-23T12:00:00Z'));
    expect([year.start, year.previousStart, year.previousEnd].map(iso)).toEqual([
      '2026-01-01T00:00:00.000Z',
      '2025-01-01T00:00:00.000Z',
      '2025-12-23T12:00:00.001Z',
    ]);
    expect(year.buckets).toHaveLength(12);
    // There is no 31 June: its month ends where the period begins.
    const half = periodOf('6months', 'UTC', at('2026-12-31T12:00:00Z'));
    // 31 June rolls over to 1 July, and noon of that day is then cut back to `start`.
    expect([half.start, half.previousEnd].map(iso)).toEqual(['2026-07-01T00:00:00.000Z', '2026-07-01T00:00:00.000Z']);
  });

  it('find the bucket of a moment', () => {
    expect([9, 10, 19, 20, 99].map((moment) => bucketAt([10, 20, 30], moment))).toEqual([0, 0, 0, 1, 2]);
  });

  // Objects inherit `toString`, so a plain lookup would find something; `Object.hasOwn` does not.
  it.each(['2days', 'toString'])('refuse the period %s', (name) => expect(() => periodOf(name as never)).toThrow());
  it('refuse a place without a time', () => expect(() => periodOf('1year', 'Atlantis')).toThrow());
});

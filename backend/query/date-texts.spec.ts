/*
 * Checks the texts that dateText writes, above all where a zone's clock or a week's year differs
 * from the UTC date, and that unknown zones and codes throw.
 */
import { dateText } from './date-texts';

describe('dates as texts', () => {
  it.each([
    ['2026-03-01T23:30:00Z', '%Y-%m-%d', 'Europe/Paris', '2026-03-02'],
    ['2026-03-01T02:00:00Z', '%Y-%m', 'America/New_York', '2026-02'],
    // In Paris the clocks went forward at one o'clock UTC.
    ['2026-03-29T01:15:00Z', '%Y-%m-%d %H:00', 'Europe/Paris', '2026-03-29 03:00'],
    ['2026-03-29T00:15:00Z', '%Y-%m-%d %H:00', 'Europe/Paris', '2026-03-29 01:00'],
    ['2026-03-01T18:20:00Z', '%H:%M', 'Asia/Kathmandu', '00:05'],
    ['2026-03-01T18:20:00Z', '%H:%M%z', '+05:30', '23:50+0530'],
    // These days belong to a week of the other year.
    ['2024-12-30T12:00:00Z', '%G-%V', 'UTC', '2025-01'],
    ['2027-01-01T12:00:00Z', '%G-%V', 'UTC', '2026-53'],
  ])('%s as %s in %s', (moment, format, timezone, expected) => {
    // Asked for twice, since formats without minutes, seconds or milliseconds are kept by quarter
    // of an hour: the second call then reads the kept text.
    const written = [1, 2].map(() => dateText(Date.parse(moment), format, timezone));
    expect(written).toEqual([expected, expected]);
  });

  it('refuses what is no zone and no part of a date', () => {
    expect(() => dateText(0, '%Y', 'Atlantis')).toThrow('time zone');
    expect(() => dateText(0, '%Q', 'UTC')).toThrow('%Q');
  });
});

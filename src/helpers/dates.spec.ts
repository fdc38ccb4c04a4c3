/*
 * Checks reading, calculating and writing dates, then the filters, event labels and lesson periods
 * built on them. The tests run at a fixed local noon, so expected texts can name exact days.
 * Locales are loaded once at the start, while language and dictionary are reset before each test
 * because the helpers keep them as shared state. Most tests are tables whose rows each cover one
 * rule or edge case, and results are compared as formatted local text.
 */
import { DateFilterOperator, dateFilterToRange, dateFilterValue, dateRangeFromPreset, dateRangeToFilter } from './date-filters';
import { eventDaysLabel, lessonAvailableFrom, lessonAvailableUntil } from './availability';
import * as dates from './dates';
import { loadDateLocale } from './locales';
import { setCurrentLanguage, setTranslations } from './texts';

const { addToDate, formatDate } = dates;
/**
 * Without a time zone this is local noon, wherever the tests run. The day is a Sunday and ends a
 * month and a quarter, so it closes a week that starts on Monday and opens one that starts on
 * Sunday.
 */
const NOW = '2024-03-31T12:00:00';

describe('dates', () => {
  // Formatting does not wait for a locale and falls back to English until it is there, so the
  // languages must be loaded before a test writes dates in them.
  beforeAll(() => Promise.all(['en', 'fr', 'us', 'ua', 'ru', 'el', 'ar'].map((language) => loadDateLocale(language))));
  beforeEach(() => {
    // Only `Date` is faked; real timers and promises keep running.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(NOW) });
    setCurrentLanguage('en');
    setTranslations({});
  });
  afterEach(() => vi.useRealTimers());

  // Units ignore case, yet "m" is a month and "mm" a minute. Month ends are clamped: 30 November
  // plus a quarter is 28 February. An unknown unit counts as days, so "fortnight" with 2 moves two
  // days, and a missing date means now.
  it.each([
    ['2024-01-31', 'm', 1, '2024-02-29 00:00'],
    ['2024-01-31T10:00', 'mm', 1, '2024-01-31 10:01'],
    ['2024-11-30', 'Q', 1, '2025-02-28 00:00'],
    ['2024-02-28', 'fortnight', 2, '2024-03-01 00:00'],
    [undefined, 'year', -1, '2023-03-31 12:00'],
  ])('adds to %s in unit %s %i', (date, unit, amount, expected) => {
    expect(formatDate(addToDate(date, unit, amount), 'YYYY-MM-DD HH:mm')).toBe(expected);
  });

  // Each row is 6 May for whoever chose it. Midnight in Paris is 22:00 UTC on the 5th, and 13
  // hours later it is 11:00 on the 6th. A last millisecond goes back 11 hours instead:
  // 03:59:59.999 on the 7th becomes 17:00 on the 6th. Texts without a time zone keep their first
  // ten characters.
  it.each<[string | Date, string]>([
    ['2026-05-05T22:00:00.000Z', 'Paris'],
    ['2026-05-06T04:00:00.000Z', 'Montreal'],
    ['2026-05-06T10:00:00.000Z', 'Honolulu'],
    ['2026-05-05T18:15:00.000Z', 'Kathmandu'],
    ['2026-05-05T12:00:00.000Z', 'Auckland'],
    ['2026-05-05T22:00:00.000+00:00', 'a time zone in figures'],
    ['2026-05-06T21:59:59.999Z', 'the end of the day in Paris'],
    ['2026-05-07T03:59:59.999Z', 'the end of the day in Montreal'],
    ['2026-05-06', 'a day'],
    ['2026-05-06T23:30', 'a local moment'],
    [new Date(2026, 4, 6, 23, 59, 59, 999), 'the end of the day here'],
  ])('reads the day that was chosen from %s (%s)', (stored) => {
    expect(dates.dayOf(stored)).toBe('2026-05-06');
  });

  // Unlike adding, which falls back to days, subtracting throws.
  it('refuses to subtract a unit that it does not know', () => {
    expect(() => dates.subtractFromDate(new Date(), 'fortnight', 1)).toThrow('type fortnight not supported');
  });

  // The same Sunday ends the week in "en" and begins it in "us". For the quarter, March is the
  // third month, so the start goes back two months and the end none.
  it.each([
    ['en', 'week', '2024-03-25', '2024-03-31'],
    ['us', 'week', '2024-03-31', '2024-04-06'],
    ['en', 'quarter', '2024-01-01', '2024-03-31'],
    ['en', 'months', '2024-03-01', '2024-03-31'],
  ])('finds the bounds (%s) of a %s', (language, unit, first, last) => {
    setCurrentLanguage(language);
    const bounds = [dates.startOfUnit(NOW, unit), dates.endOfUnit(NOW, unit)];
    expect(bounds.map((date) => formatDate(date, 'YYYY-MM-DD HH:mm:ss'))).toEqual([`${first} 00:00:00`, `${last} 23:59:59`]);
  });

  // The second expectation is calculated, as its local hour depends on the machine's time zone. A
  // table is built before the hooks run, so it may only use patterns that need no language, such
  // as this one in figures.
  it.each([
    ['2024-03-05', '2024-03-05 00:00'],
    ['2024-03-05T10:00:00.000Z', formatDate(Date.UTC(2024, 2, 5, 10), 'YYYY-MM-DD HH:mm')],
    ['Shop 12', ''],
    ['4006381333931', ''],
    ['', ''],
    [null, ''],
  ])('reads %s as a date only when it is one', (value, expected) => {
    expect(formatDate(value, 'YYYY-MM-DD HH:mm')).toBe(expected);
  });

  // Covers what differs between locales: the first weekday, the 12-hour clock, the replaced Greek
  // day halves and Arabic pattern, and Russian, whose month names take another form within a date.
  it('writes dates, months and weekdays in the language of the user', () => {
    setCurrentLanguage('fr');
    expect([formatDate(NOW, 'L LT'), dates.monthNames()[1], dates.weekdayNames()[0]]).toEqual([
      '31/03/2024 12:00',
      'Février',
      'Lundi',
    ]);
    setCurrentLanguage('us');
    expect([formatDate(NOW, 'L LT'), dates.weekdayNames()[0]]).toEqual(['03/31/2024 12:00 PM', 'Sunday']);
    setCurrentLanguage('el');
    expect(formatDate('2024-03-31T20:00', 'LT')).toBe('8:00 μ.μ.');
    setCurrentLanguage('ar');
    expect(formatDate(NOW, 'L')).toBe('31/3/2024');
    setCurrentLanguage('ru');
    expect(dates.monthNames()[0]).toBe('Январь');
  });

  it('writes the day of a moment unless it is today', () => {
    expect(['2024-03-31T09:00', '2024-03-30T09:00'].map(dates.formatMoment)).toEqual(['09:00', '30/03/2024 09:00']);
  });

  // Three hours use the key ending in HH, and the result is put into the PAST text; the plain form
  // leaves out that second step.
  it('tells relative time in the texts of the dictionary', () => {
    setTranslations({ RELATIVETIME_PAST: 'il y a %s', RELATIVETIME_HH: '%d heures' });
    expect(dates.relativeTimeFromNow('2024-03-31T09:00')).toBe('il y a 3 heures');
    expect(dates.relativeTimeFromNow('2024-03-31T09:00', true)).toBe('3 heures');
  });

  // 3907 is 3600 + 5 × 60 + 7. Minutes stay as "00" once there are hours, fractions are cut off,
  // and a negative number gives an empty text.
  it.each([
    [3907, '1h05m07s', '1:05:07'],
    [3605, '1h00m05s', '1:00:05'],
    [65, '01m05s', '01:05'],
    [45.9, '45s', '45'],
    [5, '5s', '5'],
    [-1, '', ''],
  ])('writes %d seconds as a duration', (seconds, long, short) => {
    expect([dates.formatDuration(seconds), dates.formatDuration(seconds, false)]).toEqual([long, short]);
  });

  describe('ranges', () => {
    const day = (date: string) => formatDate(date, 'YYYY-MM-DD HH:mm');

    // "lastquarter" goes back two months to January, then to its first day. Three sliding weeks
    // are 21 days, back to 10 March; whole weeks count the current one, so two weeks back is 17
    // March, whose week began on the 11th.
    it.each([
      ['last30days', undefined, false, false, '2024-03-01 00:00'],
      ['lastweek', undefined, false, false, '2024-03-25 00:00'],
      ['lastquarter', undefined, false, false, '2024-01-01 00:00'],
      ['6months', undefined, false, false, '2023-09-01 00:00'],
      ['week', 3, false, false, '2024-03-10 00:00'],
      ['week', 3, true, false, '2024-03-11 00:00'],
      ['last7days', undefined, false, true, '2024-03-17 00:00'],
    ])('begins %s (%s, whole units %s, previous %s)', (preset, amount, notsliding, previous, start) => {
      expect(day(dateRangeFromPreset(preset, null, amount, notsliding, previous)[0])).toBe(start);
    });

    it('turns filters into ranges and back', () => {
      const { absoluteAfter, absoluteBefore, absoluteRange, relativeWeek, absoluteOn } = DateFilterOperator;
      // "After" excludes its own day, so a range from 5 March becomes "after 4 March", and turning
      // it back adds the day again.
      const filter = dateRangeToFilter({ mode: 'calendar', startDate: '2024-03-05' });
      expect(filter).toEqual({ operator: absoluteAfter, value: '2024-03-04' });
      const range = dateFilterToRange(filter);
      expect(range).toEqual({ mode: 'calendar', startDate: new Date(2024, 2, 5).toISOString(), endDate: null });
      expect(dateRangeToFilter(range)).toEqual(filter);
      const before = { operator: absoluteBefore, value: '2024-03-05' };
      // The range ends in the last millisecond of 4 March; one millisecond more gives 5 March
      // again.
      expect(dateRangeToFilter(dateFilterToRange(before))).toEqual(before);
      expect(dateRangeToFilter({ mode: 'dynamic', timescale: 'last30days', amount: 1 })).toBeUndefined();
      expect(dateFilterValue(absoluteRange, ['2024-03-05'])).toBeNull();
      expect(dateFilterValue(absoluteOn, 'no date')).toBeNull();
      expect((dateFilterValue(relativeWeek, 2) as string[]).map(day)).toEqual(['2024-03-17 00:00', '2024-03-31 23:59']);
    });
  });

  // Calendar days count, not spans of 24 hours: from 23:00 on the 28th to noon on the 31st is 3
  // days. Without an end date, the coming event has a colour but no text.
  it.each([
    ['2024-03-30', '2024-04-01', 'EVENTDAYSLEFT 1 danger'],
    ['2024-03-01', '2024-03-28T23:00', 'EVENTDAYSAGO 3 app-color'],
    ['2024-04-02', '2024-04-03', 'EVENTDAYSCOMING 2 text-color'],
    ['2024-04-02', undefined, ' text-color'],
  ])('counts the days of an event from %s to %s', (startDate, endDate, expected) => {
    setTranslations({
      EVENTDAYSLEFT: 'EVENTDAYSLEFT %{n}',
      EVENTDAYSAGO: 'EVENTDAYSAGO %{n}',
      EVENTDAYSCOMING: 'EVENTDAYSCOMING %{n}',
    });
    const { text, color } = eventDaysLabel({ startDate, endDate });
    expect(`${text} ${color}`).toBe(expected);
  });

  it('knows when a lesson opens and ends', () => {
    const lesson = { timeConstraintMode: 'timeperiod', availableAfter: 2, availableFor: 5 };
    expect(formatDate(lessonAvailableUntil(lesson, '2024-03-01'), 'L')).toBe('08/03/2024');
    expect(lessonAvailableUntil({ ...lesson, archived: true }, '2024-03-01')).toBeNull();
    // True means that the lesson has yet to open: 30 March plus 2 days is still ahead, whereas 3
    // March has passed.
    expect(lessonAvailableFrom(lesson, '2024-03-30')).toBe(true);
    expect(lessonAvailableFrom(lesson, '2024-03-01')).toBe(false);
  });
});

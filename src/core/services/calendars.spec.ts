/*
 * Checks on which days an event is marked and found. `shown` runs `daysOf` alone and prints the
 * time too, so a day that doesn't begin at midnight fails. The last test gives the service's
 * filters to `selectRecords`, which applies them without a backend.
 */
import { TestBed } from '@angular/core/testing';
import { selectRecords } from '@core/data/offline/offline-evaluator';
import { formatDate } from '@helpers/dates';
import { CalendarsService, type Period, daysOf } from './calendars.service';

const YEAR: Period = ['2026-01-01T00:00:00', '2026-12-31T23:59:59'];
const shown = (from: string, to: string, period = YEAR) => daysOf(from, to, period).map((day) => formatDate(day, 'MM-DD HH:mm'));

// The clock cases tell something only in a time zone that changes on 29 March and 25 October 2026:
// there 24 hours after midnight is 01:00 or, in autumn, 23:00 of the same day.
it.each([
  ['within a day', '2026-05-04T09:00:00', '2026-05-04T10:00:00', ['05-04 00:00']],
  ['over midnight', '2026-05-04T22:00:00', '2026-05-05T02:00:00', ['05-04 00:00', '05-05 00:00']],
  ['in which the clock changes', '2026-03-28T12:00:00', '2026-03-30T08:00:00', ['03-28 00:00', '03-29 00:00', '03-30 00:00']],
  ['in autumn', '2026-10-24T12:00:00', '2026-10-26T08:00:00', ['10-24 00:00', '10-25 00:00', '10-26 00:00']],
  ['begun before the period', '2025-12-30T12:00:00', '2026-01-02T08:00:00', ['01-01 00:00', '01-02 00:00']],
  ['without an end', '2026-05-04T09:00:00', '', []],
])('marks each day of an event %s once', (_, from, to, days) => {
  expect(shown(from, to)).toEqual(days);
});

// By its moments the second event would lie on 5 May; `startDay` and `endDay` win, so only 4 May
// finds it.
it.each([
  ['with times', { startDate: '2026-05-04T09:00:00', endDate: '2026-05-04T10:00:00' }],
  [
    'without times, made elsewhere',
    { startDate: '2026-05-05T03:00:00', endDate: '2026-05-05T04:00:00', startDay: '2026-05-04', endDay: '2026-05-04' },
  ],
])('finds an event %s on its day, also on the device', (_, event) => {
  const service = TestBed.inject(CalendarsService);
  const isOn = (day: string): boolean => {
    const filters = service.getCalendarEventFilters([`${day}T00:00:00`, `${day}T23:59:59`], 'ann');
    return selectRecords([{ _id: 'event', creatorRef: 'ann', ...event }], { filters }).length > 0;
  };
  expect(['2026-05-03', '2026-05-04', '2026-05-05'].map(isOn)).toEqual([false, true, false]);
});

/*
 * Checks how field values become rules, and which dates those rules give before, at and after a
 * fixed moment. Most cases pass through nextRecurrenceDate, which first asks whether a rule is
 * sound and then searches near the moment. The cases that measure time go back to the real clock,
 * so they expect either no date or just some date.
 */
import { RRule } from 'rrule';
import {
  type RecurrenceOptions,
  type RecurrenceSchedule,
  buildRecurrenceRule,
  listRecurrenceDates,
  nextRecurrenceDate,
  recurrenceRuleOptions,
} from './recurrence';

const monthly = (byweekday: object): RecurrenceOptions => ({
  frequency: 'MONTH',
  interval: 1,
  byhour: 9,
  monthOptions: { mode: 'WEEKDAY', byweekday },
});

// A Wednesday, by the clock of this machine.
const now = new Date(2026, 6, 15, 10, 30, 20);
// A rule without a start counts from the current minute, so the expected dates hold only while the
// clock stands still.
beforeEach(() => void vi.useFakeTimers({ now }));
afterEach(() => void vi.useRealTimers());

it('names the parts of the standard', () => {
  const options = { frequency: 'ZUVEXAWEEK', interval: 2, byhour: 9, weekOptions: { byweekday: ['MONDAY', 'THURSDAY'] } };
  // A count of 0 is falsy and is left out of the rule, so the expected one has no count.
  const schedule = { end: { mode: 'FIXEDBYCOUNT', count: 0 } };
  const rule = { freq: RRule.WEEKLY, interval: 2, byhour: 9, byminute: 0, bysecond: 0, byweekday: [RRule.MO, RRule.TH] };
  expect(recurrenceRuleOptions({ options, schedule })).toEqual(rule);
});

// At 10:30 on the 15th, 9 o'clock has passed: a daily rule goes on to the 16th, and a weekly one
// without a day takes Wednesday and goes on to the 22nd. The monthly rule without a weekday takes
// Monday from its start on 6 July, which gives 27 July. An end at 8:00 on the 16th comes before
// that day's 9:00, so nothing is left.
it.each<[string, RecurrenceOptions, RecurrenceSchedule, Date | undefined]>([
  ['every day', { frequency: 'ZUVEXADAY', interval: 1, byhour: 9 }, {}, new Date(2026, 6, 16, 9)],
  ['later today', { frequency: 'ZUVEXADAY', interval: 1, byhour: [9, 18] }, {}, new Date(2026, 6, 15, 18)],
  [
    'from a day in the future on',
    { frequency: 'ZUVEXAWEEK', interval: 1, byhour: 9, weekOptions: { byweekday: ['MONDAY'] } },
    { start: { date: new Date(2026, 7, 1) } },
    new Date(2026, 7, 3, 9),
  ],
  ['the last Friday', monthly({ week: 'ZUVEXALAST', weekday: 'FRIDAY' }), {}, new Date(2026, 6, 31, 9)],
  ['the day of the beginning, where none was chosen', monthly({ week: 'ZUVEXALAST' }), { start: { date: new Date(2026, 6, 6) } }, new Date(2026, 6, 27, 9)], // prettier-ignore
  ['once a week, not every day', { frequency: 'ZUVEXAWEEK', interval: 1, byhour: 9, weekOptions: { byweekday: [] } }, {}, new Date(2026, 6, 22, 9)], // prettier-ignore
  ['never, by a rule without an end', { frequency: 'ZUVEXADAY', interval: -1, byhour: 9 }, {}, undefined],
  ['any Friday', monthly({ weekday: 'FRIDAY' }), {}, new Date(2026, 6, 17, 9)],
  [
    'a day of the month',
    { frequency: 'MONTH', interval: 1, byhour: 0, monthOptions: { mode: 'MONTHDAY', bymonthday: 3 } },
    {},
    new Date(2026, 7, 3),
  ],
  [
    'nothing after the end',
    { frequency: 'ZUVEXADAY', interval: 1, byhour: 9 },
    { end: { mode: 'FIXEDBYDATE', date: new Date(2026, 6, 16, 8) } },
    undefined,
  ],
])('comes next: %s', (_title, options, schedule, next) => {
  expect(nextRecurrenceDate({ options, schedule })).toEqual(next);
});

it('counts from its beginning, for whoever asks and whenever', () => {
  const options = { frequency: 'ZUVEXAWEEK', interval: 2, byhour: 9, weekOptions: { byweekday: ['MONDAY'] } };
  // The count includes dates that have passed: 6 July, 20 July and 3 August make three, so only
  // two are left on 15 July, though ten are asked for.
  const schedule = { start: { date: new Date(2026, 6, 6) }, end: { mode: 'FIXEDBYCOUNT', count: 3 } };
  const [second, third] = [new Date(2026, 6, 20, 9), new Date(2026, 7, 3, 9)];
  expect(listRecurrenceDates({ options, schedule }, { max: 10 })).toEqual([second, third]);
  expect(nextRecurrenceDate({ options, schedule }, second)).toEqual(third);
  expect(nextRecurrenceDate({ options, schedule }, third)).toBeUndefined();
});

it('means the clock of whoever planned it, wherever it is worked out', () => {
  const options = { frequency: 'ZUVEXAWEEK', interval: 2, byhour: 9, weekOptions: { byweekday: ['MONDAY'] } };
  const schedule = { start: { date: '2026-07-05T22:00:00Z' } };
  const next = (timeZone: string) => nextRecurrenceDate({ options, schedule, timeZone })?.toISOString();
  // The rule begins on a Monday in Tokyo, but on a Sunday in New York.
  expect(next('Asia/Tokyo')).toBe('2026-07-20T00:00:00.000Z');
  // Weeks begin on Monday, so in New York the first one is that of 29 June, and every second
  // Monday falls on 13 and 27 July. In Tokyo it is that of 6 July, which leads to the 20th.
  expect(next('America/New_York')).toBe('2026-07-27T13:00:00.000Z');
});

// Some rules fail the plain checks of their members, such as a year before 2000 or 60 minutes in
// one list; the 5 throws, which counts as unsound too. Others look valid and fail only in the
// search of the late years: seven days after a Monday is a Monday again, never a Tuesday.
it.each([
  [
    'from a mistyped year on',
    { options: { frequency: 'ZUVEXADAY', byhour: 9 }, schedule: { start: { date: new Date('0202-01-01') } } },
  ],
  ['on days that are no list', { options: { frequency: 'ZUVEXAWEEK', weekOptions: { byweekday: 5 as never } } }],
  ['every 30 February', { rrule: { freq: RRule.DAILY, bymonth: 2, bymonthday: 30 } }],
  [
    'each seventh day after a Monday, on a Tuesday',
    { rrule: { freq: RRule.DAILY, interval: 7, byweekday: RRule.TU, dtstart: '2026-03-02T09:00:00' } },
  ],
  ['each tenth day of the week', { rrule: { freq: RRule.DAILY, byweekday: [9] } }],
  ['each day of a name that none has', { rrule: { freq: RRule.DAILY, byweekday: 'XX' as never } }],
  ['in weeks that begin nowhere', { rrule: { freq: RRule.WEEKLY, wkst: -1e9 } }],
  ['every sixth Monday of a month', { rrule: { freq: RRule.MONTHLY, byweekday: { weekday: 0, n: 6 } } }],
  ['on the 31st of each April', { rrule: { freq: RRule.MONTHLY, interval: 12, bymonthday: 31, dtstart: '2026-04-02T09:00:00' } }],
  ['every second', { rrule: { freq: RRule.DAILY, byminute: Array.from({ length: 60 }, (_, at) => at), bysecond: [0, 30] } }],
])('holds up nobody with a rule that comes %s', (_title, value) => {
  // The real date becomes "now" here, which changes nothing: these rules give no date at any time.
  vi.useRealTimers();
  const start = performance.now();
  expect([nextRecurrenceDate(value), listRecurrenceDates(value, { max: 5 })]).toEqual([undefined, []]);
  expect(performance.now() - start).toBeLessThan(1000);
});

it('does not look at each hour since its beginning', () => {
  const byhour = Array.from({ length: 24 }, (_, at) => at);
  // By 2026 this makes more than 9,000 days of 24 dates each. The search starts about 1000 days
  // before now instead, and without the time zone, whose lookup for each date is slow.
  const rrule = { freq: RRule.DAILY, byhour, byminute: 0, dtstart: '2000-01-01T00:00:00', tzid: 'Asia/Tokyo' };
  vi.useRealTimers();
  const start = performance.now();
  expect(nextRecurrenceDate({ rrule })).toBeDefined();
  expect(performance.now() - start).toBeLessThan(1000);
});

// Only a monthly rule may have bysetpos or bymonth; a daily or weekly one would be refused.
// Position −1 takes the last of all working days in the month, and after July 2026 the next leap
// year is 2028.
it.each([
  ['the last working day', { byweekday: [0, 1, 2, 3, 4], bysetpos: -1 }, new Date(2026, 6, 31, 9)],
  ['29 February', { bymonth: 2, bymonthday: 29 }, new Date(2028, 1, 29, 9)],
])('knows a finished rule for %s', (_title, rule, next) => {
  expect(nextRecurrenceDate({ rrule: { freq: RRule.MONTHLY, dtstart: '2020-01-01T09:00:00', ...rule } })).toEqual(next);
});

it('takes a finished rule first', () => {
  const rrule = { freq: RRule.MONTHLY, byweekday: { weekday: 4, n: -1 }, dtstart: '2020-01-01T09:00:00' };
  // The daily options are ignored beside a stored rule. Its plain weekday object becomes one of
  // the library's, and the second argument sets the zone named in the rule.
  const rule = buildRecurrenceRule({ options: { frequency: 'ZUVEXADAY' }, rrule }, 'Europe/Paris');
  expect(rule.origOptions).toMatchObject({ freq: RRule.MONTHLY, byweekday: RRule.FR.nth(-1), tzid: 'Europe/Paris' });
});

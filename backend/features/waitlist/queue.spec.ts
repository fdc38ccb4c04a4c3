/*
 * Pins down the arithmetic of the queue module with plain objects, without a database or server.
 * The small builders make stores and visits around one fixed Monday noon, which is handed in as
 * the current time so that no result here depends on when the tests run. Each case overrides just
 * the settings it is about, so the defaults of one customer at a time and 900 seconds each hold
 * elsewhere. The last test swaps local times for UTC instants and gives stores coordinates.
 */
import type { Visit } from '@contract/waitlist';
import { freeSlots, isForgotten, placeOf, type QueueStore, statusOf } from './queue';

const NOON = new Date(2030, 0, 7, 12);
const at = (hours: number, minutes = 0) => new Date(2030, 0, 7, hours, minutes);
/**
 * Hours for Monday alone, the weekday of NOON.
 */
const open = (from: string, to: string) => ({ mon: { isOpen: true, periods: [{ from, to }] } });
const store = (more: Partial<QueueStore> = {}): QueueStore => ({ _id: 'store', ...more });
const visit = (_id: string, state: Visit['state'], more: Partial<Visit> = {}): Visit => ({
  _id,
  locationRef: 'store',
  state,
  ...more,
});
/**
 * Joining times are a minute apart and rise with the ids, so w0 is first in line.
 */
const waiting = (count: number, hours = 11, minutes = 0) =>
  Array.from({ length: count }, (_, place) => visit(`w${place}`, 'WAITING', { waitlistTime: at(hours, minutes + place) }));

// The wait is the larger of the planned time and the longest wait so far. Four customers at 60
// seconds plan 240, but the first has stood there since 11:00, which gives 3600. Whoever joined at
// 3:00 is past the three-hour limit, so the planned 900 remains. The list is full once the planned
// wait reaches closing time: four take 3600 seconds, exactly until 13:00, while three end at
// 12:45.
it.each([
  ['nobody, and no hours', {}, [], { numWaiting: 0, wait: 0, isOpen: true, isWaitlistFull: false, isServingFull: false }],
  ['four, one after the other', {}, waiting(4), { numWaiting: 4, wait: 3600 }],
  [
    'four, two at a time',
    { maxServingActive: true, maxServing: 2, defaultServeDuration: 600 },
    waiting(4, 11, 50),
    { wait: 1200 },
  ],
  ['a store that is slower than it plans', { defaultServeDuration: 60 }, waiting(4), { wait: 3600 }],
  ['somebody who has left without a word', {}, waiting(1, 3), { wait: 900 }],
  ['somebody who was passed over', { lastServed: at(11, 30) }, waiting(1), { numWaiting: 1, wait: 900 }],
  ['a limit that is switched off', { maxServing: 1 }, [visit('a', 'SERVING')], { numServing: 1, isServingFull: false }],
  [
    'some who have no visit',
    { maxServingActive: true, maxServing: 3, numNotRegisteredServing: 2 },
    [visit('a', 'SERVING')],
    { numServing: 1, numNotRegisteredServing: 2, isServingFull: true },
  ],
  ['four before the store closes', { openingHours: open('08:00', '13:00') }, waiting(4), { isOpen: true, isWaitlistFull: true }],
  ['three before the store closes', { openingHours: open('08:00', '13:00') }, waiting(3), { isWaitlistFull: false }],
  ['a week of which one other day was entered', { openingHours: { thu: { isOpen: false } } }, [], { isOpen: true }],
  ['the break', { openingHours: open('14:00', '18:00') }, [], { isOpen: false, isWaitlistFull: false }],
  [
    'bookings of two days',
    {},
    [visit('a', 'BOOKED', { date: at(18) }), visit('b', 'BOOKED', { date: new Date(2030, 0, 8, 9) })],
    { numBookedToday: 1 },
  ],
])('counts %s', (_, settings, visits, expected) => {
  // Compares just the fields a row names.
  expect(statusOf(store(settings as Partial<QueueStore>), visits, NOON)).toMatchObject(expected);
});

it('gives places by the time of joining', () => {
  const visits = waiting(3);
  expect([2, 0, 1].map((place) => placeOf(store(), visits[place]!, visits))).toEqual([
    { position: 3, estWaitDuration: 1800 },
    { position: 1, estWaitDuration: 0 },
    { position: 2, estWaitDuration: 900 },
  ]);
});

it('promises nobody a turn sooner than those before him had theirs', () => {
  const visits = [0, 40, 48].map((minutes, place) => visit(`w${place}`, 'WAITING', { waitlistTime: at(11, minutes) }));
  const quick = store({ defaultServeDuration: 60 });
  // The third joined 48 minutes after the first: 2880 seconds, rounded down to a step of 300,
  // gives 2700.
  expect(visits.map((each) => placeOf(quick, each, visits).estWaitDuration)).toEqual([0, 2400, 2700]);
});

it('forgets in the night who was served on an earlier day than he had booked', () => {
  // The booked date lies ahead, so the last change counts instead: 11:00 is one hour ago, while
  // hour -1 is 23:00 the evening before, 13 hours ago and over the limit of 12.
  const served = (hours: number) => visit('a', 'SERVING', { date: new Date(2030, 0, 12), _lmt: at(hours) });
  expect([11, -1].map((hours) => isForgotten(served(hours), NOON.getTime()))).toEqual([false, true]);
});

it('offers the times that are still to come, within the hours, and not booked', () => {
  const hours = { openingHours: open('08:00', '13:00') };
  const booked = [visit('a', 'BOOKED', { date: at(12, 15), duration: 900 })];
  const free = (more: Partial<QueueStore>, from = at(0), to = at(23, 59)) =>
    freeSlots(store({ ...hours, ...more }), booked, from, to, NOON).map((slot) => `${slot.getHours()}:${slot.getMinutes()}`);
  // The booking fills 12:15 to 12:30; slots that merely touch it stay free, and 12:45 ends just at
  // closing.
  expect(free({})).toEqual(['12:0', '12:30', '12:45']);
  expect(free({ maxServingActive: true, maxServing: 2 })).toEqual(['12:0', '12:15', '12:30', '12:45']);
  expect(free({ bookingTimeSlotIncr: 1800 })).toEqual(['12:0', '12:30']);
  // Equal bounds ask about that very moment, without rounding to the grid.
  expect(free({}, at(12, 30), at(12, 30))).toEqual(['12:30']);
  expect(free({}, at(12, 20), at(12, 20))).toEqual([]);
  expect(free({}, at(11), at(11))).toEqual([]);
});

it('goes by the clock in the store', () => {
  // Noon in Greenwich, on a Monday in winter: one o'clock in Warsaw, seven in New York, and Tuesday in Auckland.
  const noon = new Date(Date.UTC(2030, 0, 7, 12));
  const hours = { openingHours: { ...open('07:30', '13:30'), tue: { isOpen: false } } };
  const near = (longitude: number, latitude: number) => store({ ...hours, _geoloc: [longitude, latitude] });
  const [warsaw, newYork, auckland] = [near(21.01, 52.23), near(-74, 40.71), near(174.76, -36.85)] as const;
  expect([warsaw, newYork, auckland].map((each) => statusOf(each, [], noon).isOpen)).toEqual([true, false, false]);
  const tomorrow = new Date(Date.UTC(2030, 0, 8, 12));
  const slots = (each: QueueStore) => freeSlots(each, [], noon, tomorrow, noon).map((slot) => slot.toISOString().slice(8, 16));
  expect(slots(warsaw)).toEqual(['07T12:00', '07T12:15']);
  // Opening from 12:30 to 18:30 in UTC holds 24 quarter hours, the last starting at 18:15.
  expect(slots(newYork)).toHaveLength(24);
  expect([slots(newYork)[0], slots(newYork).pop()]).toEqual(['07T12:30', '07T18:15']);
  // Four in the morning of Tuesday in Greenwich is still Monday in New York.
  const late = [visit('late', 'BOOKED', { date: new Date(Date.UTC(2030, 0, 8, 4)) })];
  expect([warsaw, newYork].map((each) => statusOf(each, late, noon).numBookedToday)).toEqual([0, 1]);
});

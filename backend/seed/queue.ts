/** Queues of some stores: who waits, who has booked, who is being served, and who came in the last weeks. */
import type { Visit } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import type { Seed, SeedContext } from '../backend';
import { SENSORS } from '../features/waitlist/occupancy';
import { Dice } from './dice';
import { organisationOf, type Store } from './organisation';
import { namesOf } from './people/names';
import { atStore, daysFrom } from './times';

type Kind = 'everything' | 'queue' | 'bookings' | 'calls';
// prettier-ignore
const KINDS: Kind[] = [
  'everything', 'everything', 'everything', 'everything', 'everything', 'queue', 'queue', 'queue', 'queue',
  'bookings', 'bookings', 'bookings', 'calls', 'calls',
];
/** How many people wait and are being served, by the store's place in the list above. */
const WAITING = [12, 5, 4, 3, 2, 3, 2, 2, 0, 0, 0, 0, 1, 1];
/**
 * KINDS, WAITING and SERVING run in parallel with fourteen entries each. A kind added or moved
 * needs the same change in the other two.
 */
const SERVING = [5, 2, 1, 1, 0, 2, 1, 0, 0, 0, 0, 0, 0, 0];
/**
 * The key is the store's place, and a place without an entry has no limit. Places 1 and 5 serve
 * two people with room for two, so they are full from the start.
 */
const CAPACITY: Partial<Record<number, number>> = { 0: 10, 1: 2, 5: 2 };
/**
 * The place of the last queue store, which is closed all week. Its entry in WAITING is 0 to match.
 */
const CLOSED = 8;
const BOOKINGS = 160;
const PAST_DAYS = 30;
const PAST_VISITS = 2800;
const MINUTE = 60_000;
const WEEK = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'];
const week = (day: object) => Object.fromEntries(WEEK.map((name) => [name, day]));

/**
 * Every fourth store takes part: numbers 0, 4, 8 up to 52 get the places 0 to 13. All others get
 * -1, which finds nothing in KINDS.
 */
const placeOf = (store: Store): number => (store.number % 4 === 0 && store.number / 4 < KINDS.length ? store.number / 4 : -1);

/** The settings of a store's queue. */
export function queueOf({ tenant }: SeedContext, store: Store): Partial<EntityBase> {
  const at = tenant.edition === 'tolvarin' ? placeOf(store) : -1;
  const kind = KINDS[at];
  const has = (...kinds: Kind[]) => kind !== undefined && kinds.includes(kind);
  // Stores without a queue get these switches too, all set to false.
  const switches = {
    activateWaitlist: has('everything', 'queue'),
    activateBooking: has('everything', 'bookings'),
    activateCallAndCollect: has('everything', 'calls'),
    activateBookingCallAndCollect: has('everything', 'calls'),
  };
  if (!kind) return switches;
  const capacity = CAPACITY[at];
  // A missing capacity spreads to nothing, so the limit stays unset. Stores that take bookings
  // only get no opening hours from here.
  return {
    ...switches,
    activateVideoCall: has('everything', 'calls'),
    activatePhoneCall: has('everything', 'calls'),
    emailAlertActive: true,
    smsAlertActive: true,
    emailBookingAlertActive: true,
    smsBookingAlertActive: true,
    defaultServeDuration: 900,
    bookingTimeSlotIncr: 900,
    maxPartySize: 8,
    ...(capacity && { maxServingActive: true, maxServing: capacity }),
    numNotRegisteredServing: at === 0 ? 2 : 0,
    // Open all day, so that people wait at whatever hour somebody looks at the demo.
    ...(!has('bookings') && {
      openingHours:
        at === CLOSED ? week({ isOpen: false, periods: [] }) : week({ isOpen: true, periods: [{ from: '00:00', to: '24:00' }] }),
    }),
  };
}

export const seed: Seed = (context) => {
  const { tenant, id, today } = context;
  if (tenant.edition !== 'tolvarin') return {};
  const { stores, officeGroupId } = organisationOf(context);
  const running = stores.filter((store) => placeOf(store) >= 0);
  // One dice serves all visits, so names and party sizes depend on the order of the loops below. A
  // visit added early changes those after it.
  const dice = new Dice(`${tenant.domain}/queue`);
  const names = namesOf(tenant.edition);
  const visits: Visit[] = [];
  // The values in more come last and replace the defaults. A call then sets the party to one
  // person, whatever was rolled or passed.
  const add = (store: Store, state: Visit['state'], since: Date, more: Partial<Visit> = {}) => {
    // Read before the push, this counts up from 0 and keeps visit, customer and phone number
    // unique.
    const number = visits.length;
    const phone = `+33639${String(980000 + number).padStart(6, '0')}`;
    // Squaring the roll favours small parties: 0.4 gives one person, 0.5 two and 0.9 five. Visits
    // that are complete carry no queueRef.
    visits.push({
      _id: id('visit', number),
      locationRef: store._id,
      state,
      tags: [],
      type: 'noinfo',
      language: 'fr',
      messages: [],
      name: `${dice.pick(dice.roll() < 0.55 ? names.women : names.men)} ${dice.pick(names.families)}`,
      phone,
      customerRef: id('customer', number),
      waitlistTime: since,
      partySize: 1 + Math.floor(dice.roll() ** 2 * 5),
      ...(state !== 'COMPLETE' && { queueRef: store._id }),
      _acl: { groups: { r: [store.groupId, officeGroupId], w: [] }, creator: null },
      _ect: since,
      _lmt: since,
      ...more,
      ...(more.callType && { partySize: 1 }),
    });
  };
  const before = (minutes: number) => new Date(today.getTime() - minutes * MINUTE);
  const callOf = (store: Store, at: number): Partial<Visit> => {
    const kind = KINDS[placeOf(store)];
    // Stores for calls have nothing but calls. In a store with everything, one visit in four is a
    // call: 1 is a video call, 5 a phone call, 9 a video call again.
    const isCall = kind === 'calls' || (kind === 'everything' && at % 4 === 1);
    return isCall ? { callType: at % 8 === 5 ? 'phonecall' : 'videocall' } : {};
  };

  for (const store of running) {
    const at = placeOf(store);
    const waiting = WAITING[at]!;
    for (let place = 0; place < waiting; place++) {
      // The first in the queue counts as told, so that nobody gets a message because the demo begins.
      const messages = [{ type: 'NEXT' as const, created: before(2).toISOString() }];
      // The first has waited longest: with twelve people, 35 minutes, and the last 2. Nobody has
      // waited less than 2 minutes, so the message is never older than the visit.
      add(store, 'WAITING', before((waiting - place) * 3 - 1), { ...callOf(store, place), ...(!place && { messages }) });
    }
    for (let place = 0; place < SERVING[at]!; place++) add(store, 'SERVING', before(20 + place * 4), callOf(store, place + 2));
  }

  // Stores for calls stay in, since they take bookings for calls. That leaves ten of the fourteen.
  const booking = running.filter((store) => !['queue'].includes(KINDS[placeOf(store)]!));
  const quarter = 15 * MINUTE;
  // The check of the length ends the loop at once if no store takes bookings, before the remainder
  // by zero below would find no store.
  for (let number = 0; number < BOOKINGS && booking.length; number++) {
    const store = booking[number % booking.length]!;
    const round = Math.floor(number / booking.length);
    // Rounds up to the next quarter of an hour, then adds 2, 5 or 8 quarters. At 10:07 the first
    // three rounds get 10:45, 11:30 and 12:15.
    const soon = new Date(Math.ceil(today.getTime() / quarter) * quarter + (round * 3 + 2) * quarter);
    // A function, so that the dice is rolled only from the fourth round on. Round 3 falls four
    // days ahead, and round 13 starts again with tomorrow.
    const later = () =>
      daysFrom(today, 1 + (round % 13), 9 + Math.floor(dice.between(0, 9)), 15 * Math.floor(dice.between(0, 4)));
    const date = round < 3 ? soon : atStore(context, store, later());
    add(store, 'BOOKED', daysFrom(today, -1 - (number % 5)), { date, duration: 900, ...callOf(store, round) });
  }

  for (let number = 0; number < PAST_VISITS && running.length; number++) {
    const store = running[number % running.length]!;
    const since = daysFrom(today, -1 - (number % PAST_DAYS), 9 + Math.floor(dice.between(0, 9)), Math.floor(dice.between(0, 60)));
    const isCancelled = dice.roll() < 0.09;
    // A cancelled visit is a complete one with a tag; it has no state of its own.
    add(store, 'COMPLETE', atStore(context, store, since), { tags: isCancelled ? ['CANCELLED'] : [], ...callOf(store, number) });
  }

  // The five stores have the numbers 0 to 16, which gives 31, 35 or 39 as most, always below the
  // limit of 40.
  const large = running.filter((store) => KINDS[placeOf(store)] === 'everything');
  const sensors = large.map((store) => ({ _id: store._id, most: 31 + (store.number % 3) * 4, limit: 40 }));
  return { waitlistZuvexaVisits: visits, [SENSORS]: sensors };
};

/** Works out positions, waiting times, counters and free times of a store's queue from its open visits. */
import type { QueueStatus, Visit } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import { clockOf } from '../stores/store-clock';
import { closingTime, type Week } from '../stores/opening';

export interface QueueStore extends EntityBase, Partial<QueueStatus> {
  activateWaitlist?: boolean;
  maxServingActive?: boolean;
  maxServing?: number;
  defaultServeDuration?: number;
  bookingTimeSlotIncr?: number;
  maxPartySize?: number;
  openingHours?: Week;
}

const QUARTER = 900;
const MOST_SLOTS = 2_000;
/** In seconds: waiting times change in steps of this length. */
const STEP = 300;
/** In milliseconds: somebody who has waited longer has left without a word, and does not count for the others' waiting times. */
const FORGOTTEN = 3 * 3_600_000;

/** In milliseconds: after this time nobody is in the store any more, whatever his visit says. */
const GONE = 12 * 3_600_000;

const timeOf = (date: unknown): number => new Date((date ?? 0) as Date).getTime();
/** How many customers are served at a time, if the store has a limit. */
export const capacityOf = ({ maxServingActive, maxServing }: QueueStore): number | undefined =>
  maxServingActive && maxServing ? maxServing : undefined;
export const lengthOf = (store: QueueStore): number => store.defaultServeDuration || QUARTER;

/** Whoever joined first comes first; of two who joined at the same moment, the id decides. */
const isBefore = (a: Visit, b: Visit): boolean => {
  const difference = timeOf(a.waitlistTime) - timeOf(b.waitlistTime);
  return difference < 0 || (difference === 0 && a._id < b._id);
};

const plannedWait = (store: QueueStore, ahead: number): number =>
  Math.round((ahead * lengthOf(store)) / (capacityOf(store) ?? 1));

/**
 * The waiting time, in seconds, of somebody who joined at that time behind these. The store may be slower than it plans: nobody is told a
 * shorter time than the longest wait so far. Whoever was passed over has left, and only keeps his place.
 */
function waitBehind(store: QueueStore, ahead: readonly Visit[], joined: number): number {
  const earliest = Math.max(joined - FORGOTTEN, timeOf(store.lastServed));
  const times = ahead.map(({ waitlistTime }) => timeOf(waitlistTime)).filter((time) => time >= earliest);
  const longest = Math.max(0, ...times.map((time) => joined - time)) / 1000;
  // In steps, since a new time each minute would be news for everybody who follows the queue.
  return Math.max(plannedWait(store, ahead.length), Math.floor(longest / STEP) * STEP);
}

export function statusOf(store: QueueStore, visits: readonly Visit[], now = new Date()): QueueStatus {
  const capacity = capacityOf(store);
  const { midnight } = clockOf(store);
  const [today, tomorrow] = [midnight(now).getTime(), midnight(now, 1).getTime()];
  const [counts, closes] = [{ WAITING: 0, SERVING: 0, BOOKED: 0, COMPLETE: 0 }, closingTime(store, now)];
  for (const { state, date } of visits) {
    if (state !== 'BOOKED' || (timeOf(date) >= today && timeOf(date) < tomorrow)) counts[state]++;
  }
  const numNotRegisteredServing = Math.max(0, store.numNotRegisteredServing ?? 0);
  const waiting = visits.filter(({ state }) => state === 'WAITING');
  return {
    numWaiting: counts.WAITING,
    numBookedToday: counts.BOOKED,
    numServing: counts.SERVING,
    numNotRegisteredServing,
    isServingFull: capacity !== undefined && counts.SERVING + numNotRegisteredServing >= capacity,
    isWaitlistFull: closes !== undefined && now.getTime() + plannedWait(store, counts.WAITING) * 1000 >= closes,
    isOpen: closes !== undefined,
    wait: waitBehind(store, waiting, now.getTime()),
    listChanges: store.listChanges ?? {},
    lastServed: store.lastServed,
  };
}

/** The position of somebody who waits, counted from 1, and the time until it is his turn. */
export function placeOf(
  store: QueueStore,
  visit: Visit,
  visits: readonly Visit[],
): { position: number; estWaitDuration: number } {
  const ahead = visits.filter((other) => other.state === 'WAITING' && other._id !== visit._id && isBefore(other, visit));
  return { position: ahead.length + 1, estWaitDuration: waitBehind(store, ahead, timeOf(visit.waitlistTime)) };
}

/** The same for everybody who waits. */
export function placesOf(store: QueueStore, visits: readonly Visit[]): Map<string, ReturnType<typeof placeOf>> {
  const waiting = visits.filter(({ state }) => state === 'WAITING').sort((a, b) => (isBefore(a, b) ? -1 : 1));
  return new Map(
    waiting.map(({ _id, waitlistTime }, ahead) => {
      const estWaitDuration = waitBehind(store, waiting.slice(0, ahead), timeOf(waitlistTime));
      return [_id, { position: ahead + 1, estWaitDuration }];
    }),
  );
}

export function firstInLine(visits: readonly Visit[]): Visit | undefined {
  let first: Visit | undefined;
  for (const visit of visits) if (visit.state === 'WAITING' && (!first || isBefore(visit, first))) first = visit;
  return first;
}

/** Whether this is a booking of an earlier day. Nobody has noted whether the customer came, and he may come again. */
export const isPast = (store: QueueStore, { state, date }: Visit, now = new Date()): boolean =>
  state === 'BOOKED' && timeOf(date) < clockOf(store).midnight(now).getTime();

/** Whether nobody has closed the visit in time. It would stand before those who come the next morning. */
export function isForgotten({ state, date, waitlistTime, _lmt }: Visit, now: number): boolean {
  if (state !== 'WAITING' && state !== 'SERVING') return false;
  // Whoever has booked for another day and comes earlier is there since his visit was changed.
  const since = timeOf(date) > now ? _lmt : date;
  return now - Math.max(timeOf(since), timeOf(waitlistTime)) > GONE;
}

/** Whether fewer visits are booked at that time than the store serves at once. */
export function isFree(store: QueueStore, visits: readonly Visit[], start: number, seconds: number): boolean {
  const overlapping = visits.filter(({ state, date, duration }) => {
    if (state !== 'BOOKED') return false;
    const begins = timeOf(date);
    return begins < start + seconds * 1000 && begins + (duration ?? lengthOf(store)) * 1000 > start;
  });
  return overlapping.length < (capacityOf(store) ?? 1);
}

/** The free times between `from` and `to`, both included. When the two are equal, the question is whether that moment is free. */
export function freeSlots(store: QueueStore, visits: readonly Visit[], from: Date, to: Date, now = new Date()): Date[] {
  const step = (store.bookingTimeSlotIncr || QUARTER) * 1000;
  const seconds = lengthOf(store);
  let closes: number | undefined;
  /** Is asked for one time after the other. */
  const isSlot = (start: number): boolean => {
    if (closes === undefined || start >= closes) closes = closingTime(store, new Date(start));
    const isOpen = closes !== undefined && start + seconds * 1000 <= closes;
    return isOpen && start >= now.getTime() && isFree(store, visits, start, seconds);
  };
  if (from.getTime() === to.getTime()) return isSlot(from.getTime()) ? [from] : [];
  const slots: Date[] = [];
  let start = Math.ceil(Math.max(from.getTime(), now.getTime()) / step) * step;
  for (let count = 0; start <= to.getTime() && count < MOST_SLOTS; count++, start += step)
    if (isSlot(start)) slots.push(new Date(start));
  return slots;
}

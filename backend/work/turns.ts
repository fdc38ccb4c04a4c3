/**
 * Long work in small bits. Such work is a generator that yields wherever it may rest: `atOnce` never rests, `inTurns` lets everybody else
 * be answered in between, however much of it is under way.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { currentShare, type Share } from './shares';

/** Work that has to wait for something yields a promise of it. */
export type Work<Result, Rest = Promise<unknown> | undefined> = Generator<Rest, Result, undefined>;

/** In milliseconds: work rests after so long. It is short, since an answer to somebody else takes several turns. */
export const BIT_MS = 3;

interface Resting {
  since: number;
  goOn: () => void;
}

/** All that rests, by whose it is. In a turn works do a step each, one after the other, until the time for a bit is over. */
const resting = new Map<Share, Resting[]>();
/** The most steps in a turn. */
const MOST_STEPS = 20;
/** In milliseconds: whose step took longer leaves as much time to others, since they need several turns. */
const LONG_STEP = 20;
let isTurning = false;

export function atOnce<Result>(work: Work<Result>): Result {
  for (;;) {
    const { done, value } = work.next();
    if (done) return value;
  }
}

/** Lets others be answered before the work goes on. Whoever has used most goes on last. */
export const rest = (): Promise<void> =>
  new Promise((goOn) => {
    const share = currentShare();
    const own = resting.get(share);
    const entry = { since: performance.now(), goOn };
    if (own) own.push(entry);
    else resting.set(share, [entry]);
    if (!isTurning) turn();
  });

function turn(): void {
  isTurning = true;
  let start: number | undefined;
  let last: { share: Share; at: number } | undefined;
  // What a step does at once has ended when the next callback begins: so its time is known.
  const step = (isLast: boolean): void => {
    const now = performance.now();
    if (last) {
      const took = now - last.at;
      spend(last.share, took);
      if (took > LONG_STEP) last.share.restsUntil = now + took;
    }
    last = undefined;
    start ??= now;
    const share = !isLast && now - start < BIT_MS ? goOn(now) : undefined;
    if (share) last = { share, at: now };
    if (!isLast) return;
    isTurning = false;
    const wait = Math.min(...[...resting.keys()].map(({ restsUntil }) => restsUntil)) - now;
    if (wait <= 0) turn();
    else if (resting.size) void pause(wait).then(() => isTurning || turn());
  };
  for (let count = 1; count <= MOST_STEPS; count++) setImmediate(step, count === MOST_STEPS);
}

/**
 * Strangers may come from thousands of networks: together they have as much time as all people with a login, when both want it. In
 * milliseconds: so much more of it they have had, up to a bound, since nobody pays for what nobody else wanted.
 */
let strangersLead = 0;
const LONGEST_LEAD = 20;

function spend(share: Share, ms: number): void {
  share.spend(ms);
  const lead = strangersLead + (share.isOfStranger ? ms : -ms);
  strangersLead = Math.max(-LONGEST_LEAD, Math.min(LONGEST_LEAD, lead));
}

/** Lets the work go on whose owner has used least, or else that which has waited longest. */
function goOn(now: number): Share | undefined {
  const [people, strangers] = [false, true].map((areStrangers) => firstOf(areStrangers, now));
  const share = people && (strangersLead > 0 || !strangers) ? people : strangers;
  const own = share && resting.get(share);
  began = undefined;
  own?.shift()?.goOn();
  if (share && !own?.length) resting.delete(share);
  return share;
}

function firstOf(areStrangers: boolean, now: number): Share | undefined {
  let first: Share | undefined;
  let earliest = Infinity;
  for (const [share, [entry]] of resting) {
    const time = Math.max(share.usedUntil, entry!.since);
    if (share.isOfStranger === areStrangers && time < earliest && share.restsUntil <= now) [first, earliest] = [share, time];
  }
  return first;
}

/** When the present step began. Many short works, one after the other, keep others waiting as a long one does. */
let began: number | undefined;
export function startOfStep(): number {
  if (began === undefined) {
    began = performance.now();
    setImmediate(() => (began = undefined));
  }
  return began;
}

export async function inTurns<Result>(work: Work<Result>): Promise<Result> {
  let start = startOfStep();
  for (;;) {
    const { done, value } = work.next();
    if (done) return value;
    if (value) await value;
    else if (performance.now() - start < BIT_MS) continue;
    else await rest();
    start = startOfStep();
  }
}

/** Does what nobody waits for yet: three quarters of the time are left to others. */
export async function aside<Result>(work: Work<Result>): Promise<Result> {
  for (;;) {
    const start = performance.now();
    do {
      const { done, value } = work.next();
      if (done) return value;
    } while (performance.now() - start < BIT_MS);
    await pause(3 * BIT_MS, undefined, { ref: false });
  }
}

/** Does the work for one after the other, and may rest after each. */
export function* eachOf<From, To>(all: Iterable<From>, work: (one: From) => To): Work<To[]> {
  const done: To[] = [];
  for (const one of all) {
    done.push(work(one));
    yield;
  }
  return done;
}

/**
 * Long work, done in small steps. It is a generator that yields wherever others may be answered. `inTurns` rests there when the time for a step is
 * over; `atOnce` never rests.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { noteWorkFor } from './at-work';
import { currentUsage, type Usage } from './usage';

/** Work that has to wait for something yields a promise of it. */
export type Work<Result, Rest = Promise<unknown> | undefined> = Generator<Rest, Result, undefined>;

/** In milliseconds: work rests after so long. The time is short, because each request rests several times before it is answered. */
export const BIT_MS = 3;

type Queue = Map<Usage, (() => void)[]>;
/**
 * The work that rests, in two queues that take turns: one for people with a login, and one for strangers, who may come from thousands of networks.
 * Within a queue, each person does one step and then goes to the end.
 */
const [people, strangers]: [Queue, Queue] = [new Map(), new Map()];
let isStrangersTurn = false;
let isTurning = false;
/** After so many steps, new requests are read. */
const MOST_STEPS = 20;

export function atOnce<Result>(work: Work<Result>): Result {
  for (;;) {
    const { done, value } = work.next();
    if (done) return value;
  }
}

/** Lets others be answered before the work goes on. */
export const rest = (): Promise<void> =>
  new Promise((goOn) => {
    const usage = currentUsage();
    const queue = usage.isOfStranger ? strangers : people;
    const own = queue.get(usage);
    if (own) own.push(goOn);
    else queue.set(usage, [goOn]);
    if (!isTurning) turn();
  });

/** Does steps for some milliseconds. Then new requests are read, and it goes on. */
function turn(): void {
  isTurning = true;
  let start: number | undefined;
  const step = (): void => {
    start ??= performance.now();
    if (performance.now() - start < BIT_MS) doNext();
  };
  for (let count = 0; count < MOST_STEPS; count++) setImmediate(step);
  setImmediate(() => {
    isTurning = false;
    if (people.size || strangers.size) turn();
  });
}

function doNext(): void {
  const [first, second] = isStrangersTurn ? [strangers, people] : [people, strangers];
  isStrangersTurn = !isStrangersTurn;
  const queue = first.size ? first : second;
  for (const [usage, own] of queue) {
    const goOn = own.shift()!;
    queue.delete(usage);
    if (own.length) queue.set(usage, own);
    began = undefined;
    noteWorkFor(usage.name);
    return goOn();
  }
}

/** When this step began. Several short works in the same step share its time, since others wait for all of them. */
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

/** Hands on one after the other, with rests in between: for work that has to wait for something at each of them. */
export async function* withRests<One>(all: Iterable<One>): AsyncGenerator<One, void> {
  let start = startOfStep();
  for (const one of all) {
    yield one;
    if (performance.now() - start < BIT_MS) continue;
    await rest();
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

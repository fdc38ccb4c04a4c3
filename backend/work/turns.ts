/**
 * Long work in small bits. Such work is a generator that yields wherever it may rest: `atOnce` never rests, `inTurns` lets everybody else
 * be answered in between, however much of it is under way.
 */
import { setImmediate as nextTurn, setTimeout as pause } from 'node:timers/promises';

export type Work<Result> = Generator<undefined, Result, undefined>;

/** In milliseconds: work rests after so long. It is short, since an answer to somebody else takes several turns. */
export const BIT_MS = 3;

/** All long works wait in one line: in each turn only one of them does a step. */
let last: Promise<unknown> = Promise.resolve();

export function atOnce<Result>(work: Work<Result>): Result {
  for (;;) {
    const { done, value } = work.next();
    if (done) return value;
  }
}

/** Lets others be answered before the work goes on. */
export const rest = (): Promise<unknown> => (last = last.then(() => nextTurn()));

export async function inTurns<Result>(work: Work<Result>): Promise<Result> {
  let start = performance.now();
  for (;;) {
    const { done, value } = work.next();
    if (done) return value;
    if (performance.now() - start < BIT_MS) continue;
    await rest();
    start = performance.now();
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

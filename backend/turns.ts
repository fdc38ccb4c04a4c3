/**
 * Long work in small bits. A generator yields wherever it may rest: `atOnce` never does, `inTurns` lets everybody else be
 * answered in between, however many of such works there are.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';

export type Work<Result> = Generator<undefined, Result, undefined>;

/** In milliseconds; an answer to somebody else takes a handful of turns. */
export const BIT_MS = 3;

/** One bit in each turn, whoever it is for. */
let last: Promise<unknown> = Promise.resolve();

export function atOnce<Result>(work: Work<Result>): Result {
  for (;;) {
    const { done, value } = work.next();
    if (done) return value;
  }
}

/** Lets others be answered first. */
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

/** Works on one after the other. */
export function* eachOf<From, To>(all: Iterable<From>, work: (one: From) => To): Work<To[]> {
  const done: To[] = [];
  for (const one of all) {
    done.push(work(one));
    yield;
  }
  return done;
}

/**
 * Long work in small bits. Such work is a generator that yields wherever it may rest: `atOnce` never rests, `inTurns` lets everybody else
 * be answered in between, however much of it is under way.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { currentUsage, type Usage } from './usage';

/** Work that has to wait for something yields a promise of it. */
export type Work<Result, Rest = Promise<unknown> | undefined> = Generator<Rest, Result, undefined>;

/** In milliseconds: work rests after so long. It is short, since an answer to somebody else takes several turns. */
export const BIT_MS = 3;

type Queue = Map<Usage, (() => void)[]>;
/**
 * What rests, by whose it is: the work of people, and that of strangers, who may come from thousands of networks. The queues take turns, and
 * in each of them whoever has just done a step comes last.
 */
const [people, strangers]: [Queue, Queue] = [new Map(), new Map()];
let isStrangersTurn = false;
let isTurning = false;
/** The most steps between two looks at what has arrived. */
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

/** Does some steps, one after the other, until the time for a bit is over. */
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
    return goOn();
  }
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

/**
 * What the backend does unasked. A record that makes this fail is written down, and stops none of the others, of whatever company. Those
 * who listen to changes have the same from `database.onChange`.
 */
import type { Backend } from '../backend';
import { type Clock, timesOf } from './timetable';
import { BIT_MS, rest, startOfStep } from './turns';

type Logging = Pick<Backend, 'app'>;

/** Calls `look` as the timetable says, until the backend ends. The next look waits for the end of the last one. */
export function every({ app }: Logging, clock: Clock, look: () => unknown): void {
  const { every: ms, firstAfter = ms } = timesOf(clock);
  let isLooking = false;
  const begin = async (): Promise<void> => {
    if (isLooking) return;
    isLooking = true;
    try {
      await look();
    } catch (error) {
      app.log.error(error);
    } finally {
      isLooking = false;
    }
  };
  const timer = setInterval(() => void begin(), ms).unref();
  const first = firstAfter < ms ? setTimeout(() => void begin(), firstAfter).unref() : undefined;
  app.addHook('onClose', () => {
    clearInterval(timer);
    clearTimeout(first);
  });
}

/** Does the work for one after the other, whatever became of the one before. Others are answered in between. */
export async function forEach<T>({ app }: Logging, all: Iterable<T>, work: (one: T) => unknown): Promise<void> {
  // Not by `withRests`: the first one begins at once, while everything is as its caller has found it.
  let start = startOfStep();
  for (const one of all) {
    try {
      await work(one);
    } catch (error) {
      app.log.error(error);
    }
    if (performance.now() - start < BIT_MS) continue;
    await rest();
    start = startOfStep();
  }
}

/** Works through many rows, with a rest after each few of them. */
import type { Work } from '../work/turns';
import { type Budget, during, TooMuchAtOnce } from './budget';

const FIRST = 32;
const MOST = 1024;
/** In milliseconds: when a bit takes longer, the next ones are smaller. */
const LONG = 1;

/**
 * `work` answers what becomes of some rows. It may be asked again for fewer of them, so it must store nothing before it has done them all.
 */
export function* inBits<From, To>(
  rows: readonly From[],
  budget: Budget,
  work: (bit: readonly From[]) => readonly To[],
): Work<To[]> {
  const made: To[] = [];
  let size = FIRST;
  for (let at = 0; at < rows.length;) {
    const bit = rows.slice(at, at + size);
    const start = performance.now();
    try {
      for (const row of during(budget, () => work(bit), bit.length === 1)) made.push(row);
    } catch (error) {
      if (!(error instanceof TooMuchAtOnce) || bit.length === 1) throw error;
      size = Math.ceil(bit.length / 8);
      yield;
      continue;
    }
    at += bit.length;
    size = performance.now() - start > LONG ? Math.max(size >> 1, 1) : Math.min(size * 2, MOST);
    yield;
  }
  return made;
}

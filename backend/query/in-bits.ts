/** Works through many rows, with a rest after each few of them. */
import type { Work } from '../work/turns';
import { Lazy } from 'mingo/lazy';
import { type Budget, during, countMade, mayRest, TooMuchAtOnce, untilRest } from './budget';
import type { Row, Rows } from './library';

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
      yield budget.wait();
      continue;
    }
    at += bit.length;
    size = performance.now() - start > LONG ? Math.max(size >> 1, 1) : Math.min(size * 2, MOST);
    yield budget.wait();
  }
  return made;
}

/** Passes each row through all stages before the next one, so that rows which a later stage leaves out are never kept. */
export function* streamed(rows: readonly Row[], budget: Budget, through: (rows: Rows) => Rows): Work<Row[]> {
  let at = 0;
  const stream = through(
    Lazy(() => {
      mayRest();
      return { value: rows[at], done: at++ >= rows.length };
    }),
  );
  const passed: Row[] = [];
  const pass = (): void => {
    for (let next = stream.next(); !next.done; next = stream.next()) passed.push(countMade(next.value as Row));
  };
  while (!untilRest(budget, pass)) yield budget.wait();
  return passed;
}

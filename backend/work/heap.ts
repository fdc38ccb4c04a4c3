/**
 * Looks at the memory itself: the process ends, for everybody, when there is no room left. So while it is nearly full, whoever reads much is refused,
 * and comes again.
 */
import v8 from 'node:v8';
import { runInNewContext } from 'node:vm';
import { tooMany } from '../http/errors';
import { currentUsage } from './usage';
import { followsWrite, noteRead } from './written';

/**
 * The part of the heap that may be in use: for long reads, and for short ones. The second one holds for all while garbage may not be collected yet,
 * since nobody knows how much of it there is.
 */
const [FULL, BRIMFUL] = [0.75, 0.9];
/** A read of fewer records than these is short, and one of the first number is never refused. */
const [FIRST, MANY] = [10, 1000];
/** In bytes: after so much, whoever reads records of any length looks whether the memory is full. */
export const MUCH_READ = 16 * 1024 ** 2;
/** Everybody waits while garbage is collected: for at most a tenth of the time. */
const REST = 9;
/** In milliseconds: whoever is refused comes again after the first, and whoever reads nothing of his answer for the second loses it. */
const [AGAIN_AFTER, UNREAD] = [5_000, 5_000];

v8.setFlagsFromString('--expose-gc');
const collectGarbage = runInNewContext('gc') as () => void;
let collectAgainAt = 0;

/** Long answers that have not left yet. `waitsSince`: when their next piece was ready, which nobody has read yet. */
export const longAnswers = new Set<{ waitsSince: number; destroy(): unknown }>();

const isFuller = (part: number): boolean => {
  const { used_heap_size: used, heap_size_limit: limit } = v8.getHeapStatistics();
  return used > part * limit;
};

/**
 * Called wherever something large may come into memory. Neither the backend's own work is refused, nor what
 * follows a write, unless much is read for it. `records`: how many somebody has read so far, where each of them
 * is usually small.
 */
export function refuseWhenFull(records = Infinity): void {
  const most = records < MANY ? BRIMFUL : FULL;
  if (records <= FIRST || !isFuller(most) || currentUsage().isOwn || followsWrite()) return;
  const start = performance.now();
  if (start >= collectAgainAt) {
    collectGarbage();
    const end = performance.now();
    collectAgainAt = end + REST * (end - start);
    if (!isFuller(most)) return;
  } else if (!isFuller(BRIMFUL)) return;
  for (const answer of longAnswers) if (start - answer.waitsSince > UNREAD) answer.destroy();
  throw tooMany(AGAIN_AFTER);
}

/** The same for one read of many records: tell it how many bytes each of them had. */
export function refuseLongRead(): (bytes: number) => void {
  let read = 0;
  return (bytes) => {
    noteRead(bytes);
    if ((read += bytes) < MUCH_READ) return;
    read = 0;
    refuseWhenFull();
  };
}

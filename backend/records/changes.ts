/** Many changes at once, worked out while others are answered. */
import type { EntityBase } from '@contract/wire';
import type { Collection, EntityInput } from '../backend';
import { checkSize, sizeOf } from '../work/size-limits';
import { inTurns, type Work } from '../work/turns';

export interface Change {
  before: EntityBase | undefined;
  after: EntityInput;
}

export const changeOf = (before: EntityBase | undefined, after: EntityInput): Change => ({ before, after });

/** So few are worked out without a pause, so nobody can change them between the checks and the write, not even on a busy machine. */
const FEW = 50;
/** In bytes: … unless they are longer than this together. */
const MUCH = 4_000_000;
export const areFew = ({ length }: readonly unknown[]): boolean => length <= FEW;

/**
 * Works out many changes bit by bit, and then calls `write` with them. Others may change some of these records meanwhile, or create them: those
 * are worked out again, until all fit to what is stored.
 */
export async function workOut<One, Result>(
  collection: Pick<Collection, 'get'>,
  all: readonly One[],
  changing: (one: One) => Work<Change>,
  write: (changes: Change[]) => Promise<Result>,
  isAtOnce = areFew(all),
): Promise<Result> {
  const changes: Change[] = [];
  const sizes: number[] = [];
  let held = 0;
  const working = function* (left: readonly number[]): Work<void> {
    for (const at of left) {
      const { before, after } = (changes[at] = yield* changing(all[at]!));
      held -= sizes[at] ?? 0;
      held += sizes[at] = Math.max(sizeOf(before), sizeOf(after));
      checkSize('change', held);
    }
  };
  const every = [...all.keys()];
  const work = working(every);
  while (isAtOnce && held < MUCH) if (work.next().done) return write(changes);
  await inTurns(work);
  const isStale = (at: number): boolean => {
    const { before, after } = changes[at]!;
    return after._id !== undefined && collection.get(String(after._id)) !== before;
  };
  for (let left = every.filter(isStale); left.length; left = every.filter(isStale)) await inTurns(working(left));
  return write(changes);
}

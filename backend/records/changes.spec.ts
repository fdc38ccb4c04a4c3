/*
 * Checks `workOut` against a plain map in place of a collection: it has to redo what others have
 * overtaken, and to stop once the changes are too large together.
 */
import type { EntityBase } from '@contract/wire';
import type { Work } from '../work/turns';
import { type Change, changeOf, workOut } from './changes';

it('Many changes are written onto the records as others have left them, or made them, meanwhile', async () => {
  const stored = new Map<string, EntityBase>([['known', { _id: 'known', title: 'Old' }]]);
  let others: EntityBase[] = [
    { _id: 'known', title: 'New' },
    { _id: 'made', title: 'Mine' },
  ];
  const marking = function* (_id: string): Work<Change> {
    const before = stored.get(_id);
    yield;
    for (const record of others) stored.set(record._id, record);
    // Emptied so that the others write only once; otherwise `known` would be stale after each
    // round and the work would never end.
    others = [];
    return changeOf(before, { ...before, _id, isMarked: true });
  };
  // The `false` turns off the way without pauses, which three changes would otherwise take.
  const written = await workOut(stored, ['known', 'made', 'own'], marking, (changes) => Promise.resolve(changes), false);
  expect(written.map(({ after }) => after)).toEqual([
    { _id: 'known', title: 'New', isMarked: true },
    { _id: 'made', title: 'Mine', isMarked: true },
    { _id: 'own', isMarked: true },
  ]);
});

it('No more records of one change are read than may be written together', async () => {
  const long = { _id: 'long', text: 'x'.repeat(60_000_000) };
  const emptying = vi.fn(function* (_: string): Work<Change> {
    yield;
    return changeOf(long, { _id: 'long' });
  });
  const written = workOut(new Map([['long', long]]), ['1', '2', '3', '4'], emptying, (changes) => Promise.resolve(changes));
  await expect(written).rejects.toThrow('too much at once');
  // The larger of before and after counts, so emptying a record still weighs 60 million. The
  // second one exceeds the limit, and the third is never begun.
  expect(emptying).toHaveBeenCalledTimes(2);
});

import type { EntityBase } from '@contract/wire';
import type { AnyCollection, EntityInput, WriteOrigin } from '../backend';
import { grows } from '../database/indexes';
import { parseCollectionName } from '../database/names';
import { mayFollow } from '../work/disk-room';
import { sizeOf } from '../work/size-limits';
import { BIT_MS, rest, startOfStep } from '../work/turns';

/**
 * Changes many records, some at a time. Each is read just before it is changed, so nobody's changes are lost. `changed` answers nothing for a
 * record that stays as it is: it may no longer be what it was when somebody looked for it. All of it counts for whoever has caused it, and a record
 * that would grow by much stays as it is when he has no room left.
 */
export async function changeEach(
  collection: AnyCollection,
  parts: AsyncIterable<EntityBase[]>,
  by: WriteOrigin,
  changed: (record: EntityBase) => EntityInput | false | undefined,
  causedBy = by.userId,
): Promise<void> {
  const isKept = !grows(parseCollectionName(collection.name).base);
  const mayChange = (record: EntityBase, next: EntityInput): boolean => {
    const size = sizeOf(next);
    // The history keeps each record as well.
    return mayFollow(causedBy, by.isSilent ? size : 2 * size, size - sizeOf(record), isKept);
  };
  for await (const some of parts) {
    let changes: EntityInput[] = [];
    const write = async (): Promise<void> => {
      const ready = changes;
      changes = [];
      if (ready.length) await collection.put(ready, by);
    };
    for (const { _id } of some) {
      const began = startOfStep();
      const record = collection.get(_id);
      const next = record && changed(record);
      if (next && mayChange(record, next)) changes.push(next);
      if (performance.now() - began < BIT_MS) continue;
      // What was read is written before others are answered: a change of theirs would be lost.
      await write();
      await rest();
    }
    await write();
  }
}

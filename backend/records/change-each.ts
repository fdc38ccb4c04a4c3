import type { EntityBase } from '@contract/wire';
import type { AnyCollection, EntityInput, WriteOrigin } from '../backend';
import { BIT_MS, rest, startOfStep } from '../work/turns';

/**
 * Changes many records, some at a time. Each is read just before it is changed, so nobody's changes are lost. `changed` answers nothing for a
 * record that stays as it is: it may no longer be what it was when somebody looked for it.
 */
export async function changeEach(
  collection: AnyCollection,
  parts: AsyncIterable<EntityBase[]>,
  by: WriteOrigin,
  changed: (record: EntityBase) => EntityInput | false | undefined,
): Promise<void> {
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
      if (next) changes.push(next);
      if (performance.now() - began < BIT_MS) continue;
      // What was read is written before others are answered: a change of theirs would be lost.
      await write();
      await rest();
    }
    await write();
  }
}

import type { EntityBase } from '@contract/wire';
import type { AnyCollection, EntityInput, WriteOrigin } from '../backend';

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
    const changes = some.flatMap(({ _id }): EntityInput[] => {
      const record = collection.get(_id);
      const next = record && changed(record);
      return next ? [next] : [];
    });
    if (changes.length) await collection.put(changes, by);
  }
}

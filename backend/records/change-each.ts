import type { EntityBase } from '@contract/wire';
import type { AnyCollection, EntityInput, WriteOrigin } from '../backend';

/**
 * Changes records part by part, each as it is by then, so that nobody's work is lost beside it. `changed` gives nothing for a record that
 * stays: it may no longer be what it was when somebody looked for it.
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

/** Adds the stores, people and files that records name: the backend's answers bring them, and copies on the device only have their ids. */
import { type Relation, relationIn } from '@contract/relations';
import type { EntityBase } from '@contract/wire';
import { deepCopy } from '@helpers/objects';
import { getModelByCollectionName } from '@models/registry/registered-models';
import { setValueAt, valueAt } from '../entity-files';

/** Changes the given records. What is not on the device stays missing; of people, lists show at least that there is somebody. */
export async function joinRelated(
  collectionName: string,
  records: readonly EntityBase[],
  read: (collectionName: string) => Promise<EntityBase[]>,
): Promise<void> {
  for (const entry of getModelByCollectionName(collectionName)?.include ?? []) {
    const { relation: name, scope } = typeof entry === 'string' ? { relation: entry, scope: undefined } : entry;
    const found = records.flatMap((record): [EntityBase, Relation][] => {
      const relation = valueAt(record, name) ? undefined : relationIn(record, name, (path) => valueAt(record, path));
      return relation?.ids.length ? [[record, relation]] : [];
    });
    const lists = new Map<string, Map<string, EntityBase>>();
    for (const [record, { collectionName: from, path, ids, isList }] of found) {
      if (!lists.has(from)) lists.set(from, new Map((await read(from)).map((other) => [other._id, other])));
      const related = ids.flatMap((_id) => {
        const other = lists.get(from)?.get(_id);
        return other ? partOf(other, scope?.fields) : isList && from === 'user' ? { _id } : [];
      });
      if (isList || related.length) setValueAt(record, path, isList ? related : related[0]);
    }
  }
}

const partOf = (record: EntityBase, fields?: readonly string[]): object =>
  deepCopy(
    !fields || fields.includes('*')
      ? record
      : Object.fromEntries(fields.flatMap((field) => (field in record ? [[field, record[field]]] : []))),
  );

/** Groups and folders lie within others. One that lay below itself would vanish from every tree, with everything below it. */
import type { Database, EntityInput } from '../backend';
import { invalid } from '../http/errors';
import { areEqual } from '../query/values';

const TREES: Partial<Record<string, { field: string; refusal: string }>> = {
  groups: { field: 'groups', refusal: 'GROUPBELOWITSELF' },
  folders: { field: 'parent', refusal: 'A folder does not lie below itself' },
  filesFolders: { field: 'parent', refusal: 'A folder does not lie below itself' },
};

/** Checks all changed records together: when two move at once, each may end up below the other. */
export function refuseCircles(database: Database, collectionName: string, changed: readonly EntityInput[]): void {
  const tree = TREES[collectionName];
  if (!tree) return;
  const parentsOf = (record?: Record<string, unknown>): string[] => [record?.[tree.field] ?? []].flat() as string[];
  const stored = (id: string) => database.collection(collectionName).get(id);
  const now = new Map(changed.map((record) => [record._id, record]));
  for (const record of changed) {
    const { _id } = record;
    if (!_id || areEqual(parentsOf(record), parentsOf(stored(_id)))) continue;
    const above = new Set(parentsOf(record));
    for (const id of above) for (const next of parentsOf(now.get(id) ?? stored(id))) above.add(next);
    if (above.has(_id)) throw invalid(tree.refusal);
  }
}

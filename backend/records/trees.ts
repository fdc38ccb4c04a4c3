/** Groups lie in others. One that lay below itself would vanish from every tree, with all that is below it. */
import type { Database, EntityInput } from '../backend';
import { invalid } from '../errors';
import { areEqual } from '../query/values';

const parentsOf = (group?: Record<string, unknown>): string[] => [group?.['groups'] ?? []].flat() as string[];

/** Looks at all of them together: two that move at once may each end below the other. */
export function refuseCircles(database: Database, changed: readonly EntityInput[]): void {
  const stored = (id: string) => database.collection('groups').get(id);
  const now = new Map(changed.map((group) => [group._id, group]));
  for (const group of changed) {
    const { _id } = group;
    if (!_id || areEqual(parentsOf(group), parentsOf(stored(_id)))) continue;
    const above = new Set(parentsOf(group));
    for (const id of above) for (const next of parentsOf(now.get(id) ?? stored(id))) above.add(next);
    if (above.has(_id)) throw invalid('GROUPBELOWITSELF');
  }
}

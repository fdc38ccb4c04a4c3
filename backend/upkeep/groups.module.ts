/** Groups below one that is gone belong to those above it: else their people would drop out of the company. */
import type { EntityBase } from '@contract/wire';
import type { BackendModule, Change, Database } from '../backend';
import { idsOf } from '../rights/readers';

export const groupsModule: BackendModule = {
  name: 'groups',
  start({ database }) {
    database.onChange('groups', ({ before, after, by }) => (before && !after ? moveUp(database, before, by) : undefined));
  },
};

async function moveUp(database: Database, gone: EntityBase, by: Change['by']): Promise<void> {
  const groups = database.collection('groups');
  const below = groups.all(gone._tenantRef).filter((group) => idsOf(group['groups']).includes(gone._id));
  const above = aboveOf(database, gone);
  const moved = below.map((group) => {
    const others = idsOf(group['groups']).filter((id) => id !== gone._id);
    return { ...group, groups: idsOf([...others, ...above.filter((id) => id !== group._id)]) };
  });
  if (moved.length) await groups.put(moved, { userId: by.userId, operation: 'moveUp' });
}

/** Those above it may have been deleted together with it. */
function aboveOf(database: Database, group: EntityBase, seen = new Set<string>()): string[] {
  const groups = database.collection('groups');
  return idsOf(group['groups']).flatMap((id) => {
    if (groups.get(id)) return id;
    const former = seen.has(id) ? undefined : groups.history(id)[0]?.doc;
    return former ? aboveOf(database, former, seen.add(id)) : [];
  });
}

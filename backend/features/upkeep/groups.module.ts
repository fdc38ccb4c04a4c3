/**
 * A new company gets a group for all its people, which its first user joins, and a catalogue for its products. When a group is deleted, its people and the groups below it
 * join the groups above: otherwise they would drop out of the company.
 */
import type { EntityBase } from '@contract/wire';
import { membersOf } from '../../accounts/memberships';
import type { BackendModule, Change, Database } from '../../backend';
import { textsIn } from '../../query/values';
import { placesAbove } from '../../rights/places';

/** The operations by which people make a company. A copied company brings its own groups. */
const BY_HAND = ['create', 'replaceOrCreate'];

export const groupsModule: BackendModule = {
  name: 'groups',
  start({ database }) {
    database.onChange('tenants', ({ before, after, by }) =>
      after && !before && BY_HAND.includes(by.operation ?? '') ? beginWithOne(database, after, by) : undefined,
    );
    database.onChange('user', ({ before, after, by }) => (after && !before ? welcomeFirst(database, after, by) : undefined));
    database.onChange('groups', ({ before, after, by }) => (before && !after ? moveUp(database, before, by) : undefined));
  },
};

async function beginWithOne(database: Database, { _id, title, name }: EntityBase, by: Change['by']): Promise<void> {
  const shared = { _tenantRef: _id, title: title ?? name };
  const [group] = await database.collection('groups').put([{ ...shared, groups: [], users: { list: [] } }], by);
  const ofAll = [group!._id];
  const _acl = { groups: { r: ofAll, w: [] }, creator: null };
  await database.collection('catalogs').put([{ ...shared, group: ofAll, _acl }], by);
}

async function welcomeFirst(database: Database, { _id, _tenantRef }: EntityBase, by: Change['by']): Promise<void> {
  const groups = database.collection('groups').all(_tenantRef).filter(isOfPeople);
  const [only] = groups;
  if (groups.length === 1 && only && !membersOf(only).length)
    await database.collection('groups').put([joinedBy(only, [_id])], by);
}

async function moveUp(database: Database, gone: EntityBase, by: Change['by']): Promise<void> {
  const groups = database.collection('groups');
  const below = groups.all(gone._tenantRef).filter((group) => textsIn(group['groups']).includes(gone._id));
  const above = placesAbove(database, 'groups', gone);
  const moved = below.map((group) => {
    const others = textsIn(group['groups']).filter((id) => id !== gone._id);
    return { ...group, groups: textsIn([...others, ...above.filter((id) => id !== group._id)]) };
  });
  const homeless = isOfPeople(gone) ? leftBy(groups.all(gone._tenantRef).filter(isOfPeople), membersOf(gone)) : [];
  const joined = homeless.length ? above.flatMap((id) => groups.get(id) ?? []).map((group) => joinedBy(group, homeless)) : [];
  if (moved.length + joined.length) await groups.put([...moved, ...joined], { userId: by.userId, operation: 'moveUp' });
}

/** Whether the group is one of people, and not of a course or a role. */
const isOfPeople = ({ isRole, type }: EntityBase): boolean => isRole !== true && type !== 'plan';

const leftBy = (groups: readonly EntityBase[], people: readonly string[]): string[] => {
  const atHome = new Set(groups.flatMap(membersOf));
  return people.filter((id) => !atHome.has(id));
};

const joinedBy = (group: EntityBase, people: readonly string[]): EntityBase => ({
  ...group,
  users: { ...(group['users'] as object), list: textsIn([...membersOf(group), ...people]) },
});

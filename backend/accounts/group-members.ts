/** Who puts whom into which group. Every way into a group goes through `joinGroups`, every way out through `leaveGroups`. */
import type { EntityBase } from '@contract/wire';
import type { Caller, Database } from '../backend';
import { forbidden, notFound } from '../http/errors';
import { without } from '../query/values';
import { membersOf } from './memberships';
import { administeredUsers, isOwnInvitation } from './roles';

export async function joinGroups(
  database: Database,
  caller: Caller,
  groupIds: readonly string[],
  userIds: readonly string[],
): Promise<void> {
  const groups = ownGroups(database, caller, groupIds);
  const isNew = (id: string): boolean => !groups.every((group) => membersOf(group).includes(id));
  const joining = [...new Set(userIds)].filter(isNew);
  if (!joining.length) return;
  if (isOwnInvitation(database, caller, joining)) checkInvitingInto(database, caller, groupIds);
  else administeredUsers(database, caller, joining);
  await changeMembers(database, caller, groups, (members) => [...new Set([...members, ...joining])]);
}

export async function leaveGroups(
  database: Database,
  caller: Caller,
  groupIds: readonly string[],
  userIds: readonly string[],
): Promise<void> {
  administeredUsers(database, caller, userIds);
  const groups = ownGroups(database, caller, groupIds);
  await changeMembers(database, caller, groups, (members) => without(members, userIds));
}

/** Refuses groups that the inviting person does not belong to; administrators invite into any of their company's. */
export function checkInvitingInto(database: Database, caller: Caller, groupIds: readonly string[]): void {
  ownGroups(database, caller, groupIds);
  if (!caller.isAdmin && !groupIds.every((id) => caller.groups.includes(id)))
    throw forbidden('You invite people into your own groups');
}

function ownGroups(database: Database, { tenantId }: Caller, ids: readonly string[]): EntityBase[] {
  const groups = ids.flatMap((id) => database.collection('groups').get(id) ?? []);
  if (groups.length !== ids.length || !groups.every(({ _tenantRef }) => _tenantRef === tenantId))
    throw notFound('There is no such group');
  return groups;
}

const withMembers = (group: EntityBase, list: readonly string[]): EntityBase => ({
  ...group,
  users: { ...(group['users'] as object | undefined), list },
});

async function changeMembers(
  database: Database,
  caller: Caller,
  groups: readonly EntityBase[],
  change: (members: string[]) => string[],
): Promise<void> {
  const changed = groups.map((group) => withMembers(group, change(membersOf(group))));
  await database.collection('groups').put(changed, { userId: caller.userId, operation: 'changeMembers' });
}

/**
 * The groups with new people in them, to be stored together with these: whatever comes between, nobody is left without his groups. `wanted`
 * names the groups of each.
 */
export function groupsWith(database: Database, caller: Caller, wanted: ReadonlyMap<string, readonly string[]>): EntityBase[] {
  const joining = new Map<string, string[]>();
  for (const [person, groupIds] of wanted)
    for (const id of new Set(groupIds)) joining.set(id, [...(joining.get(id) ?? []), person]);
  const groups = ownGroups(database, caller, [...joining.keys()]);
  return groups.map((group) => withMembers(group, [...membersOf(group), ...joining.get(group._id)!]));
}

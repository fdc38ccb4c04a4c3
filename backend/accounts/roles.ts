/** Who gives whom which role. Whatever way a role comes, it comes by `assignRole`. */
import { mayGiveRoles } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import type { Caller, Database, EntityInput } from '../backend';
import { forbidden, notFound } from '../http/errors';
import { without } from '../query/values';
import { isInvitedBy, mayWrite } from '../rights/rights';
import { rolesOf } from './memberships';

/** The users with these ids. Refused unless the caller may decide about all of them. */
export function administeredUsers(
  database: Database,
  caller: Caller,
  ids: readonly string[],
  from = database.collection('user'),
): EntityBase[] {
  const found = ids.map((id) => from.get(id)).filter((user) => user?._tenantRef === caller.tenantId) as EntityBase[];
  if (found.length !== new Set(ids).size) throw notFound('There is no such user');
  if (!caller.isAdmin || !found.every((user) => mayWrite(database, caller, 'user', user))) throw forbidden();
  return found;
}

export async function assignRole(database: Database, caller: Caller, roleId: string, userIds: string[]): Promise<void> {
  const role = database.collection('aclRole').get(roleId);
  if (role?._tenantRef !== caller.tenantId) throw notFound('There is no such role');
  const given = rolesOf(database, { aclRoleRef: role._id });
  if (!caller.roles.includes('admin') && given.includes('admin')) throw forbidden('Only administrators make administrators');
  if (role['isInInvite'] !== true || !isOwnInvitation(database, caller, userIds)) administeredUsers(database, caller, userIds);
  else if (!caller.isAdmin && !mayGiveRoles(caller.roles, given))
    throw forbidden('Nobody gives others more rights than the own ones');
  await giveRole(database, caller, role, userIds);
}

/** Whether the caller has invited all these people himself, and so may give them a role that is meant for it and bring them into groups. */
export const isOwnInvitation = (database: Database, { userId }: Caller, ids: readonly string[]): boolean =>
  ids.every((id) => {
    const user = database.collection('user').get(id);
    return user !== undefined && isInvitedBy(user, userId);
  });

/** Gives the users this role and takes their former one away: a user has one role. */
async function giveRole(database: Database, caller: Caller, role: EntityBase, userIds: string[]): Promise<void> {
  const by = { userId: caller.userId, operation: 'assignRole' };
  const roles = database.collection('aclRole');
  const changed = roles.all(caller.tenantId).flatMap((entry) => {
    const others = without(listed(entry), userIds);
    if (entry._id === role._id) return { ...entry, usersRef: [...others, ...userIds] };
    return others.length === listed(entry).length ? [] : { ...entry, usersRef: others };
  });
  await roles.put(changed, by);
  const users = database.collection('user');
  const records = userIds.flatMap((id) => users.get(id) ?? []);
  await users.put(
    records.map((user) => withRole(user, role)),
    by,
  );
}

const listed = ({ usersRef }: EntityBase): string[] => (Array.isArray(usersRef) ? (usersRef as string[]) : []);

function withRole(user: EntityInput, role: EntityBase): EntityInput {
  const { groups: { r = [], w = [] } = {}, creator = null } = (user as EntityBase)._acl ?? {};
  const groups = r.filter((id) => id !== user['aclRoleRef'] && id !== role._id);
  const acl = { groups: { r: [...groups, role._id], w }, creator };
  return { ...user, aclRoleRef: role._id, aclRole: [role._id], role: role['roleType'], _acl: acl };
}

const roleOf = (database: Database, { aclRoleRef }: EntityInput): EntityBase | undefined =>
  database.collection('aclRole').get(String(aclRoleRef));

/** A new person with all that belongs to the role that he names. */
export function inHisRole(database: Database, person: EntityInput): EntityInput {
  const role = roleOf(database, person);
  return role ? withRole(person, role) : person;
}

/** The roles of new people with these in their lists, to be stored together with them. */
export function rolesWith(database: Database, people: readonly EntityInput[]): EntityBase[] {
  const roles = new Set(people.flatMap((person) => roleOf(database, person) ?? []));
  const idsOf = (role: EntityBase) => people.flatMap(({ _id = '', aclRoleRef }) => (aclRoleRef === role._id ? _id : []));
  return [...roles].map((role) => ({ ...role, usersRef: [...listed(role), ...idsOf(role)] }));
}

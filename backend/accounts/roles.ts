/** Who gives whom which role. Whatever way a role comes, it comes by `assignRole`. */
import { mayGiveRoles } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import type { Caller, Database, EntityInput } from '../backend';
import { forbidden, notFound } from '../http/errors';
import { areEqual } from '../query/values';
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

/** Gives the users this role in place of their former one: a user has one role. */
async function giveRole(database: Database, caller: Caller, role: EntityBase, userIds: string[]): Promise<void> {
  const users = database.collection('user');
  const records = userIds.flatMap((id) => users.get(id) ?? []);
  await users.put(
    records.map((user) => ({ ...user, aclRoleRef: role._id })),
    { userId: caller.userId, operation: 'assignRole' },
  );
}

/** The person with all that belongs to his role, when he has got another one. */
export function inHisRole(database: Database, person: EntityInput, before: EntityBase | undefined): EntityInput {
  const { aclRoleRef, _acl } = person as Partial<EntityBase>;
  const former = before?.['aclRoleRef'];
  if (areEqual(aclRoleRef, former)) return person;
  const role = database.collection('aclRole').get(String(aclRoleRef));
  // In a company that is being copied there are no roles yet.
  if (aclRoleRef && !role) return person;
  const { groups: { r = [], w = [] } = {}, creator = null } = _acl ?? {};
  const own = role ? [role._id] : [];
  const groups = { r: [...r.filter((id) => id !== former && !own.includes(id)), ...own], w };
  return { ...person, aclRole: own, role: role?.['roleType'], _acl: { groups, creator } };
}

/** Who belongs to which groups, and which roles a user has. */
import type { EntityBase } from '@contract/wire';
import { isDeepStrictEqual } from 'node:util';
import type { Change, Database } from '../backend';
import { textsIn } from '../query/values';

const idsOf = (records: readonly EntityBase[]): string[] => records.map(({ _id }) => _id);

export const membersOf = (group: EntityBase) => textsIn((group['users'] as { list?: unknown } | undefined)?.list);

/** The names that the user's own record lists, and the permissions that come with the access role. */
export function rolesOf(database: Database, user: Record<string, unknown>): string[] {
  const role = database.collection('aclRole').get(String(user['aclRoleRef']));
  const lists = textsIn(role?.['aclPermissionListsRef']).map((id) => database.collection('aclPermissionList').get(id));
  return [...new Set([...textsIn(user['roles']), ...lists.flatMap((list) => textsIn(list?.['aclPermissionsRef']))])];
}

export class Memberships {
  constructor(private readonly database: Database) {
    database.onChange('groups', (change) => this.follow(change));
  }

  /** The groups that list the user, then those that these belong to: what is published to a group reaches all below it. */
  groupsOf(userId: string): string[] {
    return [...this.withAbove(userId, this.listing(userId))];
  }

  private listing(userId: string): string[] {
    return idsOf(this.database.collection('groups').holding('users.list', [userId]));
  }

  /**
   * The groups that list the user, and all above them. `changed` is a group as it was before its change, used in place of the stored one.
   */
  private withAbove(userId: string, listing: readonly string[], changed?: EntityBase): Set<string> {
    const groups = this.database.collection('groups');
    const tenantId = this.database.collection('user').get(userId)?._tenantRef;
    const groupOf = (id: string) => (id === changed?._id ? changed : groups.get(id));
    // Only groups of the user's own tenant count: one of another tenant may list anybody.
    const found = new Set(listing.filter((id) => groupOf(id)?._tenantRef === tenantId));
    for (const id of found) for (const above of textsIn(groupOf(id)?.['groups'])) found.add(above);
    return found;
  }

  /** The given groups and all below them. */
  withDescendants(groupIds: readonly string[]): string[] {
    const groups = this.database.collection('groups');
    const found = new Set(groupIds);
    for (const id of found) for (const below of groups.holding('groups', [id])) found.add(below._id);
    return [...found];
  }

  /** Users named by any entry of an access list: their own id, a group or one below it, an access role, a role's name. */
  usersOf(tenantId: string, entries: readonly string[], withArchived = false): string[] {
    const named = this.withDescendants(entries);
    const groups = named.flatMap((id) => this.database.collection('groups').get(id) ?? []);
    const members = groups.filter((group) => group._tenantRef === tenantId).flatMap(membersOf);
    const places = withArchived ? (['user', 'user_archive'] as const) : (['user'] as const);
    return places.flatMap((place) => {
      const users = this.database.collection(place);
      const having = [...users.holding('aclRoleRef', named), ...this.havingRoles(place, named)];
      const ids = new Set([...named, ...members, ...idsOf(having)]);
      return [...ids].filter((id) => users.get(id)?._tenantRef === tenantId);
    });
  }

  /** The users of all companies for whom `rolesOf` names one of these roles. */
  private havingRoles(place: 'user' | 'user_archive', names: readonly string[]): EntityBase[] {
    const { database } = this;
    const users = database.collection(place);
    const lists = database.collection('aclPermissionList').holding('aclPermissionsRef', names);
    const accessRoles = database.collection('aclRole').holding('aclPermissionListsRef', idsOf(lists));
    return [...users.holding('roles', names), ...users.holding('aclRoleRef', idsOf(accessRoles))];
  }

  usersWithRoles(tenantId: string, names: readonly string[]): string[] {
    const users = this.havingRoles('user', names).filter((user) => user._tenantRef === tenantId);
    return [...new Set(idsOf(users))];
  }

  /**
   * Keeps the members' own access lists current: they name the groups and all above, so colleagues find each other, and head office all.
   */
  private async follow({ before, after, by }: Change): Promise<void> {
    const former = new Set(before && membersOf(before));
    const members = new Set(after && membersOf(after));
    const { _id: group, _tenantRef: tenantId } = (after ?? before) as EntityBase;
    const [users, groups] = [this.database.collection('user'), this.database.collection('groups')];
    const isMoved = before && after && !isDeepStrictEqual(textsIn(before['groups']), textsIn(after['groups']));
    const moved = isMoved ? this.withDescendants([group]).flatMap((id) => membersOf(groups.get(id) ?? after)) : [];
    const changed = [...new Set([...former, ...members, ...moved])].flatMap((id) => {
      const user = users.get(id);
      if ((former.has(id) === members.has(id) && !isMoved) || user?._tenantRef !== tenantId) return [];
      const others = this.listing(id).filter((each) => each !== group);
      const left = this.withAbove(id, former.has(id) ? [...others, group] : others, before);
      const { r = [], w = [] } = user?._acl?.groups ?? {};
      const readers = [...new Set([...r.filter((entry) => !left.has(entry)), ...this.groupsOf(id)])];
      return { ...user, _acl: { groups: { r: readers, w }, creator: user?._acl?.creator ?? null } };
    });
    if (changed.length) await users.put(changed, by);
  }
}

/** Who belongs to which groups, and which roles a user has. */
import type { EntityBase } from '@contract/wire';
import type { Change, Database } from '../backend';

const texts = (value: unknown): string[] => (Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : []);
export const membersOf = (group: EntityBase) => texts((group['users'] as { list?: unknown } | undefined)?.list);

/** The names that the user's own record lists, and the permissions that come with the access role. */
export function rolesOf(database: Database, user: Record<string, unknown>): string[] {
  const role = database.collection('aclRole').get(String(user['aclRoleRef']));
  const lists = texts(role?.['aclPermissionListsRef']).map((id) => database.collection('aclPermissionList').get(id));
  return [...new Set([...texts(user['roles']), ...lists.flatMap((list) => texts(list?.['aclPermissionsRef']))])];
}

export class Memberships {
  private known: { groupsOf: Map<string, string[]>; below: Map<string, string[]> } | undefined;

  constructor(private readonly database: Database) {
    database.onChange('groups', (change) => {
      this.known = undefined;
      this.follow(change);
    });
  }

  /** The groups that list the user, then those that these belong to: what is published to a group reaches all below it. */
  groupsOf(userId: string): string[] {
    const groups = this.database.collection('groups');
    const tenantId = this.database.collection('user').get(userId)?._tenantRef;
    // A group of another tenant may list anybody.
    const found = new Set(this.tree.groupsOf.get(userId)?.filter((id) => groups.get(id)?._tenantRef === tenantId));
    for (const id of found) for (const above of texts(groups.get(id)?.['groups'])) found.add(above);
    return [...found];
  }

  /** The given groups and all below them. */
  withDescendants(groupIds: readonly string[]): string[] {
    const found = new Set(groupIds);
    for (const id of found) for (const below of this.tree.below.get(id) ?? []) found.add(below);
    return [...found];
  }

  /** Users named by any entry of an access list: their own id, a group or one below it, an access role, a role's name. */
  usersOf(tenantId: string, entries: readonly string[], withArchived = false): string[] {
    const named = new Set(this.withDescendants(entries));
    const groups = [...named].flatMap((id) => this.database.collection('groups').get(id) ?? []);
    const members = new Set(groups.filter((group) => group._tenantRef === tenantId).flatMap(membersOf));
    const archived = withArchived ? this.database.collection('user_archive').all(tenantId) : [];
    const isNamed = (user: EntityBase) =>
      named.has(user._id) ||
      members.has(user._id) ||
      named.has(String(user['aclRoleRef'])) ||
      rolesOf(this.database, user).some((role) => named.has(role));
    return [...this.database.collection('user').all(tenantId), ...archived].filter(isNamed).map((user) => user._id);
  }

  usersWithRoles(tenantId: string, names: readonly string[]): string[] {
    const users = this.database.collection('user').all(tenantId);
    return users.filter((user) => rolesOf(this.database, user).some((role) => names.includes(role))).map((user) => user._id);
  }

  /** The users' own access lists name their groups too, so that colleagues find each other. */
  private follow({ before, after, by }: Change): void {
    const former = new Set(before && membersOf(before));
    const members = new Set(after && membersOf(after));
    const { _id: group, _tenantRef: tenantId } = (after ?? before) as EntityBase;
    const users = this.database.collection('user');
    const changed = [...new Set([...former, ...members])].flatMap((id) => {
      const user = users.get(id);
      if (former.has(id) === members.has(id) || user?._tenantRef !== tenantId) return [];
      const { r = [], w = [] } = user?._acl?.groups ?? {};
      const others = r.filter((entry) => entry !== group);
      const groups = { r: members.has(id) ? [...others, group] : others, w };
      return { ...user, _acl: { groups, creator: user?._acl?.creator ?? null } };
    });
    if (changed.length) void users.put(changed, by);
  }

  private get tree() {
    if (!this.known) {
      this.known = { groupsOf: new Map(), below: new Map() };
      const add = (map: Map<string, string[]>, key: string, id: string) => map.set(key, [...(map.get(key) ?? []), id]);
      for (const group of this.database.collection('groups').all()) {
        for (const userId of membersOf(group)) add(this.known.groupsOf, userId, group._id);
        for (const above of texts(group['groups'])) add(this.known.below, above, group._id);
      }
    }
    return this.known;
  }
}

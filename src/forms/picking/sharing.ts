/** The people with whom a record is shared, and their roles. */

/** The creator of a record keeps all rights, even if somebody else owns it. */
export type SharingRole = 'owner' | 'creator' | 'editor' | 'viewer' | 'publisher';

export interface SharedUser {
  _id: string;
  firstName?: string;
  lastName?: string;
}

/** A person without a role still has to get one. */
export interface SharedPerson {
  user: SharedUser;
  role?: SharingRole;
}

export interface SharingLists {
  owner?: SharedUser | null;
  creator?: SharedUser | null;
  editors?: readonly SharedUser[] | null;
  publishers?: readonly SharedUser[] | null;
  viewers?: readonly SharedUser[] | null;
  undefinedUserRoles?: readonly SharedUser[] | null;
}

/** The ids of the people by role, as they are stored. */
export interface Sharing {
  editors: string[];
  publishers: string[];
  viewers: string[];
  ownerRef?: string;
}

/** Lists each person once, with the role that gives most rights. */
export function sharedPeople(lists: SharingLists): SharedPerson[] {
  const people = new Map<string, SharedPerson>();
  const add = (users: SharingLists['editors'], role?: SharingRole): void => {
    for (const user of users ?? []) if (!people.has(user._id)) people.set(user._id, { user, role });
  };
  add(lists.owner && [lists.owner], 'owner');
  add(lists.creator && [lists.creator], 'creator');
  add(lists.editors, 'editor');
  add(lists.publishers, 'publisher');
  add(lists.viewers, 'viewer');
  add(lists.undefinedUserRoles);
  return [...people.values()];
}

/** Changes the role of a person. There is only one owner: the former one becomes an editor. */
export function withRole(people: readonly SharedPerson[], id: string, role: SharingRole): SharedPerson[] {
  return people.map((person) => {
    if (person.user._id === id) return { ...person, role };
    return role === 'owner' && person.role === 'owner' ? { ...person, role: 'editor' } : person;
  });
}

export function sharingOf(people: readonly SharedPerson[]): Sharing {
  const idsOf = (role: SharingRole): string[] => people.filter((person) => person.role === role).map(({ user }) => user._id);
  const lists = { editors: idsOf('editor'), publishers: idsOf('publisher'), viewers: idsOf('viewer') };
  const [ownerRef] = idsOf('owner');
  return ownerRef ? { ...lists, ownerRef } : lists;
}

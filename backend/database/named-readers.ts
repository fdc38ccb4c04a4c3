/** Whom a record names as its readers, by its access list and by its fields. */
import type { EntityBase } from '@contract/wire';
import { textsIn } from '../query/values';

/** The fields that name those who are responsible for a record, in every collection: they read and change it. */
export const RESPONSIBLE = ['ownerRef', 'userRef', 'editorsRef', 'publishersRef'] as const;
/** … and those who help with it or look on: they read it. */
export const HELPERS = ['usersRef', 'viewersRef', 'sharedWithUsersRef'] as const;

/** The fields from which a record's readers are worked out. */
export const ACCESS_FIELDS = ['_acl', 'type', ...RESPONSIBLE, ...HELPERS];

export const EVERYBODY = '*';

/** The people and groups that a record names as its readers, or as those who have a part in it. */
export function namedIn(record: EntityBase): string[] {
  const { _acl: acl } = record;
  const people = [...RESPONSIBLE, ...HELPERS].map((field) => record[field]);
  return textsIn([acl?.groups?.r, acl?.groups?.w, acl?.creator, people].flat(3));
}

/** … among whom everybody is who may read it. Whoever reads a poll may also read its answers. */
export const readersOf = (record: EntityBase): string[] =>
  !record._acl || record['type'] === 'poll' ? [EVERYBODY] : namedIn(record);

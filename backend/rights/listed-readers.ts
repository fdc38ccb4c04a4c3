/** Whom a record names as its readers, in one list: so that whoever reads little is not led past the work of all others. */
import type { EntityBase } from '@contract/wire';
import type { Caller } from '../backend';
import { textsIn } from '../query/values';
import { HELPERS, RESPONSIBLE, rightsOf } from './collection-rights';

const EVERYBODY = '*';

/** The people and groups among whom everybody is who may read the record. */
export function readersOf(record: EntityBase): string[] {
  const { _acl: acl, type } = record;
  // Whoever reads a poll may also read its answers.
  if (!acl || type === 'poll') return [EVERYBODY];
  const people = [...RESPONSIBLE, ...HELPERS].map((field) => record[field]);
  return textsIn([acl.groups?.r, acl.groups?.w, acl.creator, people].flat(3));
}

/** As whom the caller finds all records that he may read; nothing where he reads others as well. */
export function readsAs({ userId, groups, isAdmin, link }: Caller, collectionName: string): string[] | undefined {
  const { read, moderatorsSee, ofApps, ofPosts } = rightsOf(collectionName);
  return read !== 'listed' || moderatorsSee || ofApps || ofPosts || isAdmin || link ? undefined : [EVERYBODY, userId, ...groups];
}

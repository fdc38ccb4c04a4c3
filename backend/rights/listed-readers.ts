/** Whom a record names as its readers, in one list: so that whoever reads little is not led past the work of all others. */
import type { EntityBase } from '@contract/wire';
import type { Caller } from '../backend';
import { textsIn } from '../query/values';
import { HELPERS, RESPONSIBLE, rightsOf } from './collection-rights';

const EVERYBODY = '*';
const READ_BY = ['_id', '_tenantRef', '_acl', 'type', 'descriptionRef', ...RESPONSIBLE, ...HELPERS];

/** The people and groups that a record names as its readers, or as those who have a part in it. */
export function namedIn(record: EntityBase): string[] {
  const { _acl: acl } = record;
  const people = [...RESPONSIBLE, ...HELPERS].map((field) => record[field]);
  return textsIn([acl?.groups?.r, acl?.groups?.w, acl?.creator, people].flat(3));
}

/** … among whom everybody is who may read it. Whoever reads a poll may also read its answers. */
export const readersOf = (record: EntityBase): string[] =>
  !record._acl || record['type'] === 'poll' ? [EVERYBODY] : namedIn(record);

/** What decides who may read a mission. */
export const modelOf = (record: EntityBase): EntityBase =>
  Object.fromEntries(READ_BY.flatMap((field) => (field in record ? [[field, record[field]]] : []))) as EntityBase;

/** As whom the caller finds all records that he may read; nothing where he reads others as well. */
export function readsAs({ userId, groups, isAdmin, link }: Caller, collectionName: string): string[] | undefined {
  const { read, moderatorsSee, ofApps, ofPosts } = rightsOf(collectionName);
  return read !== 'listed' || moderatorsSee || ofApps || ofPosts || isAdmin || link ? undefined : [EVERYBODY, userId, ...groups];
}

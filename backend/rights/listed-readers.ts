/** Finds the records of somebody who may read few, without a look at those of all others: by the readers that they name. */
import type { EntityBase } from '@contract/wire';
import type { Caller } from '../backend';
import { EVERYBODY, HELPERS, RESPONSIBLE } from '../database/named-readers';
import { rightsOf } from './collection-rights';

const READ_BY = ['_id', '_tenantRef', '_acl', 'type', 'descriptionRef', ...RESPONSIBLE, ...HELPERS];

/** What decides who may read a mission. */
export const modelOf = (record: EntityBase): EntityBase =>
  Object.fromEntries(READ_BY.flatMap((field) => (field in record ? [[field, record[field]]] : []))) as EntityBase;

/** As whom the caller finds all records that he may read; nothing where he reads others as well. */
export function readsAs({ userId, groups, isAdmin, link }: Caller, collectionName: string): string[] | undefined {
  const { read, moderatorsSee, ofApps, ofPosts } = rightsOf(collectionName);
  return read !== 'listed' || moderatorsSee || ofApps || ofPosts || isAdmin || link ? undefined : [EVERYBODY, userId, ...groups];
}

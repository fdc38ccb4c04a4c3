/** An id belongs to one record only: by it others find what was said about the record, its texts, its figures and its files. */
import { COLLECTION_NAMES } from '@contract/collections';
import type { EntityInput } from '../backend';
import type { LocalDatabase } from '../database/database';
import { parseCollectionName } from '../database/names';
import { invalid } from '../http/errors';
import { rightsOf } from '../rights/collection-rights';

const FORM = /^[\da-f]{24}$/;

/** Refuses new records whose id exists already, in whatever collection, archive or company. */
export function checkNewIds(database: LocalDatabase, base: string, records: readonly EntityInput[]): void {
  const ids = records.flatMap(({ _id }) => (_id === undefined ? [] : [_id as unknown]));
  // Records that all companies share have names for ids.
  if (!ids.length || rightsOf(base).write === 'operator') return;
  const others = database.collectionNames().filter((name) => {
    const other = parseCollectionName(name).base;
    return other !== base && COLLECTION_NAMES.includes(other);
  });
  for (const id of ids) {
    if (typeof id !== 'string' || !FORM.test(id)) throw invalid('An id has 24 hexadecimal digits');
    if (others.some((name) => database.collection(name).get(id))) throw invalid('Another record has this id');
  }
}

/** An id belongs to one record only: by it others find what was said about the record, its texts, its figures and its files. */
import { COLLECTION_NAMES } from '@contract/collections';
import type { Database, EntityInput } from '../backend';
import { parseCollectionName } from '../database/names';
import { invalid } from '../http/errors';
import { rightsOf } from '../rights/collection-rights';

const FORM = /^[\da-f]{24}$/;

/** Refuses a new record whose id exists already, in whatever collection, archive or company. */
export function newIdCheck(database: Database, base: string): (record: EntityInput) => void {
  // Records that all companies share have names for ids.
  if (rightsOf(base).write === 'operator') return () => undefined;
  let others: string[] | undefined;
  return ({ _id: id }) => {
    if (id === undefined) return;
    if (typeof (id as unknown) !== 'string' || !FORM.test(id)) throw invalid('An id has 24 hexadecimal digits');
    others ??= database.collectionNames().filter((name) => {
      const other = parseCollectionName(name).base;
      return other !== base && COLLECTION_NAMES.includes(other);
    });
    if (others.some((name) => database.collection(name).get(id))) throw invalid('Another record has this id');
  };
}

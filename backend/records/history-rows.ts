/**
 * The history of a collection, read like a collection: `<name>_store`. Its rows have ids of their own, but a condition
 * on `_id` means the record's, and other conditions hold for the stored copy too.
 */
import type { EntityBase, Where } from '@contract/wire';
import type { Collection, HistoryRow } from '../backend';
import { wantedIds } from '../query/where';

export function historyMatches(
  collection: Collection,
  where: Where | undefined,
  [mayRead, ...fits]: ((record: EntityBase) => boolean)[],
): EntityBase[] {
  const ids = wantedIds(where);
  const rows = ids ? ids.flatMap((id) => collection.history(id)) : collection.history();
  return rows.filter(
    (row) => mayRead?.(collection.get(row.doc._id) ?? row.doc) === true && fits.every((test) => test(asRecord(row))),
  );
}

const asRecord = (row: HistoryRow): EntityBase => ({ ...row.doc, doc: row.doc, operation: row.operation, _lmt: row._lmt ?? '' });

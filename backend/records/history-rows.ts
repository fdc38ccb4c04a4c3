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
  // The latest row of a record comes first. Its access list holds for all of them when the record is gone.
  const latest = new Map<string, EntityBase>();
  for (const { doc } of rows) if (!latest.has(doc._id)) latest.set(doc._id, collection.get(doc._id) ?? doc);
  return rows.filter(
    (row) => mayRead?.(latest.get(row.doc._id) ?? row.doc) === true && fits.every((test) => test(asRecord(row))),
  );
}

const asRecord = (row: HistoryRow): EntityBase => ({ ...row.doc, doc: row.doc, operation: row.operation, _lmt: row._lmt ?? '' });

/**
 * The history of a collection, read like a collection: `<name>_store`. Its rows have ids of their own, but a condition
 * on `_id` means the record's, and other conditions hold for the stored copy too.
 */
import type { EntityBase, Where } from '@contract/wire';
import type { Collection, HistoryRow } from '../backend';
import { wantedIds } from '../query/where';

type Test = (record: EntityBase) => boolean;

/** The versions that the caller may read: he must be allowed to read the record now, and the version itself. */
export function historyMatches(collection: Collection, where: Where | undefined, mayRead: Test, fits: Test[]): EntityBase[] {
  const ids = wantedIds(where);
  const rows = ids ? ids.flatMap((id) => collection.history(id)) : collection.history();
  // The latest row of a record comes first. When the record is gone, the access list in that row holds.
  const isOpen = new Map<string, boolean>();
  for (const { doc } of rows) if (!isOpen.has(doc._id)) isOpen.set(doc._id, mayRead(collection.get(doc._id) ?? doc));
  return rows
    .filter(({ doc }) => isOpen.get(doc._id) === true && mayRead(doc))
    .map((row) => withoutHidden(row, mayRead))
    .filter((row) => fits.every((test) => test(asRecord(row))));
}

/** Hides the values that a write has replaced when the caller could not read the version before. */
function withoutHidden(row: HistoryRow, mayRead: Test): HistoryRow {
  const replaced = JSON.parse(row.operation.currentInstance) as Partial<EntityBase> | null;
  if (!replaced || mayRead({ ...row.doc, ...replaced })) return row;
  return { ...row, operation: { ...row.operation, currentInstance: '{}' } };
}

const asRecord = (row: HistoryRow): EntityBase => ({ ...row.doc, doc: row.doc, operation: row.operation, _lmt: row._lmt ?? '' });

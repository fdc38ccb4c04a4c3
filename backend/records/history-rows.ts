/**
 * The history of a collection, read like a collection: `<name>_store`. Its rows have ids of their own, but a condition
 * on `_id` means the record's, and other conditions hold for the stored copy too. The latest come first.
 */
import type { EntityBase, Where } from '@contract/wire';
import type { AnyCollection, HistoryRow } from '../backend';
import { wantedIds } from '../query/wanted';

type Test = (record: EntityBase) => boolean;

/** Every write adds a row with the whole record, so whoever asks for those of all records gets the latest, and no more are looked through. */
const [MOST_FOUND, MOST_LOOKED_AT] = [5000, 100_000];

/** The rows that a query has to look at, part by part, until `found` tells of enough. */
export function* historyParts(
  collection: AnyCollection,
  where: Where | undefined,
  tenantId: string | undefined,
  found: () => number,
): Generator<HistoryRow[], undefined> {
  const ids = wantedIds(where);
  const parts = ids ? ofEach(collection, new Set(ids)) : collection.latestHistory(tenantId);
  let looked = 0;
  for (const part of parts) {
    yield part;
    if (found() >= MOST_FOUND || (looked += part.length) >= MOST_LOOKED_AT) return undefined;
  }
  return undefined;
}

function* ofEach(collection: AnyCollection, ids: Iterable<string>): Generator<HistoryRow[], undefined> {
  for (const id of ids) for (const row of collection.history(id)) yield [row];
  return undefined;
}

/** Finds the versions that the caller may read: he must be allowed to read the record now, and the version itself. */
export function historyMatcher(
  collection: AnyCollection,
  mayRead: Test,
  fits: Test[],
): (rows: readonly HistoryRow[]) => HistoryRow[] {
  // The latest row of a record comes first. When the record is gone, the access list in that row holds.
  const isOpen = new Map<string, boolean>();
  return (rows) => {
    for (const { doc } of rows) if (!isOpen.has(doc._id)) isOpen.set(doc._id, mayRead(collection.get(doc._id) ?? doc));
    return rows
      .filter(({ doc }) => isOpen.get(doc._id) === true && mayRead(doc))
      .map((row) => withoutHidden(row, mayRead))
      .filter((row) => fits.every((test) => test(asRecord(row))));
  };
}

/** Hides the values that a write has replaced when the caller could not read the version before. */
function withoutHidden(row: HistoryRow, mayRead: Test): HistoryRow {
  const replaced = JSON.parse(row.operation.currentInstance) as Partial<EntityBase> | null;
  if (!replaced || mayRead({ ...row.doc, ...replaced })) return row;
  return { ...row, operation: { ...row.operation, currentInstance: '{}' } };
}

const asRecord = (row: HistoryRow): EntityBase => ({ ...row.doc, doc: row.doc, operation: row.operation, _lmt: row._lmt ?? '' });

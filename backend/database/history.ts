/** The row that a write leaves in the history of its record. */
import type { EntityBase } from '@contract/wire';
import type { AnyCollection, HistoryRow, WriteOrigin } from '../backend';
import { areEqual, instantOf } from '../query/values';
import { oncePer } from '../work/once-per';
import { Recent } from '../work/recent';
import { newId } from './ids';

export function historyRow(before: EntityBase | undefined, after: EntityBase | undefined, by: WriteOrigin): HistoryRow {
  const doc = (after ?? before) as EntityBase;
  const now = new Date();
  return {
    _id: `${newId()}-${doc._id}`,
    _ect: now,
    _lmt: now,
    ...(doc._tenantRef === undefined ? {} : { _tenantRef: doc._tenantRef }),
    doc,
    operation: {
      ctxData: JSON.stringify({ userId: by.userId ?? null }),
      currentInstance: JSON.stringify(before && after ? changedValues(before, after) : (before ?? null)),
      where: JSON.stringify(by.where ?? { _id: doc._id }),
      daoMethodName: by.operation ?? (after ? (before ? 'update' : 'create') : 'delete'),
    },
  };
}

/** The first row of a record without history, such as one of the demo: as it was, so that its first change can be undone. */
export function formerRow(before: EntityBase): HistoryRow {
  const date = new Date((before._lmt ?? before._ect ?? Date.now()) as Date | number);
  return { ...historyRow(undefined, before, { userId: before._acl?.creator ?? undefined }), _ect: date, _lmt: date };
}

/** The record that a row of the history belongs to. */
export const recordIdOfRow = (rowId: string): string => rowId.slice(rowId.indexOf('-') + 1);

/** The fields that the write changed, with what stood there before; null where nothing did. */
function changedValues(before: EntityBase, after: EntityBase): Record<string, unknown> {
  const changed = Object.keys({ ...before, ...after }).filter((field) => !areEqual(before[field], after[field]));
  return Object.fromEntries(changed.map((field) => [field, before[field] ?? null]));
}

/** Who has changed which field last, up to a row of the history: a campaign gets one with each of its rounds, so only later ones are read. */
interface Known {
  until: string;
  setters: Map<string, { userId?: string; rowId: string }>;
}
/** Of so many records of a collection it is remembered. */
const MOST_KNOWN = 1000;
const knownOf = oncePer((_: AnyCollection) => new Recent<Known>(MOST_KNOWN));

/** The user who has given these fields their present values. The history says that: what the record itself says could be wrong. */
export function setterOf(collection: AnyCollection, { _id, _acl }: EntityBase, fields: readonly string[]): string | undefined {
  const { setters } = settersOf(collection, _id);
  const found = fields.flatMap((field) => setters.get(field) ?? []);
  const [last] = found.sort((a, b) => (a.rowId < b.rowId ? 1 : -1));
  return last ? last.userId : (_acl?.creator ?? undefined);
}

/** What rows of the history say: who has written which fields. Without fields, he has made the record, or brought it back. */
function* changesIn(rows: Iterable<HistoryRow>) {
  for (const { _id: rowId, _ect, operation } of rows) {
    // The way into the archive and back changes none of them.
    if (['archive', 'unarchive'].includes(operation.daoMethodName)) continue;
    const former = JSON.parse(operation.currentInstance) as Record<string, unknown> | null;
    const { userId } = JSON.parse(operation.ctxData) as { userId?: string };
    yield { rowId, at: instantOf(_ect) ?? 0, userId, fields: !former || '_id' in former ? undefined : Object.keys(former) };
  }
}

function settersOf(collection: AnyCollection, id: string): Known {
  const records = knownOf(collection);
  let { until, setters: former } = records.get(id) ?? { until: '', setters: new Map() as Known['setters'] };
  const setters: Known['setters'] = new Map();
  for (const { rowId, userId, fields } of changesIn(collection.history(id, until))) {
    if (rowId > until) until = rowId;
    for (const field of fields ?? []) if (!setters.has(field)) setters.set(field, { userId, rowId });
    if (fields) continue;
    former = new Map();
    break;
  }
  const now = { until, setters: new Map([...former, ...setters]) };
  records.set(id, now);
  return now;
}

/**
 * Who answers for a record as it is, and for which fields. Whoever has changed one of `taken` last, or brought the record back, has taken
 * over all that stood there by `since`, and comes last in the map. Those who have changed anything since come before him.
 */
export function settersSince(
  collection: AnyCollection,
  { _id, _acl, _ect }: EntityBase,
  taken: readonly string[],
): { setters: Map<string, string[]>; since: number } {
  const setters = new Map<string, string[]>();
  const add = (userId: string, fields: string[]): void => {
    const known = setters.get(userId) ?? [];
    setters.delete(userId);
    setters.set(userId, [...known, ...fields]);
  };
  const seen = new Set<string>();
  for (const { at: since, userId, fields } of changesIn(collection.history(_id))) {
    const changed = (fields ?? []).filter((field) => !seen.has(field));
    for (const field of changed) seen.add(field);
    if (!fields || changed.some((field) => taken.includes(field))) {
      add(userId || (fields ? '' : (_acl?.creator ?? '')), changed);
      return { setters, since };
    }
    if (userId) add(userId, changed);
  }
  add(_acl?.creator ?? '', []);
  return { setters, since: instantOf(_ect) ?? 0 };
}

/** Who has made the record since then, or given one of these fields another value: the latest first, and "" for whoever had no login. */
export const writersSince = (collection: AnyCollection, { _id }: EntityBase, wanted: readonly string[], since = 0): string[] =>
  [...changesIn(collection.history(_id))].flatMap(({ at, userId, fields = wanted }) =>
    at > since && fields.some((field) => wanted.includes(field)) ? [userId ?? ''] : [],
  );

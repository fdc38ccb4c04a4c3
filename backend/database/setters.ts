/** Who is responsible for the values of a record. The history says that: what the record itself says could be wrong. */
import type { EntityBase } from '@contract/wire';
import type { AnyCollection, HistoryRow } from '../backend';
import { instantOf } from '../query/values';
import { oncePer } from '../work/once-per';
import { Recent } from '../work/recent';

/** Who has changed which field last, up to a row of the history: a campaign gets one with each of its rounds, so only later ones are read. */
interface Known {
  until: string;
  setters: Map<string, { userId?: string; rowId: string }>;
}
/** Of so many records of a collection it is remembered. */
const MOST_KNOWN = 1000;
const knownOf = oncePer((_: AnyCollection) => new Recent<Known>(MOST_KNOWN));

/** The user who has given these fields their present values. */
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

/** Who answers for a record as it is: its `author` for all that stood there by `since`, and `setters` for the fields that each has changed last. */
export interface Responsible {
  author: string;
  setters: Map<string, string[]>;
  since: number;
}

/** Whoever has changed one of `taken` last, or brought the record back, has taken it over as its author. */
export function settersSince(collection: AnyCollection, { _id, _acl, _ect }: EntityBase, taken: readonly string[]): Responsible {
  const setters: Responsible['setters'] = new Map();
  const add = (userId: string, fields: string[]) => setters.set(userId, [...(setters.get(userId) ?? []), ...fields]);
  const seen = new Set<string>();
  for (const { at: since, userId, fields } of changesIn(collection.history(_id))) {
    const changed = (fields ?? []).filter((field) => !seen.has(field));
    for (const field of changed) seen.add(field);
    if (!fields || changed.some((field) => taken.includes(field))) {
      const author = userId || (fields ? '' : (_acl?.creator ?? ''));
      return { author, setters: add(author, changed), since };
    }
    if (userId) add(userId, changed);
  }
  return { author: _acl?.creator ?? '', setters, since: instantOf(_ect) ?? 0 };
}

/** Who has made the record since then, or given one of these fields another value: the latest first, and "" for whoever had no login. */
export const writersSince = (collection: AnyCollection, { _id }: EntityBase, wanted: readonly string[], since = 0): string[] =>
  [...changesIn(collection.history(_id))].flatMap(({ at, userId, fields = wanted }) =>
    at > since && fields.some((field) => wanted.includes(field)) ? [userId ?? ''] : [],
  );

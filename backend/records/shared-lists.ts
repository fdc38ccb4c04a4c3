/** Replies lie inside the comment that they answer: everybody may add, change and remove the own ones. */
import type { EntityBase } from '@contract/wire';
import { isObject } from '../query/paths';

const entriesOf = (value: unknown) => (Array.isArray(value) ? value.filter(isObject) : []);

/** The record as it stood, but for the caller's own entries of the list. */
export function withOwnEntries(before: EntityBase, after: EntityBase, list: string, userId: string): EntityBase {
  const isOwn = (entry: Record<string, unknown>) => entry['userRef'] === userId;
  const others = entriesOf(before[list]).filter((entry) => !isOwn(entry));
  const known = new Map(others.map((entry) => [entry['_id'], entry]));
  const wanted = entriesOf(after[list]).flatMap((entry) => (isOwn(entry) ? entry : (known.get(entry['_id']) ?? [])));
  return { ...before, [list]: [...new Set([...wanted, ...others])] };
}

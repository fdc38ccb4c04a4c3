/** Replies lie inside the comment that they answer: everybody may add, change and remove the own ones. */
import type { EntityBase } from '@contract/wire';
import type { EntityInput } from '../backend';
import { isObject } from '../query/paths';

const entriesOf = (value: unknown) => (Array.isArray(value) ? value.filter(isObject) : []);

/** The list as it stood, but for the caller's own entries. */
export function withOwnEntries(before: EntityBase | undefined, after: EntityInput, list: string, userId: string): unknown[] {
  const isOwn = (entry: Record<string, unknown>) => entry['userRef'] === userId;
  const others = entriesOf(before?.[list]).filter((entry) => !isOwn(entry));
  const known = new Map(others.map((entry) => [entry['_id'], entry]));
  const wanted = entriesOf(after[list]).flatMap((entry) => (isOwn(entry) ? entry : (known.get(entry['_id']) ?? [])));
  return [...new Set([...wanted, ...others])];
}

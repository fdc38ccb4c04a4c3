/** Replies lie within the comment that they answer, in a list where everybody may add, change and remove his own. */
import type { EntityBase } from '@contract/wire';
import type { EntityInput } from '../backend';
import { invalid } from '../http/errors';
import { isObject } from '../query/paths';

const entriesOf = (value: unknown) => (Array.isArray(value) ? value.filter(isObject) : []);

/**
 * The list as it stood, with the caller's own entries as he sends them. A moderator removes entries of others by sending them with
 * `isRemoved`: one that is only missing may have been added since he read the list.
 */
export function withOwnEntries(
  before: EntityBase | undefined,
  after: EntityInput,
  list: string,
  userId: string,
  isKeeper = false,
): unknown[] {
  const isOwn = (entry: Record<string, unknown>) => entry['userRef'] === userId;
  const former = entriesOf(before?.[list]);
  const formerIds = new Set(former.map(({ _id }) => _id));
  const sent = entriesOf(after[list]).map((entry) =>
    entry['userRef'] || formerIds.has(entry['_id']) ? entry : { ...entry, userRef: userId },
  );
  const removed = new Set(sent.filter((entry) => entry['isRemoved'] && (isKeeper || isOwn(entry))).map(({ _id }) => _id));
  checkWords(sent.filter(isOwn));
  const others = former.filter((entry) => !isOwn(entry) && !removed.has(entry['_id']));
  const known = new Map(others.map((entry) => [entry['_id'], entry]));
  const wanted = sent.flatMap((entry) => {
    if (removed.has(entry['_id'])) return [];
    return known.get(entry['_id']) ?? (isOwn(entry) ? entry : []);
  });
  return [...new Set([...wanted, ...others])];
}

/** Refuses replies whose text is no text: everybody's lists show them, and would fail. */
export function checkWords(said: readonly Record<string, unknown>[]): void {
  for (const { text } of said)
    if (text !== undefined && text !== null && typeof text !== 'string') throw invalid('A text is expected');
}

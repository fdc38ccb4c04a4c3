/** Small collections are kept in memory. Nobody fills it with his records, whichever way he writes them. */
import type { Caller, Collection, EntityInput } from '../backend';
import { parseCollectionName } from '../database/names';
import { grows } from '../database/ways';
import { weigh } from '../http/body-bounds';
import { shareOf } from '../work/shares';

/** By so many bytes what somebody has written may grow in a day. A value takes about twice what it weighs. */
const MOST_OF_PEOPLE = 100_000_000;
/** Administrators import whole catalogues. */
const MOST_OF_ADMINISTRATORS = 1_000_000_000;
const DAY_MS = 24 * 60 * 60 * 1000;

/** `size` is what the records weigh. What is replaced by something smaller gives room back. */
export function takeMemory(
  caller: Caller,
  collection: Pick<Collection, 'name' | 'get'>,
  records: readonly EntityInput[],
  size: number,
): void {
  if (grows(parseCollectionName(collection.name).base)) return;
  const former = records.flatMap(({ _id }) => (_id === undefined ? [] : (collection.get(_id) ?? [])));
  const most = caller.isAdmin ? MOST_OF_ADMINISTRATORS : MOST_OF_PEOPLE;
  shareOf(caller).take({ name: 'memory', most, every: DAY_MS }, size - weigh(former));
}

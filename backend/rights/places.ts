/** The places in which records lie, such as folders: a colleague may delete one while somebody else is just writing something into it. */
import type { EntityBase } from '@contract/wire';
import type { Database } from '../backend';
import { archiveName } from '../database/names';
import { gone } from '../http/errors';
import { areEqual, textsIn } from '../query/values';
import type { Entry } from '../records/entry';
import { PLACES, rightsOf } from './collection-rights';
import { readTest } from './rights';

/** The record with this id, be it in the archive. */
export const storedAs = (database: Database, collectionName: string, id: string): EntityBase | undefined =>
  database.collection(collectionName).get(id) ?? database.collection(archiveName(collectionName)).get(id);

/** The same, and a deleted one as it was last. Nothing for one that is still to come. */
export const findPlace = (database: Database, collectionName: string, id: unknown): EntityBase | undefined =>
  typeof id === 'string'
    ? (storedAs(database, collectionName, id) ?? database.collection(collectionName).latestVersion(id)?.doc)
    : undefined;

/** For the names of whatever a record refers to. Of people who were deleted, none is left. */
export const findNamed = (database: Database, collectionName: string, id: string): EntityBase | undefined =>
  (collectionName === 'user' ? storedAs : findPlace)(database, collectionName, id);

/** The nearest places above this one that are left: some may have been deleted at the same time. Nobody is led to one that is not `open`. */
export function placesAbove(
  database: Database,
  collectionName: string,
  place: EntityBase,
  isOpen: (above: EntityBase) => boolean = () => true,
  seen = new Set<string>(),
): string[] {
  const [field = ''] = Object.keys(rightsOf(collectionName).within ?? {});
  const found = textsIn(place[field]).flatMap((id) => {
    const above = seen.has(id) ? undefined : findPlace(database, collectionName, id);
    seen.add(id);
    if (!above || above._tenantRef !== place._tenantRef) return [];
    const isLeft = database.collection(collectionName).get(id) && isOpen(above);
    return isLeft ? id : placesAbove(database, collectionName, above, isOpen, seen);
  });
  return textsIn(found);
}

/** A new record is for the groups of its place, unless others are chosen. Where the place is gone, `within` says what happens. */
export function settleIn({ database, caller, collectionName, record, before }: Entry): void {
  const { within = {}, follows = [] } = rightsOf(collectionName);
  // Where it lies was looked at then. The place of a deleted record may have gone since.
  const stored = before && database.collection(collectionName).get(before._id);
  for (const [field, whenGone] of Object.entries(within)) {
    if (areEqual(record[field], stored?.[field])) continue;
    const name = PLACES[field as keyof typeof PLACES];
    const known = new Set(textsIn(stored?.[field]));
    const named = textsIn(record[field]).map((id) => ({ id, place: known.has(id) ? undefined : findPlace(database, name, id) }));
    const place = named[0]?.place;
    if (place && !before && follows.includes('group') && !textsIn(record.group).length) record.group = textsIn(place.group);
    const homes = whenGone === 'up' ? [name] : [name, archiveName(name)];
    // What was never there comes with the same request.
    const isGone = ({ id, place: former }: (typeof named)[number]): boolean =>
      former?._tenantRef === record._tenantRef && !homes.some((each) => database.collection(each).get(id));
    if (!named.some(isGone)) continue;
    if (whenGone === 'up') {
      const isOpen = readTest(database, caller, name);
      const left = named.flatMap((each) => (isGone(each) ? placesAbove(database, name, each.place!, isOpen) : each.id));
      record[field] = Array.isArray(record[field]) ? textsIn(left) : left[0];
    } else if (!before) throw gone();
  }
}

/**
 * Everything that belongs to a tenant: its own record, those in its collections and archives, and those that are stored apart from these.
 */
import { COLLECTION_NAMES } from '@contract/collections';
import type { EntityBase } from '@contract/wire';
import { setImmediate as pause } from 'node:timers/promises';
import type { EntityInput, WriteOrigin } from '../../backend';
import { present } from '../../database/collection';
import type { LocalDatabase } from '../../database/database';
import { archiveName, parseCollectionName } from '../../database/names';
import { grows } from '../../database/indexes';
import { invalid, notFound } from '../../http/errors';
import { hasTenant } from '../../rights/collection-rights';

export type RecordsByCollection = Map<string, EntityBase[]>;
/** Is told how much is done, from 0 to 1. */
export type Progress = (part: number) => void;

/** Parts the progress of a long work among its steps; the weights say how long each takes beside the others. */
export function stepsOf<Weights extends number[]>(progress: Progress, ...weights: Weights): { [At in keyof Weights]: Progress } {
  const total = weights.reduce((sum, weight) => sum + weight);
  let start = 0;
  return weights.map((weight) => {
    const before = start;
    start += weight;
    return (part) => {
      progress((before + part * weight) / total);
    };
  }) as { [At in keyof Weights]: Progress };
}

/** Collections whose records have the id of the record to which they belong. No query reaches them. */
const KEPT_APART: Record<string, string[]> = {
  user: ['credentials', 'usagePeople'],
  user_archive: ['credentials', 'usagePeople'],
  publicAPITokens: ['credentials'],
  tenants: ['singleSignOn'],
  missiondescriptions: ['publicationDates', 'publicationNotices'],
};

export const collectionsApartFrom = (name: string): string[] => KEPT_APART[name] ?? [];

export function tenantNamed(database: LocalDatabase, tenantId: string): EntityBase {
  const tenant = database.collection('tenants').get(tenantId);
  if (!tenant) throw notFound('There is no such tenant');
  return tenant;
}

/** The collections and archives in which tenants have records. */
export const namesIn = (database: LocalDatabase): string[] =>
  database.collectionNames().filter((name) => {
    const { base } = parseCollectionName(name);
    return COLLECTION_NAMES.includes(base) && hasTenant(base);
  });

/** Copying a company, or moving its dates, holds several versions of each record. With more than these the memory would not last. */
const MOST_AT_ONCE = 300_000;

/** All records of a tenant, by collection, with the archives. */
export async function recordsOf(database: LocalDatabase, tenantId: string): Promise<RecordsByCollection> {
  const names = namesIn(database);
  const count = names.reduce((sum, name) => sum + database.stored(name).countFor(tenantId), 0);
  if (count > MOST_AT_ONCE) throw invalid('This company has too many records to be copied or moved to other dates');
  const found: RecordsByCollection = new Map();
  for (const name of names) found.set(name, await database.stored(name).read({}, tenantId));
  return found;
}

const allIn = (database: LocalDatabase, name: string, tenantId: string): EntityBase[] =>
  [...present(database.stored(name).search({ tenantId }))].map(([record]) => record);

/** The collections of a tenant that are too large to be held at once. */
const growingIn = (database: LocalDatabase): string[] =>
  namesIn(database).filter((name) => grows(parseCollectionName(name).base));

type Lists = [name: string, records: Iterable<EntityBase>][];

/** Everything of a tenant as it is at this moment, however long `read` takes, and however much people work meanwhile. */
export async function atThisMoment(
  database: LocalDatabase,
  tenant: EntityBase,
  read: (lists: Lists) => Promise<void>,
): Promise<void> {
  const growing = growingIn(database).map((name) => ({ name, ...database.frozen(name, tenant._id) }));
  try {
    await read([...keptOf(database, tenant), ...growing.map(({ name, records }): Lists[number] => [name, records])]);
  } finally {
    for (const { done } of growing) done();
  }
}

/** Deletes those records. No history is kept of it, since that of the tenant goes as well. */
export async function deleteGrowing(database: LocalDatabase, tenantId: string): Promise<number> {
  let count = 0;
  for (const name of growingIn(database)) {
    const collection = database.collection(name);
    for await (const some of collection.parts({}, tenantId))
      count += (await collection.delete(some.map(({ _id }) => _id), { isSilent: true })).length; // prettier-ignore
  }
  return count;
}

/** The others, with the tenant itself and what is stored apart. */
export function keptOf(database: LocalDatabase, tenant: EntityBase): RecordsByCollection {
  const names = namesIn(database).filter((name) => !grows(parseCollectionName(name).base));
  const found: RecordsByCollection = new Map(names.map((name) => [name, allIn(database, name, tenant._id)]));
  found.set('tenants', [tenant]);
  for (const [name, records] of [...found]) {
    for (const apart of collectionsApartFrom(name)) {
      const collection = database.collection(apart);
      found.set(apart, [...(found.get(apart) ?? []), ...records.flatMap(({ _id }) => collection.get(_id) ?? [])]);
    }
  }
  return found;
}

/** The archive of a collection, and the collection of an archive: a record lies in one of the two. */
export function otherPlaceOf(name: string): string {
  const { base, kind } = parseCollectionName(name);
  return kind === 'archive' ? base : archiveName(base);
}

/** A change that also sets when the record was made, which usually never changes. */
export function changeTo(database: LocalDatabase, name: string, record: EntityInput, by: WriteOrigin) {
  const change = database.stored(name).prepare(record, by);
  return { ...change, after: { ...change.after, _ect: record._ect ?? change.after._ect } as EntityBase };
}

const BIT = 200;

/** Works through a list in parts, and answers others in between. */
export async function inBits<T>(items: readonly T[], progress: Progress, work: (item: T) => void): Promise<void> {
  for (const [at, item] of items.entries()) {
    if (at % BIT === 0) {
      progress(at / items.length);
      await pause();
    }
    work(item);
  }
}

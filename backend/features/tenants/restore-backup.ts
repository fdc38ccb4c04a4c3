/** Brings collections of a tenant back as they were when a backup was made, all of them or none. */
import { COLLECTION_NAMES } from '@contract/collections';
import { OPERATOR_FIELDS } from '@contract/tenant-fields';
import type { EntityBase } from '@contract/wire';
import type { Caller } from '../../backend';
import type { LocalDatabase } from '../../database/database';
import { reviveDates } from '../../http/dates';
import { parseCollectionName } from '../../database/names';
import { grows } from '../../database/indexes';
import { forbidden, invalid } from '../../http/errors';
import { areEqual } from '../../query/values';
import { hasTenant } from '../../rights/collection-rights';
import { mayWrite } from '../../rights/rights';
import { inTurns } from '../../work/turns';
import { readArchive } from './archive-file';
import type { Backup } from './backups';
import { changeTo, collectionsApartFrom, otherPlaceOf, type RecordsByCollection } from './tenant-records';

/**
 * Restores some collections. `saveFirst` is called once everything is ready and allowed: it makes a backup of what will be replaced.
 * Resolves with the number of records that changed.
 */
export async function restoreBackup(
  database: LocalDatabase,
  caller: Caller,
  backup: Backup,
  collections: string[],
  saveFirst: () => Promise<void>,
): Promise<number> {
  const names = new Set(collections.flatMap(placesOf));
  if (!database.collection('tenants').get(backup.tenantId)) names.add('tenants');
  const apart = [...names].flatMap(collectionsApartFrom);
  const ids = new Map([...names].map((name) => [name, new Set<string>()]));
  // Of large collections only what has changed since is held.
  const isWanted = (name: string, record: EntityBase): boolean => {
    ids.get(name)?.add(record._id);
    return !grows(parseCollectionName(name).base) || !isSame(record, database.collection(name).get(record._id));
  };
  const saved = await readArchive(backup.path, new Set([...names, ...apart]), isWanted).catch((error: unknown) => {
    throw invalid(`This backup cannot be read: ${error instanceof Error ? error.message : String(error)}`);
  });
  const added = new Map<string, string[]>();
  for (const name of names) {
    const known = ids.get(name)!;
    const later: string[] = [];
    const note = ({ _id }: EntityBase) => known.has(_id) || later.push(_id);
    if (name !== 'tenants') await inTurns(database.collection(name).each({}, backup.tenantId, note));
    added.set(name, later);
  }
  const plan = () => {
    const changes = [...names].flatMap((name) =>
      changesIn(database, { ...caller, tenantId: backup.tenantId }, name, saved.get(name) ?? [], added.get(name)!),
    );
    refuseTakenNames(database, changes);
    return changes;
  };
  plan();
  await saveFirst();
  const changes = plan();
  await database.commit([...changes, ...missingApart(database, apart, saved)]);
  return changes.length;
}

/** The collection and its archive: a record may have been archived or brought back since. */
function placesOf(given: string): string[] {
  const { base, kind } = parseCollectionName(given);
  if (base === 'tenants') return [base];
  if (kind === 'history' || !COLLECTION_NAMES.includes(base) || !hasTenant(base)) throw invalid(`Backups hold no "${given}"`);
  return [base, otherPlaceOf(base)];
}

/** `caller` acts for the tenant of the backup; `added` are the ids of records that the backup does not have. */
function changesIn(database: LocalDatabase, caller: Caller, name: string, saved: EntityBase[], added: string[]) {
  const by = { userId: caller.userId, operation: 'restoreBackup' };
  const collection = database.stored(name);
  const restored =
    name === 'tenants' && !caller.isOperator ? saved.map((record) => withLimitsOf(collection.get(record._id), record)) : saved;
  const changes = [
    ...restored
      .filter((record) => !isSame(record, collection.get(record._id)))
      .map((record) => changeTo(database, name, record, by)),
    ...added.flatMap((id) => collection.get(id) ?? []).map((before) => ({ collection, before, after: undefined, by })),
    // The caller's own account stays as it is, so that he stays signed in.
  ].filter(({ before, after }) => (after ?? before)?._id !== caller.userId);
  const { base } = parseCollectionName(name);
  const isAllowed = (record: EntityBase | undefined) => !record || mayWrite(database, caller, base, record);
  if (!changes.every(({ before, after }) => isAllowed(before) && isAllowed(after))) {
    throw forbidden(`You may not change all that would change in "${base}"`);
  }
  return changes;
}

/** The saved settings of a tenant, but with the operator's fields of today: what he has withdrawn does not come back with a backup. */
const withLimitsOf = (now: EntityBase | undefined, saved: EntityBase): EntityBase =>
  now ? { ...saved, ...Object.fromEntries(OPERATOR_FIELDS.map((field) => [field, now[field]])) } : saved;

/** Whether a record is as it was saved. Fields that are `undefined` now are missing in the saved record. */
const isSame = (saved: EntityBase, now: EntityBase | undefined) =>
  areEqual({ ...saved, _lmt: 0 }, reviveDates(JSON.parse(JSON.stringify({ ...now, _lmt: 0 }))));

function refuseTakenNames(database: LocalDatabase, changes: ReturnType<typeof changesIn>): void {
  const users = changes.filter(({ collection }) => collection.name === 'user');
  const changed = new Set(users.map(({ before }) => before?._id));
  const nameOf = (user: EntityBase | undefined) => String(user?.['username']).toLowerCase();
  const taken = new Set(
    database
      .collection('user')
      .all()
      .flatMap((user) => (changed.has(user._id) ? [] : nameOf(user))),
  );
  const twice = users.find(({ after }) => after && taken.has(nameOf(after)));
  if (twice) throw invalid(`There is another user called ${nameOf(twice.after)} by now`);
}

/** What is kept apart, such as passwords, comes back only where it is missing. People who had lost their account have to sign in again. */
function missingApart(database: LocalDatabase, names: string[], saved: RecordsByCollection) {
  return [...new Set(names)].flatMap((name) =>
    (saved.get(name) ?? [])
      .filter(({ _id }) => !database.collection(name).get(_id))
      .map((record) => changeTo(database, name, 'generation' in record ? { ...record, generation: Date.now() } : record, {})),
  );
}

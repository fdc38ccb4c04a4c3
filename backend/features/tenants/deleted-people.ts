/**
 * What is left of people whose accounts were deleted: the history of the account, and their names and pictures on what they have done. It ends
 * with the last backup in which they are. What they have done stays, and counts.
 */
import type { Backend } from '../../backend';
import { forEach } from '../../work/clocks';
import type { LocalDatabase } from '../../database/database';
import { archiveName } from '../../database/names';
import { instantOf } from '../../query/values';
import { changeEach } from '../../records/change-each';
import { withoutNames } from '../../records/people';
import { KEPT } from './backups';
import { namesIn } from './tenant-records';

const PLACES = ['user', archiveName('user')];
const FORGETTING = { operation: 'forget', isSilent: true };

export async function forgetDeletedPeople(backend: Pick<Backend, 'app'>, database: LocalDatabase): Promise<void> {
  const ids = new Set(PLACES.flatMap((name) => [...database.touchedIdsOf(name)]));
  const due = new Map<string, Set<string>>();
  await forEach(backend, ids, (id) => {
    if (PLACES.some((name) => database.collection(name).get(id))) return;
    const latest = PLACES.flatMap((name) => database.collection(name).latestVersion(id) ?? []);
    if (latest.some(({ _ect }) => Date.now() - (instantOf(_ect) ?? 0) < KEPT)) return;
    // Nothing is left of those who were forgotten before but their ids.
    const known = latest.find(({ doc }) => Object.keys(doc).length > 1);
    const tenantId = String(known?.doc._tenantRef);
    if (known) due.set(tenantId, (due.get(tenantId) ?? new Set()).add(id));
  });
  await forEach(backend, due, async ([tenantId, people]) => {
    for (const collection of namesIn(database).map((name) => database.collection(name)))
      await changeEach(collection, collection.parts({}, tenantId), FORGETTING, (record) => withoutNames(record, people));
    // Last, as it tells who is still to be forgotten.
    for (const id of people) await Promise.all(PLACES.map((name) => database.emptyHistory(name, id)));
  });
}

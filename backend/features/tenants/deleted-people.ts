/** What the history holds of people whose accounts were deleted: it ends with the last backup in which they are. */
import type { Backend } from '../../backend';
import { forEach } from '../../work/clocks';
import type { LocalDatabase } from '../../database/database';
import { archiveName } from '../../database/names';
import { instantOf } from '../../query/values';
import { KEPT } from './backups';

const PLACES = ['user', archiveName('user')];

export async function forgetDeletedPeople(backend: Pick<Backend, 'app'>, database: LocalDatabase): Promise<void> {
  const ids = new Set(PLACES.flatMap((name) => [...database.touchedIdsOf(name)]));
  await forEach(backend, ids, async (id) => {
    if (PLACES.some((name) => database.collection(name).get(id))) return;
    const latest = PLACES.map((name) => database.collection(name).latestVersion(id));
    if (latest.some((row) => row && Date.now() - (instantOf(row._ect) ?? 0) < KEPT)) return;
    // Nothing is left of those who were forgotten before but their ids.
    const known = PLACES.filter((_, at) => Object.keys(latest[at]?.doc ?? {}).length > 1);
    await Promise.all(known.map((name) => database.emptyHistory(name, id)));
  });
}

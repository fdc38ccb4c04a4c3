/**
 * What figures leave out. `isUncounted` stands in missions that were rejected and published again, and in answers and photos that don't count:
 * those that nobody has sent yet, and those whose mission doesn't count or is in the archive. The rows that they have made in a dataset wait in
 * its archive meanwhile. What belongs to a deleted mission is deleted, too.
 */
import type { EntityBase, Where } from '@contract/wire';
import type { AnyCollection, BackendModule, Change, EntityInput } from '../../backend';
import type { LocalDatabase } from '../../database/database';
import { archiveName } from '../../database/names';
import { changeEach } from '../../records/change-each';
import { workOff } from '../../records/noted-work';
import { noteWritten } from '../../work/written';
import { isRepeated } from './renewal';

const MISSIONS = 'missions';
const ANSWERS = ['missiondatas', 'photos'] as const;
const MARKED = [MISSIONS, ...ANSWERS] as const;
const ROWS = 'custommodelinstances';
const placesOf = (base: string): [string, string] => [base, archiveName(base)];

/** Missions that are gone in another way, such as those that a backup does not have, may come back. */
const DELETING = ['delete', 'missionUnbook'];

/** What follows from a change of missions. */
interface MissionsChange extends EntityBase {
  missionsRef: string[];
  /** That of them which somebody has deleted. */
  deletedRef?: string;
  userRef?: string;
}
const CHANGES = 'changesOfMissions';
/** Companies with records that were not written one by one, such as those of the demo and of backups. */
const COMPANIES = 'companiesToMark';

export const uncountedModule = (database: LocalDatabase): BackendModule => ({
  name: 'uncounted',
  start(backend) {
    for (const name of MARKED) database.derive(name, (record) => marked(record, isLeftOut(database, name, record)));
    for (const name of Object.keys(DOUBTFUL)) {
      database.noteChanges(name, COMPANIES, ({ before, after, by }) => {
        const { _tenantRef } = (after ?? before)!;
        return by.operation === 'restoreBackup' && _tenantRef ? { _id: _tenantRef, _tenantRef } : undefined;
      });
    }
    for (const name of placesOf(MISSIONS)) database.noteChanges(name, CHANGES, (change) => changeOf(database, name, change));
    workOff(backend, CHANGES, 'uncounted', async (change: MissionsChange) => {
      for (const id of change.missionsRef) await follow(database, id, change);
    });
    workOff(backend, COMPANIES, 'uncounted', ({ _id }) => markAll(database, _id));
    return markOnce(database);
  },
});

function isLeftOut(database: LocalDatabase, name: string, record: EntityInput): boolean {
  const { validated, missionRef, date } = record as Record<string, unknown>;
  if (name === MISSIONS) return validated === false && isRepeated(database, record as EntityBase);
  if (!missionRef) return false;
  const mission = database.collection(MISSIONS).get(String(missionRef));
  return !mission || mission['isUncounted'] === true || (name === 'missiondatas' && !date && !isUnderWay(mission));
}

/** What is asked for in a request, a process or a card counts while others still work on it. */
const isUnderWay = ({ status, type, isService, workflowHistory }: EntityBase): boolean =>
  status === 'finished' || type === 'kanban' || isService === true || Boolean((workflowHistory as unknown[] | undefined)?.length);

function marked(record: EntityInput, isUncounted: boolean): EntityInput {
  const { isUncounted: former, ...others } = record as EntityInput & { isUncounted?: unknown };
  if (former === (isUncounted || undefined)) return record;
  return isUncounted ? { ...others, isUncounted } : others;
}

/** A mission, or what belongs to it. */
const partOf = (name: string, id: string) => (name === MISSIONS ? { _id: id } : { missionRef: id });

const isWrong = (database: LocalDatabase, name: string, record: EntityBase): boolean =>
  marked(record, isLeftOut(database, name, record)) !== record;

function changeOf(database: LocalDatabase, place: string, { before, after, by }: Change): EntityInput | undefined {
  const { _id, _tenantRef, originalId, republishCount } = (after ?? before)!;
  const isDeleted = !after && DELETING.includes(by.operation ?? '');
  const isSame = before && after && before['isUncounted'] === after['isUncounted'] && isUnderWay(before) === isUnderWay(after);
  if (isSame || by.isSilent || (place !== MISSIONS && !isDeleted)) return undefined;
  const needsWork = (id: string): boolean =>
    MARKED.some((name) =>
      database
        .collection(name)
        .find(partOf(name, id), _tenantRef)
        .some((record) => isDeleted || isWrong(database, name, record)),
    );
  const missionsRef = [_id, ...(republishCount ? [String(originalId)] : [])].filter(needsWork);
  return missionsRef.length ? { _tenantRef, missionsRef, ...(isDeleted && { deletedRef: _id }), userRef: by.userId } : undefined;
}

/** Marks what belongs to a mission as it is now. */
async function follow(
  database: LocalDatabase,
  id: string,
  { _tenantRef, deletedRef, userRef: userId }: Partial<MissionsChange>,
): Promise<void> {
  const isGone = placesOf(MISSIONS).every((name) => !database.collection(name).get(id));
  if (id === deletedRef && isGone) return deleteAll(database, id, { _tenantRef, userRef: userId });
  for (const name of MARKED) {
    const collection: AnyCollection = database.collection(name);
    let isChanged = false;
    // Silently: by the date of the last change, people notice that others have gone on with a process.
    await changeEach(collection, collection.parts(partOf(name, id), _tenantRef), { isSilent: true }, (record) => {
      if (!isWrong(database, name, record)) return undefined;
      isChanged = true;
      return record;
    });
    if (isChanged) noteWritten(name);
  }
  const mission = database.collection(MISSIONS).get(id);
  const isOut = !mission || mission.isUncounted === true;
  const [rows, archive] = placesOf(ROWS);
  const [from, to] = isOut ? [rows, archive] : [archive, rows];
  // What people have put into the archive themselves stays there.
  const moved = await database.collection(from).read({ missionRef: id, ...(!isOut && { isUncounted: true }) }, _tenantRef);
  const by = { userId, operation: isOut ? 'archive' : 'unarchive' };
  await database.move(moved.map(({ _id }) => _id), from, to, by, (row) => marked(row, isOut)); // prettier-ignore
}

/** … with its history, which would keep the files open. */
async function deleteAll(database: LocalDatabase, id: string, { _tenantRef, userRef }: Partial<MissionsChange>): Promise<void> {
  for (const places of [...ANSWERS, ROWS].map(placesOf)) {
    for (const name of places) {
      const ids = (await database.collection(name).read({ missionRef: id }, _tenantRef)).map(({ _id }) => _id);
      await database.collection(name).delete(ids, { userId: userRef, operation: 'delete' });
      await Promise.all(ids.flatMap((_id) => places.map((place) => database.emptyHistory(place, _id))));
    }
  }
}

/** The records that may have a wrong mark, or rows in the wrong place. */
const DOUBTFUL: Record<string, Where> = {
  missions: { status: 'finished', validated: false },
  missiondatas: {},
  photos: {},
  custommodelinstances: { missionRef: { neq: null } },
  [archiveName(ROWS)]: { isUncounted: true },
};

/** Sets the marks of a company's records. */
async function markAll(database: LocalDatabase, company: string): Promise<void> {
  const notes = database.collection(COMPANIES);
  // More may come while this goes on.
  for (let note: EntityBase | undefined; note !== notes.get(company);) {
    note = notes.get(company);
    for (const [name, where] of Object.entries(DOUBTFUL)) {
      for await (const some of database.collection(name).parts(where, company)) {
        const wrong = some.filter((record) => isWrong(database, name, record));
        const ids = new Set(wrong.map(({ _id, missionRef }) => String(name === MISSIONS ? _id : missionRef)));
        for (const id of ids) await follow(database, id, { _tenantRef: company });
      }
    }
  }
}

/** At the first start, also after an update of the demo. */
async function markOnce(database: LocalDatabase): Promise<void> {
  const settings = database.collection('settings');
  const [mark, demo] = ['uncounted', 'demo'].map((id) => settings.get(id));
  if (mark && mark['version'] === demo?.['version']) return;
  const notes = database
    .collection('tenants')
    .all()
    .map(({ _id }) => ({ _id, _tenantRef: _id }));
  await database.putTogether({ [COMPANIES]: notes, settings: [{ _id: 'uncounted', version: demo?.['version'] }] }, {});
}

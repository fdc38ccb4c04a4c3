/**
 * When a store, dataset, catalogue or folder gets other readers, the records that belong to it or lie in it get them, too; see
 * `collection-rights.ts`.
 */
import { COLLECTION_NAMES } from '@contract/collections';
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Change, EntityInput } from '../backend';
import { forEach } from '../work/clocks';
import { changeEach } from '../records/change-each';
import { workOff } from '../records/noted-work';
import { EVERY_COMPANY } from '../database/companies';
import { archiveName } from '../database/names';
import { textsIn, without } from '../query/values';
import { PARENTS, PLACES, rightsOf } from './collection-rights';
import { findPlace } from './places';
import { meantReaders, withReaders } from './readers';

/** Noted among the settings once it is done. */
const CLOSED = 'notesAreForChosen';
/** What has got other readers that are still to be passed on. */
const CHANGES = 'changesOfReaders';

/**
 * A change of one parent or place, noted by `changeOfReaders` and worked off by `passOn`. `former`
 * and `readers` are the groups that could read it before and after, `formerGroup` and `newGroup`
 * its `group` field. One of the two pairs may be unchanged.
 */
interface ReadersChange extends EntityBase {
  collection: string;
  parentRef: string;
  userRef?: string;
  former: string[];
  readers: string[];
  formerGroup: string[];
  newGroup: string[];
}

export const readersModule: BackendModule = {
  name: 'readers',
  start(backend) {
    const { database } = backend;
    // Not awaited, so the start goes on while notes are still being closed.
    void closeToChosen(backend);
    // A set, as a collection named in both tables would otherwise be registered twice. Changes in
    // an archive are noted under the plain name, so that `passOn` treats both alike.
    for (const name of new Set([...Object.values(PARENTS), ...Object.values(PLACES)])) {
      for (const stored of [name, archiveName(name)])
        database.noteChanges(stored, CHANGES, (change) => changeOfReaders(name, change));
    }
    workOff(backend, CHANGES, 'readers', (change: ReadersChange) => passOn(backend, change));
  },
};

/**
 * Notes for chosen groups used to be open to everybody in their store, too. The first start closes those to the store. Readers who were added in
 * another way stay.
 */
export async function closeToChosen(backend: Backend): Promise<void> {
  const { database } = backend;
  const settings = database.collection('settings');
  if (settings.get(CLOSED)) return;
  for (const name of ['notes', archiveName('notes')]) {
    const notes = database.collection(name);
    await forEach(backend, await notes.read({}, EVERY_COMPANY), async (note) => {
      if (!textsIn(note.group).length) return;
      // `findPlace` also finds a store that was archived or deleted, so the readers it had last
      // are taken from the note as well.
      const store = findPlace(database, 'locations', note['notableRef']);
      const closed = withReaders(note, textsIn(store?._acl?.groups.r), meantReaders(database, 'notes', note));
      if (hasOtherReaders(note, closed)) await notes.put([closed], { operation: 'readers' });
    });
  }
  // Only after the last note: if the run breaks off before, the next start goes through the notes
  // again.
  await settings.put([{ _id: CLOSED }]);
}

/**
 * Nothing is noted for a record that was just made or deleted, as one side is missing then. Other
 * readers count only for what `PARENTS` names, another `group` for every collection registered
 * above.
 */
function changeOfReaders(collection: string, { before, after, by }: Change): EntityInput | undefined {
  if (!before || !after) return undefined;
  const [former = [], readers = []] = [before, after].map(({ _acl }) => textsIn(_acl?.groups?.r));
  const [formerGroup = [], newGroup = []] = [before, after].map(({ group }) => textsIn(group));
  const isPassedOn = Object.values<string>(PARENTS).includes(collection) && !areSame(former, readers);
  if (!isPassedOn && areSame(formerGroup, newGroup)) return undefined;
  const { _id: parentRef, _tenantRef } = after;
  return { _tenantRef, collection, parentRef, userRef: by.userId, former, readers, formerGroup, newGroup };
}

/** Whether both lists name the same, in whatever order. */
const areSame = (one: readonly string[], other: readonly string[]): boolean =>
  one.length === other.length && !without(one, other).length;

const hasOtherReaders = (record: EntityBase, next: EntityBase): boolean =>
  !areSame(textsIn(record._acl?.groups.r), textsIn(next._acl?.groups.r));

/** A second time, this changes nothing more. */
async function passOn({ database }: Backend, noted: ReadersChange): Promise<void> {
  const { collection: name, parentRef, userRef, former, readers, formerGroup, newGroup } = noted;
  const isChanged = (record: EntityBase, next: EntityBase): boolean =>
    hasOtherReaders(record, next) || !areSame(textsIn(record.group), textsIn(next.group));
  // Reaches the records whose `field` names the parent, in the collection and its archive, within
  // the same company. Returning false leaves a record unwritten, so work taken up again after a
  // stop does not write the finished ones twice.
  const change = async (collectionName: string, field: string, changed: (record: EntityBase) => EntityBase): Promise<void> => {
    for (const stored of [collectionName, archiveName(collectionName)]) {
      const collection = database.collection(stored);
      const found = collection.parts({ [field]: parentRef }, noted._tenantRef);
      await changeEach(collection, found, { userId: userRef, operation: 'readers' }, (record) => {
        const next = changed(record);
        return isChanged(record, next) && next;
      });
    }
  };
  const hasNewReaders = !areSame(former, readers);
  for (const collectionName of COLLECTION_NAMES) {
    const { follows = [], within = {}, sharedWith } = rightsOf(collectionName);
    // The former readers make way for those that the record itself is meant to have now, so the
    // noted `readers` are not used here.
    for (const [field, parent] of Object.entries(PARENTS)) {
      if (parent !== name || !follows.some((source) => source === field) || !hasNewReaders) continue;
      await change(collectionName, field, (record) =>
        withReaders(record, former, meantReaders(database, collectionName, record)),
      );
    }
    if (sharedWith && PARENTS[sharedWith] === name && hasNewReaders) {
      // A record counts as shared when it has all the former readers, whoever else it has. With
      // `['north-1']` before, `['north-1', 'office']` is shared and `['colleague']` is not.
      // Without former readers the second test would hold for every record, hence the first.
      const isShared = ({ _acl }: EntityBase) => former.length > 0 && !without(former, _acl?.groups.r ?? []).length;
      // The `serviceGroups` are named again, since one of them may be among the former readers
      // that are taken out.
      await change(collectionName, sharedWith, (record) =>
        isShared(record) ? withReaders(record, former, [...readers, ...textsIn(record['serviceGroups'])]) : record,
      );
    }
    if (!follows.includes('group') || areSame(formerGroup, newGroup)) continue;
    // Only a record that still has the former `group` of its place takes the new one. Where
    // somebody chose another, it stays.
    for (const field of Object.keys(within))
      if (PLACES[field as keyof typeof PLACES] === name)
        await change(collectionName, field, (record) =>
          areSame(textsIn(record.group), formerGroup)
            ? withReaders({ ...record, group: newGroup }, formerGroup, newGroup)
            : record,
        );
  }
}

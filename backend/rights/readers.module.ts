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
import { meantReaders, withReaders } from './readers';

/** What has got other readers that are still to be passed on. */
const CHANGES = 'changesOfReaders';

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
    void closeToChosen(backend);
    for (const name of new Set([...Object.values(PARENTS), ...Object.values(PLACES)])) {
      for (const stored of [name, archiveName(name)])
        database.noteChanges(stored, CHANGES, (change) => changeOfReaders(name, change));
    }
    workOff(backend, CHANGES, 'readers', (change: ReadersChange) => passOn(backend, change));
  },
};

/** Notes for chosen groups used to be open to everybody in their store, too. Runs at the start, and closes those to the store. */
export async function closeToChosen(backend: Backend): Promise<void> {
  const { database } = backend;
  for (const name of ['notes', archiveName('notes')]) {
    const notes = database.collection(name);
    await forEach(backend, await notes.read({}, EVERY_COMPANY), async (note) => {
      const meant = meantReaders(database, 'notes', note);
      const isOpenToOthers = without(textsIn(note._acl?.groups.r), meant).length > 0;
      if (textsIn(note.group).length && isOpenToOthers)
        await notes.put([withReaders(note, textsIn(note._acl?.groups.r), meant)], { operation: 'readers' });
    });
  }
}

function changeOfReaders(collection: string, { before, after, by }: Change): EntityInput | undefined {
  if (!before || !after) return undefined;
  const [former = [], readers = []] = [before, after].map(({ _acl }) => textsIn(_acl?.groups?.r));
  const [formerGroup = [], newGroup = []] = [before, after].map(({ group }) => textsIn(group));
  const isOtherwiseRead = Object.values<string>(PARENTS).includes(collection) && !areSame(former, readers);
  if (!isOtherwiseRead && areSame(formerGroup, newGroup)) return undefined;
  const { _id: parentRef, _tenantRef } = after;
  return { _tenantRef, collection, parentRef, userRef: by.userId, former, readers, formerGroup, newGroup };
}

/** Whether both lists name the same, in whatever order. */
const areSame = (one: readonly string[], other: readonly string[]): boolean =>
  one.length === other.length && !without(one, other).length;

/** A second time, this changes nothing more. */
async function passOn({ database }: Backend, noted: ReadersChange): Promise<void> {
  const { collection: name, parentRef, userRef, former, readers, formerGroup, newGroup } = noted;
  const isChanged = (record: EntityBase, next: EntityBase): boolean =>
    !areSame(textsIn(record._acl?.groups.r), textsIn(next._acl?.groups.r)) ||
    !areSame(textsIn(record.group), textsIn(next.group));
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
  const isOtherwiseRead = !areSame(former, readers);
  for (const collectionName of COLLECTION_NAMES) {
    const { follows = [], within = {}, sharedWith } = rightsOf(collectionName);
    for (const [field, parent] of Object.entries(PARENTS)) {
      if (parent !== name || !follows.some((source) => source === field) || !isOtherwiseRead) continue;
      await change(collectionName, field, (record) =>
        withReaders(record, former, meantReaders(database, collectionName, record)),
      );
    }
    if (sharedWith && PARENTS[sharedWith] === name && isOtherwiseRead) {
      const isShared = ({ _acl }: EntityBase) => former.length > 0 && !without(former, _acl?.groups.r ?? []).length;
      await change(collectionName, sharedWith, (record) =>
        isShared(record) ? withReaders(record, former, [...readers, ...textsIn(record['serviceGroups'])]) : record,
      );
    }
    if (!follows.includes('group') || areSame(formerGroup, newGroup)) continue;
    for (const field of Object.keys(within))
      if (PLACES[field as keyof typeof PLACES] === name)
        await change(collectionName, field, (record) =>
          areSame(textsIn(record.group), formerGroup)
            ? withReaders({ ...record, group: newGroup }, formerGroup, newGroup)
            : record,
        );
  }
}

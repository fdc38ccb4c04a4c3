/**
 * When a store, dataset, catalogue or folder gets other readers, the records that belong to it or lie in it get them, too; see
 * `collection-rights.ts`.
 */
import { COLLECTION_NAMES } from '@contract/collections';
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Change, Database, EntityInput } from '../backend';
import { every, forEach } from '../work/clocks';
import { EVERY_COMPANY } from '../database/companies';
import { archiveName } from '../database/names';
import { textsIn, without } from '../query/values';
import { PARENTS, PLACES, rightsOf } from './collection-rights';
import { meantReaders, withReaders } from './readers';

/** What has got other readers that are still to be passed on. It goes when that is done, so a restart only interrupts it. */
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
      database.noteChanges(name, CHANGES, (change) => changeOfReaders(name, change));
    }
    const changes = database.collection(CHANGES);
    const busy = new Set<string>();
    /** Each change builds on the one before, so those of a company wait for each other. */
    const work = async (tenantId: string): Promise<void> => {
      if (busy.has(tenantId)) return;
      busy.add(tenantId);
      const tried = new Set<string>();
      const left = () => changes.all(tenantId).filter(({ _id }) => !tried.has(_id));
      for (let some = left(); some.length; some = left())
        await forEach(backend, some, async (change) => {
          tried.add(change._id);
          await passOn(database, change as ReadersChange);
          await changes.delete([change._id]);
        });
      busy.delete(tenantId);
    };
    database.onChange(CHANGES, ({ before, after }) => (before || !after ? undefined : work(String(after._tenantRef))));
    const goOn = () => Promise.all([...new Set(changes.all().map(({ _tenantRef }) => String(_tenantRef)))].map(work));
    every(backend, 'readers', goOn);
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
  if (areSame(former, readers) && areSame(formerGroup, newGroup)) return undefined;
  const { _id: parentRef, _tenantRef } = after;
  return { _tenantRef, collection, parentRef, userRef: by.userId, former, readers, formerGroup, newGroup };
}

/** Whether both lists name the same, in whatever order. */
const areSame = (one: readonly string[], other: readonly string[]): boolean =>
  one.length === other.length && !without(one, other).length;

/** A second time, this changes nothing more. */
async function passOn(database: Database, noted: ReadersChange): Promise<void> {
  const { collection: name, parentRef, userRef, former, readers, formerGroup, newGroup } = noted;
  const isChanged = (record: EntityBase, next: EntityBase): boolean =>
    !areSame(textsIn(record._acl?.groups.r), textsIn(next._acl?.groups.r)) ||
    !areSame(textsIn(record.group), textsIn(next.group));
  const change = async (collectionName: string, field: string, changed: (record: EntityBase) => EntityBase): Promise<void> => {
    for (const stored of [collectionName, archiveName(collectionName)]) {
      const collection = database.collection(stored);
      for await (const records of collection.parts({ [field]: parentRef }, noted._tenantRef)) {
        const news = records.flatMap((record) => {
          const next = changed(record);
          return isChanged(record, next) ? next : [];
        });
        if (news.length) await collection.put(news, { userId: userRef, operation: 'readers' });
      }
    }
  };
  const isOtherwiseRead = !areSame(former, readers);
  for (const collectionName of COLLECTION_NAMES) {
    const { follows = [], within, sharedWith } = rightsOf(collectionName);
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
    if (!within || PLACES[within] !== name || areSame(formerGroup, newGroup)) continue;
    await change(collectionName, within, (record) =>
      areSame(textsIn(record.group), formerGroup) ? withReaders({ ...record, group: newGroup }, formerGroup, newGroup) : record,
    );
  }
}

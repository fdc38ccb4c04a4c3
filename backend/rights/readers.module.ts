/**
 * When a store, dataset, catalogue or folder gets other readers, the records that belong to it or lie in it get them, too; see
 * `collection-rights.ts`.
 */
import { COLLECTION_NAMES } from '@contract/collections';
import type { EntityBase } from '@contract/wire';
import { isDeepStrictEqual } from 'node:util';
import type { Backend, BackendModule, Change, Database } from '../backend';
import { forEach } from '../clocks';
import { archiveName } from '../database/names';
import { textsIn, without } from '../query/values';
import { PARENTS, PLACES, rightsOf } from './collection-rights';
import { meantReaders, withReaders } from './readers';

/** How many records are written at once. A dataset may have a hundred thousand, and other requests get their turn in between. */
const BIT = 500;

export const readersModule: BackendModule = {
  name: 'readers',
  start(backend) {
    const { database } = backend;
    void closeToChosen(backend);
    for (const name of new Set([...Object.values(PARENTS), ...Object.values(PLACES)])) {
      database.onChange(name, (change) => passOn(database, name, change));
    }
  },
};

/** Notes for chosen groups used to be open to everybody in their store, too. Runs at the start, and closes those to the store. */
export async function closeToChosen(backend: Backend): Promise<void> {
  const { database } = backend;
  for (const name of ['notes', archiveName('notes')]) {
    const notes = database.collection(name);
    await forEach(backend, notes.all(), async (note) => {
      const meant = meantReaders(database, 'notes', note);
      const isOpenToOthers = without(textsIn(note._acl?.groups.r), meant).length > 0;
      if (textsIn(note.group).length && isOpenToOthers)
        await notes.put([withReaders(note, textsIn(note._acl?.groups.r), meant)], { operation: 'readers' });
    });
  }
}

async function passOn(database: Database, name: string, { before, after, by }: Change): Promise<void> {
  if (!before || !after) return;
  const [former = [], readers = []] = [before, after].map(({ _acl }) => textsIn(_acl?.groups?.r));
  const [formerGroup = [], group = []] = [before, after].map((record) => textsIn(record.group));
  const change = async (collectionName: string, field: string, changed: (record: EntityBase) => EntityBase): Promise<void> => {
    for (const stored of [collectionName, archiveName(collectionName)]) {
      const collection = database.collection(stored);
      const ids = collection.find({ [field]: after._id }, after._tenantRef).map(({ _id }) => _id);
      for (let at = 0; at < ids.length; at += BIT) {
        const records = ids.slice(at, at + BIT).flatMap((id) => collection.get(id) ?? []);
        const news = records.map(changed).filter((record, index) => !isDeepStrictEqual(record, records[index]));
        if (news.length) await collection.put(news, { userId: by.userId, operation: 'readers' });
      }
    }
  };
  for (const collectionName of COLLECTION_NAMES) {
    const { follows = [], within, sharedWith } = rightsOf(collectionName);
    for (const [field, parent] of Object.entries(PARENTS)) {
      if (parent !== name || !follows.some((source) => source === field) || isDeepStrictEqual(former, readers)) continue;
      await change(collectionName, field, (record) =>
        withReaders(record, former, meantReaders(database, collectionName, record)),
      );
    }
    if (sharedWith && PARENTS[sharedWith] === name && !isDeepStrictEqual(former, readers)) {
      const isShared = ({ _acl }: EntityBase) => former.length > 0 && !without(former, _acl?.groups.r ?? []).length;
      await change(collectionName, sharedWith, (record) =>
        isShared(record) ? withReaders(record, former, [...readers, ...textsIn(record['serviceGroups'])]) : record,
      );
    }
    if (!within || PLACES[within] !== name || isDeepStrictEqual(formerGroup, group)) continue;
    const isLikePlace = (record: EntityBase) => isDeepStrictEqual(textsIn(record.group).sort(), [...formerGroup].sort());
    await change(collectionName, within, (record) =>
      isLikePlace(record) ? withReaders({ ...record, group }, formerGroup, group) : record,
    );
  }
}

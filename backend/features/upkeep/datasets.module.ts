/**
 * Keeps the rows of a dataset in step with it: they use its words for what was chosen, and are deleted with it. The datasets and forms of
 * an app are deleted with the app. Otherwise nobody could see, change or delete them any more.
 */
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Change } from '../../backend';
import { archiveName } from '../../database/names';
import { usesOf } from '../../records/used-by-apps';

export const datasetsModule: BackendModule = {
  name: 'datasets',
  start({ database }) {
    database.onChange('custommodels', ({ before, after, by }) => {
      if (!before || after || database.collection(archiveName('custommodels')).get(before._id)) return undefined;
      return deleteRows(database, before, by);
    });
    database.onChange('customapps', ({ before, after, by }) => {
      if (!before || after || database.collection(archiveName('customapps')).get(before._id)) return undefined;
      return deleteParts(database, before, by);
    });
  },
};

async function deleteRows(database: Backend['database'], { _id, _tenantRef }: EntityBase, by: Change['by']): Promise<void> {
  const collection = database.collection('custommodelinstances');
  for await (const some of collection.parts({ custommodelRef: _id }, _tenantRef))
    await collection.delete(some.map((row) => row._id), { userId: by.userId, operation: 'deleteDataset' }); // prettier-ignore
}

/** Deletes the datasets and forms of an app, except those that another app uses. */
async function deleteParts(database: Backend['database'], { _id, _tenantRef }: EntityBase, by: Change['by']): Promise<void> {
  for (const name of ['custommodels', 'missiondescriptions'] as const) {
    const collection = database.collection(name);
    const parts: EntityBase[] = collection.find({ customAppRef: _id }, _tenantRef);
    const own = parts.filter((part) => !usesOf(database, part).length);
    const ids = own.map((part) => part._id);
    if (ids.length) await collection.delete(ids, { userId: by.userId, operation: 'deleteApp' });
  }
}

/** The rows of a dataset go with it: nobody could see, change or delete them any more. */
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Change } from '../backend';
import { archiveName } from '../database/names';

/** At once, so that others get their turn between them. */
const PORTION = 1000;

export const datasetsModule: BackendModule = {
  name: 'datasets',
  start({ database }) {
    database.onChange('custommodels', ({ before, after, by }) => {
      if (!before || after || database.collection(archiveName('custommodels')).get(before._id)) return undefined;
      return deleteRows(database, before, by);
    });
  },
};

async function deleteRows(database: Backend['database'], { _id, _tenantRef }: EntityBase, by: Change['by']): Promise<void> {
  const collection = database.collection('custommodelinstances');
  const ids = collection.find({ custommodelRef: _id }, _tenantRef).map((row) => row._id);
  for (let at = 0; at < ids.length; at += PORTION)
    await collection.delete(ids.slice(at, at + PORTION), { userId: by.userId, operation: 'deleteDataset' });
}

/** When a folder is deleted, what lay in it moves up into the folder around it: nobody would find it otherwise. */
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Change } from '../../backend';
import { changeEach } from '../../records/change-each';

const PLACES = { folders: 'parent', files: 'folder' };

export const foldersModule: BackendModule = {
  name: 'folders',
  start({ database }) {
    database.onChange('folders', ({ before, after, by }) => (before && !after ? moveUp(database, before, by) : undefined));
  },
};

async function moveUp(database: Backend['database'], folder: EntityBase, by: Change['by']): Promise<void> {
  const folders = database.collection('folders');
  const above = new Set([folder['parent']]);
  // The folder around it may have been deleted at the same time.
  for (const id of above) if (typeof id === 'string' && !folders.get(id)) above.add(folders.history(id)[0]?.doc['parent']);
  const parent = [...above].find((id) => typeof id === 'string' && folders.get(id)) as string | undefined;
  for (const [name, place] of Object.entries(PLACES)) {
    const collection = database.collection(name);
    const content = collection.parts({ [place]: folder._id }, folder._tenantRef);
    await changeEach(
      collection,
      content,
      { userId: by.userId, operation: 'moveUp' },
      ({ [place]: around, ...record }) => around === folder._id && { ...record, ...(parent && { [place]: parent }) },
    );
  }
}

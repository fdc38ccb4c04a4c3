/** When a folder is deleted, what lay in it moves up into the folder around it: nobody would find it otherwise. */
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Change } from '../../backend';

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
    const content = await collection.read({ [place]: folder._id }, folder._tenantRef);
    const moved = content.map(({ [place]: _folder, ...record }) => ({ ...record, ...(parent && { [place]: parent }) }));
    if (moved.length) await collection.put(moved, { userId: by.userId, operation: 'moveUp' });
  }
}

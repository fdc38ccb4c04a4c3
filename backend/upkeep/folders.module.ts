/** What lay in a folder that is gone moves up into the folder that it lay in: else nobody would come across it any more. */
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Change } from '../backend';

const PLACES = { folders: 'parent', files: 'folder' };

export const foldersModule: BackendModule = {
  name: 'folders',
  start({ database, app }) {
    database.onChange('folders', ({ before, after, by }) => {
      if (before && !after) moveUp(database, before, by).catch((error: unknown) => app.log.error(error));
    });
  },
};

async function moveUp(database: Backend['database'], folder: EntityBase, by: Change['by']): Promise<void> {
  const folders = database.collection('folders');
  let parent = folder['parent'] as string | undefined;
  // It may have been deleted together with those around it.
  while (parent && !folders.get(parent)) parent = folders.history(parent)[0]?.doc['parent'] as string | undefined;
  for (const [name, place] of Object.entries(PLACES)) {
    const collection = database.collection(name);
    const content = collection.find({ [place]: folder._id }, folder._tenantRef);
    const moved = content.map(({ [place]: _folder, ...record }) => ({ ...record, ...(parent && { [place]: parent }) }));
    if (moved.length) await collection.put(moved, { userId: by.userId, operation: 'moveUp' });
  }
}

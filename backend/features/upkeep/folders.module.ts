/** When a folder is deleted, what lay in it moves up into the folder around it: nobody would find it otherwise. */
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Change } from '../../backend';
import { changeEach } from '../../records/change-each';
import { placesAbove } from '../../rights/places';

/**
 * The field of each collection that names the folder in which a record lies.
 */
const PLACES = { folders: 'parent', files: 'folder' };

export const foldersModule: BackendModule = {
  name: 'folders',
  start({ database }) {
    // Only a deletion has a record before and none after.
    database.onChange('folders', ({ before, after, by }) => (before && !after ? moveUp(database, before, by) : undefined));
  },
};

async function moveUp(database: Backend['database'], folder: EntityBase, by: Change['by']): Promise<void> {
  // Undefined when no folder is left above; the field is then dropped, and the content lies at the
  // top.
  const [parent] = placesAbove(database, 'folders', folder);
  for (const [name, place] of Object.entries(PLACES)) {
    const collection = database.collection(name);
    const content = collection.parts({ [place]: folder._id }, folder._tenantRef);
    // The folder is compared once more for each record, so that only what still lies in the
    // deleted one gets a new place.
    await changeEach(
      collection,
      content,
      { userId: by.userId, operation: 'moveUp' },
      ({ [place]: around, ...record }) => around === folder._id && { ...record, ...(parent && { [place]: parent }) },
    );
  }
}

/** Looks after the files of what people have deleted: see `deleted-files.ts`. */
import type { BackendModule } from '../../backend';
import { every } from '../../work/clocks';
import type { LocalDatabase } from '../../database/database';
import { archiveName } from '../../database/names';
import { FileStore } from '../../media/file-store';
import { otherPlaceOf } from '../tenants/tenant-records';
import { DeletedFiles, noteFilesOf } from './deleted-files';

/**
 * What people say and answer, with photos, films and documents of their own. To-dos have those of their tasks, requests what was asked for.
 */
const SAID = [
  ...['calendarEvents', 'comments', 'feeds', 'feedsComments', 'files'],
  ...['missiondatas', 'missions', 'photos', 'questions', 'questionsAnswers'],
];
/** A look through years of work may take long. The next one waits so many times as long. */
const REST = 10;

export const deletedFilesModule = (database: LocalDatabase): BackendModule => ({
  name: 'deleted files',
  start(backend) {
    for (const name of SAID.flatMap((base) => [base, archiveName(base)])) {
      database.onChange(name, ({ before, after, by }) => {
        // What went into the archive, or came back from there, still names its files. With a company all its files go.
        if (!before || after || by.isSilent || database.collection(otherPlaceOf(name)).get(before._id)) return undefined;
        return noteFilesOf(backend, String(before._tenantRef), before);
      });
    }
    const files = new DeletedFiles(database, new FileStore(backend.settings.dataDir));
    let next = 0;
    every(backend, 'deletedFiles', async () => {
      const start = Date.now();
      if (start < next) return;
      await files.look(start);
      next = Date.now() + REST * (Date.now() - start);
    });
  },
});

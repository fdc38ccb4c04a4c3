/** What people say and do about a record goes with it: comments, their answers, and who liked them would hang in the air. */
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Change } from '../backend';
import { archiveName } from '../database/names';
import { recordsAbout } from '../rights/subjects';

/** What people talk about, and what they say. */
const TALKED_ABOUT = ['calendarEvents', 'comments', 'feeds', 'feedsComments', 'questions', 'questionsAnswers'];

export const commentsModule: BackendModule = {
  name: 'comments',
  start({ database }) {
    for (const name of TALKED_ABOUT) {
      database.onChange(name, ({ before, after, by }) => {
        // Out of the archive it comes back with everything.
        if (!before || after || database.collection(archiveName(name)).get(before._id)) return undefined;
        return clearAfter(database, name, before, by);
      });
    }
  },
};

async function clearAfter(database: Backend['database'], name: string, record: EntityBase, by: Change['by']): Promise<void> {
  const origin = { userId: by.userId, operation: 'deleteComment' };
  const answers = name === 'comments' ? database.collection(name).find({ parentRef: record._id }, record._tenantRef) : [];
  const gone = [...recordsAbout(database, name, record), [name, answers.map(({ _id }) => _id)] as const];
  for (const [collection, ids] of gone) if (ids.length) await database.collection(collection).delete([...ids], origin);
}

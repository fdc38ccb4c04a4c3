/**
 * Whoever looks at a record sees at once what others write about it. When it is deleted, what people have said and done about it is deleted,
 * too: comments, their answers, and likes.
 */
import { COMMENTS_CHANNEL, type CommentLiveMessage } from '@contract/realtime';
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Change } from '../../backend';
import { archiveName } from '../../database/names';
import { recordsAbout } from '../../rights/subjects';
import { BY_PEOPLE } from '../missions/todo-ends.module';

/** The collections that people comment on or like. */
const TALKED_ABOUT = ['calendarEvents', 'comments', 'feeds', 'feedsComments', 'questions', 'questionsAnswers'];

export const commentsModule: BackendModule = {
  name: 'comments',
  start({ database, realtime }) {
    for (const name of ['comments', 'feedsComments']) {
      database.onChange(name, ({ after, by }) => {
        if (!after || !BY_PEOPLE.includes(by.operation ?? '')) return;
        const { _id: id, _tenantRef, entityRef, entityType, feedRef } = after;
        const subject = name === 'comments' ? `${String(entityRef)}_${String(entityType)}` : `${String(feedRef)}_feeds`;
        const message: CommentLiveMessage = { type: 'update', id, senderId: by.userId ?? '' };
        realtime.publish(String(_tenantRef), COMMENTS_CHANNEL + subject, message);
      });
    }
    for (const name of TALKED_ABOUT) {
      database.onChange(name, ({ before, after, by }) => {
        // A record that went into the archive may come back, and finds everything as it was.
        if (!before || after || database.collection(archiveName(name)).get(before._id)) return undefined;
        return clearAfter(database, name, before, by);
      });
    }
  },
};

async function clearAfter(database: Backend['database'], name: string, record: EntityBase, by: Change['by']): Promise<void> {
  const origin = { userId: by.userId, operation: 'deleteComment' };
  const answers = name === 'comments' ? database.collection(name).find({ parentRef: record._id }, record._tenantRef) : [];
  const gone = [...(await recordsAbout(database, name, record)), [name, answers.map(({ _id }) => _id)] as const];
  for (const [collection, ids] of gone) if (ids.length) await database.collection(collection).delete([...ids], origin);
}

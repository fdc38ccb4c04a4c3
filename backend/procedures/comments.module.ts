/** Whoever takes a comment back takes the answers to it along, and who liked them: they would hang in the air. */
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Change } from '../backend';

export const commentsModule: BackendModule = {
  name: 'comments',
  start({ database, app }) {
    database.onChange('comments', ({ before, after, by }) => {
      if (before && !after) clearAfter(database, before, by).catch((error: unknown) => app.log.error(error));
    });
  },
};

async function clearAfter(database: Backend['database'], comment: EntityBase, by: Change['by']): Promise<void> {
  const origin = { userId: by.userId, operation: 'deleteComment' };
  const goneWith = async (name: string, where: Record<string, string>): Promise<void> => {
    const ids = database
      .collection(name)
      .find(where, comment._tenantRef)
      .map(({ _id }) => _id);
    if (ids.length) await database.collection(name).delete(ids, origin);
  };
  await goneWith('comments', { parentRef: comment._id });
  await goneWith('activity', { entityName: 'comments', entityRef: comment._id });
}

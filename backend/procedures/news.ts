/** Releases or declines posts that wait, and changes their readers. Nothing is awaited between the check of a post and its change. */
import type { EntityBase } from '@contract/wire';
import type { Backend, Call, ProcedureTable } from '../backend';
import { forbidden, invalid, notFound, Refusal } from '../http/errors';
import { mayRelease } from '../features/news/polls';
import { instantOf, without } from '../query/values';
import { notify } from '../outbox/notify';
import { wordsOf } from '../outbox/post-notices';
import { readTest } from '../rights/rights';
import { checkShape } from '../http/shapes';
import { inTurns, type Work } from '../work/turns';

/** Documents, a survey and a course: most posts bring none, and some a few. */
const MOST_NAMED = 100;

export const procedures = {
  releasePost: async (params, call) => {
    checkShape(params, { id: 'text' });
    checkWaits(params, call);
    const { backend, caller } = call;
    const released = await backend.records.patch(caller, 'feeds', params.id, { validated: true });
    await tellAuthor(call, released, 'YOURPOSTISRELEASED');
    return released;
  },
  declinePost: async (params, call) => {
    checkShape(params, { id: 'text' });
    const post = checkWaits(params, call);
    const { backend, caller } = call;
    await backend.database.collection('feeds').delete([post._id], { userId: caller.userId, operation: 'decline' });
    await tellAuthor(call, post, 'YOURPOSTISDECLINED');
    return true;
  },
  closedToReaders: (params, { backend, caller }) => {
    checkShape(params, { groups: 'texts', records: 'records' });
    const { groups, records } = params;
    if (records.length > MOST_NAMED) throw invalid(`A post names ${MOST_NAMED} records at most`);
    for (const one of records) checkShape(one, { id: 'name', collection: 'name' });
    const known = records.filter(({ id, collection }) => backend.records.get(caller, collection, id));
    return inTurns(closedTo(backend, backend.accounts.usersOfGroups(caller.tenantId, groups), known));
  },
} satisfies ProcedureTable;

async function tellAuthor({ backend, caller }: Call, post: EntityBase, key: string): Promise<void> {
  const text = post['description'] || post['title'] || post['pollTitle'];
  const content = typeof text === 'string' ? wordsOf(text) : '';
  const isThere = backend.database.collection('feeds').get(post._id) !== undefined;
  await notify(backend, {
    tenantId: caller.tenantId,
    userIds: [String(post['userRef'])],
    senderId: caller.userId,
    params: { content },
    notification: {
      title: `%${key}%`,
      body: content,
      useServerTranslations: true,
      excludeSenderFromRecipients: true,
      data: { ...(isThere && { entityType: 'feeds', entityId: post._id }), customIcon: 'feed' },
      pendingBadgePath: 'pendingBadges.activity',
    },
  });
}

function* closedTo(
  { database, accounts }: Backend,
  userIds: string[],
  records: { id: string; collection: string }[],
): Work<string[]> {
  let open = records;
  for (const userId of userIds) {
    if (!open.length) break;
    const reader = accounts.callerOfUser(userId);
    open = open.filter(({ id, collection }) => {
      const record = database.collection(collection).get(id);
      return !record || !reader || readTest(database, reader, collection)(record);
    });
    yield;
  }
  return without(records, open).map(({ id }) => id);
}

function checkWaits({ id, read }: { id: string; read?: unknown }, { backend, caller }: Call): EntityBase {
  if (!mayRelease(caller)) throw forbidden('Others release posts');
  const post = backend.records.get(caller, 'feeds', id);
  if (!post) throw notFound('This post does not exist any more');
  if (post['validated'] !== false) throw new Refusal(409, 'POSTISDECIDED', 'Somebody else has decided about this post');
  if (read !== undefined && instantOf(read) !== instantOf(post._lmt))
    throw new Refusal(409, 'POSTHASCHANGED', 'Its author has changed this post');
  return post;
}

/** Releases or declines posts that wait, and changes their readers. Nothing is awaited between the check of a post and its change. */
import { POSTED } from '@contract/notifications';
import type { EntityBase } from '@contract/wire';
import type { Backend, Call, ProcedureTable } from '../backend';
import { forbidden, invalid, notFound, Refusal } from '../http/errors';
import { mayRelease } from '../features/news/polls';
import { dayOf } from '../features/news/post-day';
import { isObject } from '../query/paths';
import { instantOf, textsIn, without } from '../query/values';
import { notify } from '../outbox/notify';
import { sendFrom } from '../outbox/notifications.module';
import { NAMED, wordsOf } from '../outbox/post-notices';
import { storedAs } from '../rights/places';
import { readTest } from '../rights/rights';
import { checkShape } from '../http/shapes';
import { inTurns, type Work } from '../work/turns';

/** Documents, a survey and a course: most posts bring none, and some a few. */
const MOST_NAMED = 100;

export const procedures = {
  // A repeated call by the one who released the post returns it without telling anybody again.
  // Otherwise the post is checked, changed, and only then announced, so a refused release tells
  // nobody.
  releasePost: async (params, call) => {
    const { backend, caller } = call;
    const known = backend.records.get(caller, 'feeds', params.id);
    // The answer to his decision got lost.
    if (known?.['validated'] === true && known['validatedByRef'] === caller.userId && mayRelease(caller)) return known;
    // Kept as it was before the patch: a `validatedByRef` in it means that somebody has released
    // the post before, and `tellReaders` then leaves out the group.
    const waiting = checkWaits(params, call);
    const released = await backend.records.patch(caller, 'feeds', params.id, { validated: true });
    await tellAuthor(call, released, 'YOURPOSTISRELEASED');
    await tellReaders(call, released, waiting['validatedByRef'] !== undefined);
    return released;
  },
  // The post is deleted before its author hears of it, so `tellAuthor` works with the copy that
  // `checkWaits` returned.
  declinePost: async (params, call) => {
    const post = checkWaits(params, call);
    const { backend, caller } = call;
    await backend.database.collection('feeds').delete([post._id], { userId: caller.userId, operation: 'decline' });
    await tellAuthor(call, post, 'YOURPOSTISDECLINED');
    return true;
  },
  closedToReaders: (params, { backend, caller }) => {
    const { groups, records } = params;
    // 100 records pass and 101 are refused, before any of them is looked up.
    if (records.length > MOST_NAMED) throw invalid(`A post names ${MOST_NAMED} records at most`);
    for (const one of records) checkShape(one, { id: 'name', collection: 'name' });
    // Records that the caller can't get himself are left out without a word, so the answer does
    // not tell him that they exist.
    const known = records.filter(({ id, collection }) => backend.records.get(caller, collection, id));
    return inTurns(closedTo(backend, caller.tenantId, backend.accounts.usersOfGroups(caller.tenantId, groups), known));
  },
} satisfies ProcedureTable;

/** Readers of a post that was only changed since its first release know of it: then only those hear of it whom it names. */
async function tellReaders({ backend, caller }: Call, post: EntityBase, isKnown: boolean): Promise<void> {
  // Two notices can go out: one to the groups of the post, on its first release only, and one to
  // the people it mentions. Somebody who is both is handed to both calls. They are dated by
  // `dayOf(post)`, not by the moment of the release.
  const { database, accounts } = backend;
  // Mentions that are no list count as none, and entries that are no objects are skipped.
  const named = Array.isArray(post['mentions']) ? post['mentions'].filter(isObject).map(({ id }) => id) : [];
  const author = storedAs(database, 'user', String(post['userRef']));
  const tell = (userIds: string[], title: string, customMessage: string): Promise<unknown> =>
    sendFrom(
      backend,
      caller,
      userIds,
      {
        title,
        body: `%${customMessage}%`,
        useServerTranslations: true,
        important: customMessage === NAMED,
        scheduledDate: new Date(dayOf(post)),
        excludeSenderFromRecipients: true,
        pendingBadgePath: 'pendingBadges.activity',
        data: {
          entityType: 'feeds',
          entityId: post._id,
          // Open calendars of the invited people read their events again.
          ...(post['eventRef'] !== undefined && { additionalTypes: ['calendarEvents'] }),
          customMessage,
          customCssClass: 'media',
          customParams: {},
          maxLength: 100,
          replaceContent: customMessage === POSTED,
          sender_photo: author?.['imageData'] ?? null,
        },
      },
      {},
    );
  if (!isKnown) await tell(accounts.usersOfGroups(caller.tenantId, textsIn(post['group'])), `%${POSTED}%`, POSTED);
  await tell(textsIn(named), '%ZUVEXAFEED%', NAMED);
}

/**
 * Tells the author of either decision; `key` names the text for the title.
 */
async function tellAuthor({ backend, caller }: Call, post: EntityBase, key: string): Promise<void> {
  // The first text that is not empty wins: an empty description and the title `Sale` give `Sale`.
  // With none of them the content is empty.
  const text = post['description'] || post['title'] || post['pollTitle'];
  const content = typeof text === 'string' ? wordsOf(text) : '';
  // A declined post is deleted by now, so its notice carries no `entityId` that would lead
  // nowhere. After a release the post is there and the id goes along.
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
      data: { entityType: 'feeds', ...(isThere && { entityId: post._id }), customIcon: 'feed' },
      pendingBadgePath: 'pendingBadges.activity',
    },
  });
}

/**
 * Finds the records that at least one of the users can't read. `open` holds those that all users
 * so far can read, and what has dropped out of it is the answer. With `list` and `plan` and a
 * reader who may only read `plan`, `open` shrinks to `plan` and the result is `['list']`. Without
 * users nothing is closed.
 */
function* closedTo(
  { database, accounts }: Backend,
  tenantId: string,
  userIds: string[],
  records: { id: string; collection: string }[],
): Work<string[]> {
  let open = records;
  for (const userId of userIds) {
    // Once no record is left open, further readers can't change the answer.
    if (!open.length) break;
    const reader = accounts.callerOfUser(userId, tenantId);
    open = open.filter(({ id, collection }) => {
      const record = database.collection(collection).get(id);
      // A record that is gone, or a user for whom there is no caller, closes nothing.
      return !record || !reader || readTest(database, reader, collection)(record);
    });
    // Other work may run between two readers, which is why records are fetched anew for each of
    // them.
    yield;
  }
  return without(records, open).map(({ id }) => id);
}

/**
 * Returns the post if the caller may decide about it now, and throws otherwise. The right is
 * checked first, so others don't learn whether the post exists.
 */
function checkWaits({ id, read }: { id: string; read?: unknown }, { backend, caller }: Call): EntityBase {
  if (!mayRelease(caller)) throw forbidden('Others release posts');
  const post = backend.records.get(caller, 'feeds', id);
  if (!post) throw notFound('This post does not exist any more');
  // Only an explicit `false` waits: a post without `validated` counts as decided.
  if (post['validated'] !== false) throw new Refusal(409, 'POSTISDECIDED', 'Somebody else has decided about this post');
  // `read` is the change time of the version that the caller had before him. If the post has
  // changed since, his decision is refused; without `read` this check is skipped.
  if (read !== undefined && instantOf(read) !== instantOf(post._lmt))
    throw new Refusal(409, 'POSTHASCHANGED', 'Its author has changed this post');
  return post;
}

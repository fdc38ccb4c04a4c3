/**
 * Tells people of what others write for them: to-dos, tasks, pages to fill in, and comments that name or answer them. This happens when it
 * is stored, so that nobody misses it because the sender's connection breaks. What people may say by themselves goes for this, too.
 */
import type { NotifiedType, PushNotification } from '@contract/notifications';
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Database } from '../backend';
import { BY_PEOPLE } from '../features/missions/todo-ends.module';
import { peopleOfTasks } from '../features/missions/todo-tasks';
import { isObject } from '../query/paths';
import { textsIn, without } from '../query/values';
import { sendFrom } from './notifications.module';

/**
 * Whatever is left once `send` has taken out `userIds` and `params` is passed on as the
 * notification itself.
 */
interface Told extends PushNotification {
  userIds: string[];
  params?: Record<string, unknown>;
}
/**
 * `before` is missing when the record is new; the functions below tell a first write from a later
 * change by that.
 */
interface Written {
  before?: EntityBase;
  after: EntityBase;
  authorId: string;
}

/**
 * These functions may return entries with empty `userIds`, since `send` drops them.
 */
const NOTICES: Record<string, (written: Written, database: Database) => Told[]> = {
  missions: (written) => [...ofTodo(written), ...ofSharing(written)],
  memos: ofTask,
  comments: ofComment,
};

export const recordNoticesModule: BackendModule = {
  name: 'record-notices',
  start(backend) {
    for (const [name, noticesOf] of Object.entries(NOTICES))
      backend.database.onChange(name, async ({ before, after, by }) => {
        const authorId = by.userId ?? '';
        // A deleted record has no `after`, and writes by operations outside `BY_PEOPLE` tell
        // nobody.
        if (!after || !BY_PEOPLE.includes(by.operation ?? '')) return;
        for (const told of noticesOf({ before, after, authorId }, backend.database)) await send(backend, after, authorId, told);
      });
  },
};

/**
 * Sends nothing if the author is no caller in the record's tenant. Texts count as translation keys
 * unless an entry says otherwise, because its own fields are spread after the default.
 */
async function send(
  backend: Backend,
  { _tenantRef }: EntityBase,
  authorId: string,
  { userIds, params, ...notification }: Told,
): Promise<void> {
  const author = backend.accounts.callerOfUser(authorId, _tenantRef);
  if (!author || !userIds.length) return;
  await sendFrom(backend, author, userIds, { useServerTranslations: true, ...notification }, params);
}

/**
 * `countUp` in notify.ts reads this path and adds one to `activity` in each recipient's
 * `pendingBadges`.
 */
const COUNTED = {
  pendingBadgePath: 'pendingBadges.activity',
  notificationOptions: { ios_badgeType: 'Increase', ios_badgeCount: 1 },
};

/**
 * Tells the owner and the people of single tasks once, when the to-do is created unfinished. With
 * a reminder date comes a second, planned entry, which keeps the author among its recipients:
 * whoever writes a to-do for himself gets no first notice, but is reminded.
 */
function ofTodo({ before, after, authorId }: Written): Told[] {
  const { _id, type, status, ownerRef, title, todo } = after;
  if (before || type !== 'todo' || status === 'finished') return [];
  const userIds = [...new Set([...textsIn(ownerRef), ...peopleOfTasks(todo)])];
  const data = { entityType: 'Mission' as const, entityId: _id, iconName: 'mission' };
  const params = { action_plan_name: title };
  const scheduledDate = isObject(todo) ? (todo['reminderdate'] as string | Date | undefined) : undefined;
  const given = { title: '%ZUVEXATODO%', body: '%ACTIONPLANASSIGNEDTOYOU%', important: true, ...COUNTED };
  return [
    { ...given, userIds: without(userIds, [authorId]), data, params },
    ...(scheduledDate ? [{ userIds, title: '%REMINDER%', body: '%{action_plan_name}', scheduledDate, data, params }] : []),
  ];
}

/** Somebody who leads a mission lets others fill in some of its pages. */
function ofSharing({ before, after, authorId }: Written): Told[] {
  // A new mission has no `before`, so `former` is empty and everybody it is shared with counts as
  // new. If the list grows from manager to manager and office, only office is told.
  const [now, former] = [after, before].map((mission) => textsIn(mission?.['sharedWithUsersRef'])) as [string[], string[]];
  const data = { entityType: 'Mission' as const, entityId: after._id, iconName: 'mission' };
  return [{ userIds: without(now, [...former, authorId]), title: String(after['title'] ?? ''), body: '%MISSIONSHARED%', data }];
}

function ofTask({ before, after, authorId }: Written, database: Database): Told[] {
  const data = { entityType: 'Memo' as const, entityId: after._id, sender_photo: photoOf(database, authorId) };
  // Compares groups as sharing does: storing the same group again tells nobody, while somebody
  // taken out and later put back is told anew.
  const userIds = without(textsIn(after['group']), [...textsIn(before?.['group']), authorId]);
  const params = { task_name: after['title'] };
  return [{ userIds, title: '%ZUVEXATASK%', body: '%TASKASSIGNEDTOYOU%', data, params, ...COUNTED }];
}

/**
 * An edit tells those whom it names for the first time. An answer is told just when the comment is
 * created, so `parent` stays undefined for edits.
 */
function ofComment({ before, after, authorId }: Written, database: Database): Told[] {
  const named = without(namedIn(after), [...namedIn(before), authorId]);
  const parent = before ? undefined : database.collection('comments').get(String(after['parentRef']));
  // Leaving out `named` gives somebody who is both named and answered one notice, that of the
  // mention.
  const answered = without(textsIn(parent?.['userRef']), [...named, authorId]);
  const say = (userIds: string[], customMessage: string): Told => ({
    userIds,
    title: '%COMMENTS%',
    body: `%${customMessage}%`,
    important: true,
    data: {
      entityId: String(after['entityRef']),
      entityType: after['entityType'] as NotifiedType,
      entityCommentId: after._id,
      customMessage,
      maxLength: 100,
      sender_photo: photoOf(database, authorId),
    },
    pendingBadgePath: 'pendingBadges.activity',
  });
  return [say(named, 'MENTIONEDYOUINCOMMENT'), say(answered, 'ANSWEREDYOURCOMMENT')];
}

/**
 * A mention gives its person by `id` or, without one, by the `_id` of a nested `user`. Entries
 * that are no objects are passed over.
 */
function namedIn(comment: EntityBase | undefined): string[] {
  const mentions = Array.isArray(comment?.['mentions']) ? comment['mentions'].filter(isObject) : [];
  return textsIn(mentions.map(({ id, user }) => id ?? (isObject(user) ? user['_id'] : undefined)));
}

const photoOf = (database: Database, userId: string): unknown => database.collection('user').get(userId)?.['imageData'] ?? null;

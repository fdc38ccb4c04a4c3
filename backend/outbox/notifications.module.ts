/** Notifications to chosen people, at once or at their time. */
import { type NotificationAnswer, POSTED, type PushNotification } from '@contract/notifications';
import { serviceRoutes } from '@contract/routes';
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Caller } from '../backend';
import { stableId } from '../database/ids';
import { every, forEach } from '../work/clocks';
import { shortText } from '../work/short-text';
import { sizeOf } from '../work/size-limits';
import { invalid } from '../http/errors';
import { checkShape } from '../http/shapes';
import { mayRelease } from '../features/news/polls';
import { allowed } from './free-words';
import { notify, type Notice } from './notify';
import { asItIsNow, dayOfNotice, isOfWork, isOut, toReaders } from './post-notices';

const SCHEDULED = 'scheduledNotifications';
/** The most letters of a title or text, and of a parameter in them. */
const [LONGEST, LONGEST_PARAM] = [20_000, 1_000];
const MODES = ['notification', 'email', 'all'];

export const notificationsModule: BackendModule = {
  name: 'notifications',
  start(backend) {
    backend.serve(serviceRoutes.sendTargetedNotification, (body, { caller }) => {
      checkShape(body, { userIds: 'texts', notification: 'record', params: 'record?' });
      return sendAsked(backend, caller, body.userIds, body.notification, body.params);
    });
    every(backend, 'notifications', () => sendDue(backend));
  },
};

/** What else the data of a notification may hold. Pages find their way by it, and break where a value is of another kind. */
const DATA = {
  entityType: 'text?', entityId: 'text?', entityCommentId: 'text?', type: 'text?', channel: 'text?', customMessage: 'text?', customParams: 'record?',
  title: 'text?', body: 'text?', iconName: 'text?', customIcon: 'text?', customCssClass: 'text?', rightMediaSrc: 'text?', maxLength: 'number?',
  ignoreIds: 'texts?', additionalTypes: 'texts?', options: 'record?',
} as const; // prettier-ignore

/** The notification as somebody has asked for it, without the fields that only the backend sets. */
export function contentOf(given: PushNotification): PushNotification {
  const shape = {
    title: 'text?',
    body: 'text?',
    data: 'record?',
    pendingBadgePath: 'text?',
    notificationOptions: 'record?',
  } as const;
  checkShape(given, shape);
  checkShape(given.data ?? {}, DATA);
  if (!MODES.includes(given.mode ?? 'notification')) throw invalid('"mode" is "notification", "email" or "all"');
  const { mode, title, body, data, pendingBadgePath, notificationOptions } = given;
  const flags = {
    useServerTranslations: given.useServerTranslations === true,
    important: given.important === true,
    excludeSenderFromRecipients: given.excludeSenderFromRecipients === true,
  };
  return { mode, title, body, data, pendingBadgePath, notificationOptions, ...flags };
}

/** Sends what a client asks for. Older clients also ask for what the backend sends by itself, and nobody is to read that twice. */
export const sendAsked: typeof sendFrom = async (backend, caller, userIds, notification, params) =>
  isSentAnyway(backend, caller, notification)
    ? { pushRecipients: 0, mailRecipients: 0 }
    : sendFrom(backend, caller, userIds, notification, params);

/** New tasks and to-dos, steps and ends of missions, people whom a comment names or answers, and posts that somebody else releases. */
function isSentAnyway({ database }: Backend, caller: Caller, { data }: PushNotification): boolean {
  const { entityType, entityId, iconName, customMessage } = data ?? {};
  const post = customMessage === POSTED && database.collection('feeds').get(String(entityId));
  // Whoever opens an event to more groups tells these of its post.
  if (post) return !post['eventRef'] && post['userRef'] !== caller.userId && mayRelease(caller);
  const isOfWork = entityType === 'Memo' || (entityType === 'Mission' && iconName === 'mission');
  return isOfWork || ['MENTIONEDYOUINCOMMENT', 'ANSWEREDYOURCOMMENT'].includes(String(customMessage));
}

/** No more of a notice than people read: it may wait for years, and repeat each parameter many times. */
function shortened({ notification, params = {}, ...notice }: Notice): Notice {
  const { title, body } = notification;
  const shorter = (value: unknown): unknown =>
    typeof value === 'string' ? shortText(value, LONGEST_PARAM) : sizeOf(value, LONGEST_PARAM) > LONGEST_PARAM ? '' : value;
  return {
    ...notice,
    notification: { ...notification, title: title && shortText(title, LONGEST), body: body && shortText(body, LONGEST) },
    params: Object.fromEntries(Object.entries(params).map(([name, value]) => [name, shorter(value)])),
  };
}

/** Sends a notification to those of these people whom the sender may see. */
export async function sendFrom(
  backend: Backend,
  caller: Caller,
  userIds: readonly string[],
  notification: PushNotification,
  params: unknown,
): Promise<NotificationAnswer> {
  const { scheduledDate, sendingId } = notification;
  const where = { _id: { inq: [...userIds] } };
  const visible = await backend.records.findInTurns(caller, 'user', { where, fields: ['_id'] });
  const asked = {
    ...(sendingId && { _id: stableId('notice', caller.userId, String(sendingId)) }),
    tenantId: caller.tenantId,
    userIds: visible.map((user) => user._id),
    notification: contentOf(notification),
    params: (params ?? {}) as Record<string, unknown>,
    senderId: caller.userId,
  };
  const notice = shortened(allowed(backend, caller, asked));
  const { length: count } = notice.userIds;
  const { mode } = notice.notification;
  const answer = {
    pushRecipients: mode === 'email' ? 0 : count,
    mailRecipients: mode === 'email' || mode === 'all' ? count : 0,
  };
  if (notice._id && backend.database.collection('notifications').get(notice._id)) return answer;
  const due = scheduledDate ? new Date(scheduledDate) : undefined;
  if (!due || !(due.getTime() > Date.now())) return notify(backend, toReaders(backend, notice));
  await backend.database.collection(SCHEDULED).put([{ _id: notice._id, notice, due }]);
  return answer;
}

async function sendDue(backend: Backend): Promise<void> {
  const scheduled = backend.database.collection(SCHEDULED);
  const isDue = (entry: EntityBase): boolean =>
    (entry['due'] as Date).getTime() <= Date.now() || isOut(backend, entry['notice'] as Notice);
  await forEach(backend, scheduled.all().filter(isDue), async (entry) => {
    // Removed just before it is sent: a restart in between loses this one, and sends none to everybody twice.
    await scheduled.delete([entry._id]);
    const planned = entry['notice'] as Notice;
    // Whoever was removed since then, or may no longer write to people as he likes, does not do so by what he has planned.
    const sender = backend.accounts.callerOfUser(planned.senderId ?? '', planned.tenantId);
    const notice = isOfWork(planned) ? planned : sender && allowed(backend, sender, planned);
    const day = notice ? dayOfNotice(backend, notice) : 'gone';
    if (!notice || day === 'gone') return;
    if (day > Date.now()) await scheduled.put([{ notice, due: new Date(day) }]);
    else await notify(backend, asItIsNow(backend, notice));
  });
}

/** Sends a notification to each person in his own language, as a push, a mail or both. */
import { randomUUID } from 'node:crypto';
import {
  MUTED_CHAT,
  type NotificationAnswer,
  pushChannel,
  type PushNotification,
  type ReceivedPush,
} from '@contract/notifications';
import type { EntityBase } from '@contract/wire';
import type { Backend } from '../backend';
import { stableId } from '../database/ids';
import { ownAddress } from '../media/addresses';
import { isObject } from '../query/paths';
import { sayIn, wordsFor } from './dictionary';
import { mailboxOf } from './mail-address';

export interface Notice {
  /** A notice that is sent anew takes the place of the one with the same id. */
  _id?: string;
  tenantId: string;
  userIds: readonly string[];
  notification: PushNotification;
  /** Parameters for the texts. */
  params?: Record<string, unknown>;
  senderId?: string;
}

export async function notify(backend: Backend, notice: Notice): Promise<NotificationAnswer> {
  const { notification, tenantId, senderId } = notice;
  const users = backend.database.collection('user');
  const recipients = [...new Set(notice.userIds)]
    .filter((id) => !(notification.excludeSenderFromRecipients && id === senderId))
    .map((id) => users.get(id))
    .filter((user): user is EntityBase => user?._tenantRef === tenantId);
  const mode = notification.mode ?? 'notification';
  if (!recipients.length) return { pushRecipients: 0, mailRecipients: 0 };
  // Many people in stores have no address of their own.
  const mailed = mode === 'notification' ? [] : recipients.filter(mailboxOf);
  if (mode !== 'email') await push(backend, notice, recipients);
  if (mailed.length) await mail(backend, notice, mailed);
  return {
    pushRecipients: mode === 'email' ? 0 : recipients.length,
    mailRecipients: mailed.length,
  };
}

/** So many people share a notification: whoever opens his inbox does not read for each line who else in a large company has got it. */
const TOGETHER = 200;

async function push(backend: Backend, notice: Notice, recipients: EntityBase[]): Promise<void> {
  const { notification, tenantId, params, senderId } = notice;
  const ids = recipients.map((user) => user._id);
  const chat = chatOf(notification);
  const rowFor = (r: string[], part: number) => ({
    ...notification,
    // An id from outside would put this notification in the place of another one.
    _id: notice._id && part ? stableId(notice._id, part) : notice._id,
    params,
    senderRef: senderId,
    _tenantRef: tenantId,
    _acl: { groups: { r, w: [] }, creator: senderId ?? null },
  });
  // Notifications of chats are not kept: people read the chat itself, and a day of it would bury the inbox. Others
  // need no history, as none is ever changed.
  const keptFor = new Map<string, string>();
  // The first part comes last: by it, a second try is told from one that was interrupted, and has not reached everybody.
  for (let part = chat ? 0 : Math.ceil(ids.length / TOGETHER); part-- > 0;) {
    const some = ids.slice(part * TOGETHER, (part + 1) * TOGETHER);
    const by = { operation: 'push', isSilent: true };
    const [kept] = await backend.database.collection('notifications').put([rowFor(some, part)], by);
    for (const id of some) keptFor.set(id, kept!._id);
  }
  const unkept = randomUUID();
  await countUp(backend, ids, notification.pendingBadgePath);
  const listeners = chat ? recipients.filter((user) => !hasMuted(user, chat)) : recipients;
  for (const [{ title, body }, group] of byText(backend, notice, listeners)) {
    const message: Omit<ReceivedPush, '_id'> = { title, body, data: notification.data ?? {} };
    for (const user of group)
      backend.realtime.publish(tenantId, pushChannel(user._id), { _id: keptFor.get(user._id) ?? unkept, ...message });
    await backend.outbox.send({
      kind: 'push',
      to: group.map(addressOf),
      subject: title,
      content: { ...notification, title, body },
      links: [],
    });
  }
}

/** The channel of the chat that a notification tells of. */
function chatOf({ data = {} }: PushNotification): string | undefined {
  if (data.entityType === 'chats') return String(data['channel']);
  return data.entityType === 'channels' ? String(data.entityId) : undefined;
}

function hasMuted(user: EntityBase, chat: string): boolean {
  const settings = user['notificationSettings'];
  const muted: unknown = isObject(settings) ? settings['muteList'] : undefined;
  return Array.isArray(muted) && muted.some((entry) => isObject(entry) && entry['type'] === MUTED_CHAT && entry['id'] === chat);
}

/** The kinds of records that a link can open, as links name them. */
const LINKED: Partial<Record<string, string>> = {
  Mission: 'mission',
  missions: 'mission',
  missiondescriptions: 'campaign',
  plans: 'plan',
  feeds: 'feed',
  questions: 'question',
};

async function mail(backend: Backend, notice: Notice, recipients: EntityBase[]): Promise<void> {
  const { tenantId, notification } = notice;
  const { entityType = '', entityId } = notification.data ?? {};
  const mode = LINKED[entityType];
  const link = mode && entityId && ownAddress(`?${new URLSearchParams({ mode, id: entityId }).toString()}`);
  for (const [{ title, body, action }, group] of byText(backend, notice, recipients, link && '%ZUVEXAOPEN%')) {
    const content = { title, body, ...(link && { actionURL: link, actionText: action }) };
    await backend.outbox.send({
      kind: 'mail',
      to: group.map(addressOf),
      subject: title,
      content,
      links: link ? [link] : [],
      tenantId,
    });
  }
}

const addressOf = (user: EntityBase) => mailboxOf(user) ?? String(user['username'] ?? user._id);

/** Groups the recipients by the words that they read, so that each group gets one message. */
function byText(backend: Backend, { notification, params = {}, tenantId }: Notice, recipients: EntityBase[], button = '') {
  const { title = '', body = '', useServerTranslations: isTranslated } = notification;
  const groups = new Map<string, [words: Record<'title' | 'body' | 'action', string>, people: EntityBase[]]>();
  const languageOf = (user: EntityBase) => String(user['language'] ?? 'en');
  for (const language of new Set(recipients.map(languageOf))) {
    const people = recipients.filter((user) => languageOf(user) === language);
    const translate = wordsFor(backend, tenantId, language);
    const say = isTranslated ? (text: string) => translate(text, params) : sayIn(backend.database, tenantId, language);
    const words = { title: say(title), body: say(body), action: translate(button) };
    const key = JSON.stringify(words);
    groups.set(key, [words, [...(groups.get(key)?.[1] ?? []), ...people]]);
  }
  return [...groups.values()];
}

/** Written without a row of history: nobody has changed the person, and a chat adds one for each message and reader. */
const COUNTING = { operation: 'push', isSilent: true };
/** So many people are counted up before others are answered. */
const AT_ONCE = 200;

/** Adds one to a counter of each user, such as "pendingBadges.activity" or "pendingBadges.courses.ongoing". */
async function countUp(backend: Backend, userIds: string[], path: string | undefined): Promise<void> {
  const [, badge, part] = /^pendingBadges\.(_?[a-z]+)(?:\.([a-z]+))?$/i.exec(path ?? '') ?? [];
  if (!badge || badge in {} || (part && part in {})) return;
  const users = backend.database.collection('user');
  const increase = (user: EntityBase): EntityBase => {
    const badges = (user['pendingBadges'] ?? {}) as Record<string, unknown>;
    const before = badges[badge];
    const parts = (typeof before === 'object' && before !== null ? before : {}) as Record<string, unknown>;
    const after = part ? { ...parts, [part]: Number(parts[part] ?? 0) + 1 } : Number(before ?? 0) + 1;
    return { ...user, pendingBadges: { ...badges, [badge]: after } };
  };
  // The users may have changed since they were found.
  for (let at = 0; at < userIds.length; at += AT_ONCE)
    await users.put(
      userIds.slice(at, at + AT_ONCE).flatMap((id) => users.get(id) ?? []).map(increase), // prettier-ignore
      COUNTING,
    );
}

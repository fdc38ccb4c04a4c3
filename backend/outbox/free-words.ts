/**
 * Features tell people what has happened: each in its own words, about a record, and mostly to a few. Whoever writes to others
 * as he likes, to many of them or by mail, needs the right to.
 */
import type { PushNotification } from '@contract/notifications';
import { hasPermission } from '@contract/permissions';
import type { Backend, Caller } from '../backend';
import { forbidden } from '../errors';
import { isMember } from '../rights/chats';
import { mayWrite, readTest } from '../rights/rights';

const MOST_TOLD = 100;
const WORDS_BY_KEY = /^%[A-Z\d_]+%$/;
/** What is written for many, by the kind that its notification names. */
// prettier-ignore
const WRITTEN_FOR_MANY: Record<string, string> = {
  feed: 'feeds', feeds: 'feeds', broadcast: 'broadcasts', calendarevents: 'calendarEvents', plans: 'plans', questions: 'questions',
  missiondescriptions: 'missiondescriptions',
};

const isByKey = (text: string | undefined): boolean => !text || WORDS_BY_KEY.test(text);

/** The notification as this sender may send it, and to whom. */
export function allowed(
  backend: Backend,
  caller: Caller,
  userIds: string[],
  notification: PushNotification,
): { userIds: string[]; notification: PushNotification } {
  const { title, body, data = {} } = notification;
  const isFree = !isByKey(title) || !isByKey(body);
  if (!isFree || caller.isAdmin || hasPermission(caller.roles, 'canNotifyUsers')) return { userIds, notification };
  if (!data.entityType || !data.entityId) throw forbidden('Others write to people as they like');
  const readers = readersOf(backend, caller, userIds, data);
  if (!readers && userIds.length > MOST_TOLD) throw forbidden('Others write to so many people');
  return { userIds: readers ?? userIds, notification: { ...notification, mode: 'notification' } };
}

/** Of what the sender may change, and of a team's chat that he is in, all may hear who read it. Undefined for everything else. */
function readersOf(
  { database, accounts }: Backend,
  caller: Caller,
  userIds: string[],
  { entityType, entityId, channel }: NonNullable<PushNotification['data']>,
): string[] | undefined {
  if (entityType === 'channels' || entityType === 'chats') {
    const [chat] = database
      .collection('channels')
      .find({ channel: entityType === 'chats' ? channel : entityId }, caller.tenantId);
    return isMember(chat, caller.userId) ? userIds.filter((id) => isMember(chat, id)) : undefined;
  }
  const collection = WRITTEN_FOR_MANY[String(entityType).toLowerCase()] ?? '';
  const record = collection ? database.collection(collection).get(String(entityId)) : undefined;
  if (!record || !mayWrite(database, caller, collection, record)) return undefined;
  return userIds.filter((id) => {
    const reader = accounts.callerOfUser(id);
    return reader !== undefined && readTest(database, reader, collection)(record);
  });
}

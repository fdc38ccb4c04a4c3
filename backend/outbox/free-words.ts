/**
 * Who may tell people something, and in which words. The client tells in the name of its user what has become of a record: those
 * who read it, and mostly a few. Whoever writes to people as he likes, or by mail, needs the right to. Who speaks, the backend says.
 */
import { hasPermission } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import { GENERATED_KEY } from '@design-system/foundation/helpers/conditions/translation-key';
import { userDisplayName } from '@design-system/foundation/helpers/text';
import type { Backend, Caller } from '../backend';
import { forbidden } from '../errors';
import { mayRelease } from '../news/polls';
import { isObject } from '../query/paths';
import { isBetween, isDirectChat, isMember } from '../rights/chats';
import { readTest } from '../rights/rights';
import type { Notice } from './notify';
import { NAMED, POSTED, saying, type ToldOf, toldOf } from './post-notices';

/** So many different people hear somebody's own words within an hour. */
const MOST_TOLD = 100;
const HOUR_MS = 3_600_000;

/** Texts of the client that begin with the name of whoever speaks. */
// prettier-ignore
const SIGNED = [
  POSTED, NAMED, 'MENTIONEDYOUINCOMMENT', 'ANSWEREDYOURCOMMENT', 'MENTIONEDYOUINQUESTION', 'REPLIEDTOYOURCOMMENT',
  'COMMENTEDYOURQUESTION', 'ANSWERLIKED', 'QUESTIONLIKED', 'QUESTIONVERIFIED', 'ANSWERVERIFIED',
];
/** Those that say nothing but what the record says: everybody who reads it may hear them. */
const OF_RECORD = /^%(NEWQUESTION|NEWWIKI|ITSYOURTURN|NEWQUESTIONPUBLISHED|NEWWIKIPUBLISHED|WORKFLOW[A-Z]+NOTIFY)%$/;
const REMINDER = { title: '%EVENTMANAGERNOTIF%', body: '%FEEDREADREMINDER%', useServerTranslations: true };
/** Of these messages of a chat the client shows the title, too. */
const WORDS = ['text', 'texturlpreview'];

/** Keys of forms stand for the words of whoever has made the form. */
const isKey = (text: unknown): boolean => typeof text === 'string' && /^[A-Z\d_]+$/.test(text) && !GENERATED_KEY.test(text);

const may = (caller: Caller, name: Parameters<typeof hasPermission>[1]): boolean =>
  caller.isAdmin || hasPermission(caller.roles, name);

const nameOf = (user: EntityBase | undefined): string => userDisplayName(user as Parameters<typeof userDisplayName>[0]);

/** The notice as this sender may send it, and to whom. */
export function allowed(backend: Backend, caller: Caller, notice: Notice): Notice {
  const { database } = backend;
  const { data = {} } = notice.notification;
  const { entityType, customMessage } = data;
  const found = toldOf(database, data);
  const about = found?.record._tenantRef === caller.tenantId ? found : undefined;
  const post = about?.name === 'feeds' && entityType === 'feeds' ? about.record : undefined;
  const own = database.collection('user').get(caller.userId);
  const isOwn = post?.['userRef'] === caller.userId;
  // Whoever releases a post tells of it in the name of its author.
  const isRelease = post !== undefined && !isOwn && mayRelease(caller) && [POSTED, NAMED].includes(String(customMessage));
  const speaker = isRelease ? database.collection('user').get(String(post['userRef'])) : own;
  const signed = signedBy(speaker, notice);
  const isFree = may(caller, 'canNotifyUsers');
  if (post && customMessage === POSTED) {
    if (!isOwn && !isRelease) throw forbidden('Its author tells of a post');
    return saying(database, post, isFree ? signed : withoutWords(signed));
  }
  if (isFree) return signed;

  const quiet = withoutWords(signed);
  if (isRelease) {
    const words = { title: '%ZUVEXAFEED%', body: `%${NAMED}%`, useServerTranslations: true };
    return { ...quiet, notification: { ...quiet.notification, ...words } };
  }
  if (entityType === 'chats' || entityType === 'channels') return toMembers(backend, caller, quiet, own);
  if ((entityType === 'courses' || entityType === 'plans') && may(caller, 'canSendCourseReminders')) return quiet;
  if (!about) throw forbidden('Others write to people as they like');
  return toThoseConcerned(backend, caller, quiet, about);
}

/** Those who read a record, and those whom it names. */
function toThoseConcerned({ database, accounts }: Backend, caller: Caller, notice: Notice, { name, record }: ToldOf): Notice {
  const text = JSON.stringify(record);
  const isConcerned = (id: string): boolean => {
    const reader = accounts.callerOfUser(id);
    return reader !== undefined && (text.includes(`"${id}"`) || readTest(database, reader, name)(record));
  };
  if (!isConcerned(caller.userId)) throw forbidden('This is the business of others');
  const told = { ...notice, userIds: notice.userIds.filter(isConcerned) };
  const { title = '', body = '', data = {}, ...notification } = told.notification;
  if (OF_RECORD.test(title) && OF_RECORD.test(body)) {
    const store = database.collection('locations').get(String(record['locationRef']));
    const picture = data['rightMediaSrc'];
    const rightMediaSrc = picture && text.includes(JSON.stringify(picture)) ? picture : null;
    return {
      ...told,
      params: { missionName: record['title'], storeName: store?.['title'] ?? '' },
      notification: { ...notification, title, body, data: { ...data, rightMediaSrc }, notificationOptions: undefined },
    };
  }
  if (mayRelease(caller) || mayTell(caller.userId, told.userIds)) {
    return withName(database.collection('user').get(caller.userId), told);
  }
  const isReminder = Array.isArray(data['additionalTypes']) && data['additionalTypes'].includes('reminder');
  if (!isReminder || record['userRef'] !== caller.userId) throw forbidden('Others write to so many people');
  return { ...told, notification: { ...told.notification, ...REMINDER } };
}

/** The name and the picture of whoever speaks are those of the record, whatever the request says. */
function signedBy(speaker: EntityBase | undefined, notice: Notice): Notice {
  const { notification, params = {} } = notice;
  const name = nameOf(speaker);
  const names: Record<string, unknown> = { user: name, user_fullname: name, user_firstname: speaker?.['firstName'] || name };
  const sign = (given: Record<string, unknown>) =>
    Object.fromEntries(Object.entries(given).map(([field, value]) => [field, names[field] ?? value]));
  const { data = {} } = notification;
  const signed = {
    ...data,
    ...(isObject(data['customParams']) && { customParams: sign(data['customParams']) }),
    ...(data['sender_photo'] ? { sender_photo: speaker?.['imageData'] ?? null } : {}),
  };
  return { ...notice, params: sign(params), notification: { ...notification, data: signed } };
}

/** A push whose data lead somewhere, and say nothing themselves. */
function withoutWords(notice: Notice): Notice {
  const { data = {}, ...notification } = notice.notification;
  const { title: _, body: __, url: ___, customMessage, ...facts } = data;
  const isNotice = data.entityType === 'chats' ? isKey(customMessage) : SIGNED.includes(String(customMessage));
  const kept = { ...facts, ...(isNotice && { customMessage }) };
  return { ...notice, notification: { ...notification, mode: 'notification', data: kept } };
}

/** Words that do not say whose they are begin with the name. */
function withName(speaker: EntityBase | undefined, notice: Notice): Notice {
  const { body = '' } = notice.notification;
  const name = nameOf(speaker);
  if (body.startsWith(name) || SIGNED.includes(body.replaceAll('%', ''))) return notice;
  return { ...notice, notification: { ...notice.notification, body: [name, body].filter(Boolean).join(': ') } };
}

/** What is said in a chat reaches its people. */
function toMembers({ database }: Backend, caller: Caller, notice: Notice, speaker: EntityBase | undefined): Notice {
  const { entityType, entityId, channel, type, customMessage } = notice.notification.data ?? {};
  const name = String(entityType === 'chats' ? channel : entityId);
  const [team] = database.collection('channels').find({ channel: name }, caller.tenantId);
  const isIn = (id: string): boolean => (isDirectChat(name) ? isBetween(name, id) : isMember(team, id));
  // Who is called hears of it in a channel of his own.
  const isCall = type === 'videocall' && notice.userIds.every((id) => id === name);
  if (!isCall && !isIn(caller.userId)) throw forbidden('Others write in this chat');
  const told = isCall ? notice : { ...notice, userIds: notice.userIds.filter(isIn) };
  // Who comes and goes stands there in words of the client.
  if (customMessage) return told;
  if (entityType === 'channels' || !WORDS.includes(String(type))) return withName(speaker, told);
  const title = [team?.['name'], nameOf(speaker)].filter(Boolean).join(' - ');
  return { ...told, notification: { ...told.notification, title } };
}

/** Who has heard whom since then. */
const heard = { since: 0, by: new Map<string, Set<string>>() };

function mayTell(senderId: string, userIds: readonly string[]): boolean {
  if (Date.now() - heard.since > HOUR_MS) {
    heard.since = Date.now();
    heard.by.clear();
  }
  const people = new Set([...(heard.by.get(senderId) ?? []), ...userIds]);
  if (people.size > MOST_TOLD) return false;
  heard.by.set(senderId, people);
  return true;
}

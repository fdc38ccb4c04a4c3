/**
 * Who may notify whom, and in which words. In the name of its user, the client tells the readers of a record what has become of it, and
 * mostly only a few of them. To write to people in words of one's own, or by mail, takes a permission. The sender's name is always set
 * here.
 */
import { POSTED } from '@contract/notifications';
import { hasPermission } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import { userDisplayName } from '@helpers/text';
import type { Backend, Caller } from '../backend';
import { setterOf } from '../database/setters';
import { forbidden } from '../http/errors';
import { mayRelease } from '../features/news/polls';
import { isObject } from '../query/paths';
import { textsIn } from '../query/values';
import { isBetween, isDirectChat, isMember } from '../rights/chats';
import { storedAs } from '../rights/places';
import { readTest } from '../rights/rights';
import { isOfClient, languageOf, sayIn } from './dictionary';
import type { Notice } from './notify';
import { NAMED, saying, type ToldOf, toldOf } from './post-notices';

/** How many different people a user can notify in his own words within an hour. */
const MOST_TOLD = 100;
const HOUR_MS = 3_600_000;

/** Texts of the client that begin with the name of the sender. */
// prettier-ignore
const SIGNED = [
  POSTED, NAMED, 'MENTIONEDYOUINCOMMENT', 'ANSWEREDYOURCOMMENT', 'MENTIONEDYOUINQUESTION', 'REPLIEDTOYOURCOMMENT',
  'COMMENTEDYOURQUESTION', 'ANSWERLIKED', 'QUESTIONLIKED', 'QUESTIONVERIFIED', 'ANSWERVERIFIED',
  'TASKASSIGNEDTOYOU', 'ACTIONPLANASSIGNEDTOYOU',
];
/** Texts that say no more than the record itself: everybody who reads it may get them. */
const OF_RECORD = /^%(NEWQUESTION|NEWWIKI|ITSYOURTURN|NEWQUESTIONPUBLISHED|NEWWIKIPUBLISHED|WORKFLOW[A-Z]+NOTIFY)%$/;
/** The field that names whoever may remind all readers of such a record. */
const AUTHOR: Partial<Record<string, string>> = { feeds: 'userRef', calendarEvents: 'creatorRef' };
const REMINDER = { title: '%EVENTMANAGERNOTIF%', body: '%FEEDREADREMINDER%', useServerTranslations: true };
/** For these kinds of chat messages the client shows the title, too. */
const WORDS = ['text', 'texturlpreview'];
/** The client's own text that tells the members of a team of its new name. */
const RENAMED = 'RENAMECHANNELNOTIF';
/** Phones cut titles off, and the sender's name stands behind that of the team. */
const LONGEST_TEAM = 40;

const may = (caller: Caller, name: Parameters<typeof hasPermission>[1]): boolean =>
  caller.isAdmin || hasPermission(caller.roles, name);

/** A person's name; for somebody without one, what he signs in with. */
const nameOf = (user: EntityBase | undefined): string =>
  userDisplayName(user as Parameters<typeof userDisplayName>[0]).trim() ||
  String(user?.['email'] || user?.['username'] || user?._id || '');

/** The notification as this sender may send it, and only to those whom he may tell. */
export function allowed(backend: Backend, caller: Caller, notice: Notice): Notice {
  const { database } = backend;
  const { data = {} } = notice.notification;
  const { entityType, customMessage } = data;
  const found = toldOf(database, data);
  const about = found?.record._tenantRef === caller.tenantId ? found : undefined;
  const post = about?.name === 'feeds' && entityType === 'feeds' ? about.record : undefined;
  const own = database.collection('user').get(caller.userId);
  const isOwn = post?.['userRef'] === caller.userId;
  // Whoever releases a post tells people of it in the name of its author.
  const isRelease = post !== undefined && !isOwn && mayRelease(caller) && [POSTED, NAMED].includes(String(customMessage));
  const speaker = isRelease ? storedAs(database, 'user', String(post['userRef'])) : own;
  const isFree = may(caller, 'canNotifyUsers');
  // Somebody may have left the chat since the message was written.
  const userIds = isOfChat(notice) ? notice.userIds.filter(isInChat(backend, notice)) : notice.userIds;
  const signed = signedBy(speaker, { ...notice, userIds });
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
  if (isOfChat(notice)) return asSaidThere(backend, caller, quiet);
  if ((entityType === 'courses' || entityType === 'plans') && may(caller, 'canSendCourseReminders')) return quiet;
  if (!about) throw forbidden('Others write to people as they like');
  return toThoseConcerned(backend, caller, quiet, about);
}

/** Keeps only people who read the record or are named in it. */
function toThoseConcerned(backend: Backend, caller: Caller, notice: Notice, about: ToldOf): Notice {
  const { database, accounts } = backend;
  const { name, record } = about;
  const text = JSON.stringify(record);
  const isConcerned = (id: string): boolean => {
    const reader = accounts.callerOfUser(id, caller.tenantId);
    return reader !== undefined && (text.includes(`"${id}"`) || readTest(database, reader, name)(record));
  };
  if (!isConcerned(caller.userId)) throw forbidden('This is the business of others');
  const told = { ...notice, userIds: notice.userIds.filter(isConcerned) };
  const { title = '', body = '', data = {}, ...notification } = told.notification;
  if (OF_RECORD.test(title) && OF_RECORD.test(body)) {
    const store = database.collection('locations').get(String(record['locationRef']));
    const picture = data['rightMediaSrc'];
    const rightMediaSrc = picture && text.includes(JSON.stringify(picture)) ? picture : null;
    // Open clients show this message in the place of the text.
    const { customMessage: _, customParams: __, ...facts } = data;
    return {
      ...told,
      params: { missionName: record['title'], storeName: store?.['title'] ?? '' },
      notification: { ...notification, title, body, data: { ...facts, rightMediaSrc }, notificationOptions: undefined },
    };
  }
  if (mayReach(caller, told.userIds)) return withName(backend, caller, told, about);
  const { entityType, entityId, additionalTypes, sender_photo, maxLength } = data;
  const isReminder = Array.isArray(additionalTypes) && additionalTypes.includes('reminder');
  const isAuthor = record[AUTHOR[name] ?? ''] === caller.userId;
  // Anybody may name all his colleagues in a record of his own. Only those count with whose groups it is shared.
  const shared = textsIn(record._acl?.groups?.r);
  const userIds = told.userIds.filter((id) =>
    accounts.callerOfUser(id, caller.tenantId)?.groups.some((group) => group !== id && shared.includes(group)),
  );
  if (!isReminder || !isAuthor || !userIds.length) throw forbidden('Others write to so many people');
  const facts = { entityType, entityId, additionalTypes, sender_photo, maxLength };
  return { ...told, userIds, notification: { ...told.notification, ...REMINDER, data: facts } };
}

/** Puts the sender's name and picture into the notification, whatever the request says they are. */
function signedBy(speaker: EntityBase | undefined, notice: Notice): Notice {
  const { notification, params = {} } = notice;
  const name = nameOf(speaker);
  const names: Record<string, unknown> = { user: name, user_fullname: name, user_firstname: speaker?.['firstName'] || name };
  const { data = {} } = notification;
  const { customMessage, customParams } = data;
  const hasParams = isObject(customParams) || SIGNED.includes(String(customMessage));
  const signed = {
    ...data,
    ...(hasParams && { customParams: { ...(customParams as object | undefined), ...names } }),
    ...(data['sender_photo'] ? { sender_photo: speaker?.['imageData'] ?? null } : {}),
  };
  return { ...notice, params: { ...params, ...names }, notification: { ...notification, data: signed } };
}

/** A push that leads to a record, without words in its data and without a mail. */
function withoutWords(notice: Notice): Notice {
  const { data = {}, ...notification } = notice.notification;
  const { title: _, body: __, url: ___, customMessage, ...facts } = data;
  const isNotice = data.entityType === 'chats' ? customMessage === RENAMED : SIGNED.includes(String(customMessage));
  const kept = { ...facts, ...(isNotice && { customMessage }) };
  return { ...notice, notification: { ...notification, mode: 'notification', data: kept } };
}

/** Begins title and text with the sender's name, where they don't name him already or come from somebody else. */
function withName(backend: Backend, caller: Caller, notice: Notice, about?: ToldOf): Notice {
  const { title = '', body = '', useServerTranslations: isTranslated } = notice.notification;
  const name = nameOf(backend.database.collection('user').get(caller.userId));
  const isSigned = isTranslated && SIGNED.some((key) => body === `%${key}%`);
  const isOfOthers = !title || isSaidByOthers(backend, caller, title, about);
  return {
    ...notice,
    notification: {
      ...notice.notification,
      title: isOfOthers ? title : beginningWith(name, title),
      body: isSigned ? body : beginningWith(name, body),
    },
  };
}

/** The text with the name before it, unless it begins with that already. "Léa Martin" is no beginning of "Léa Martinez". */
function beginningWith(name: string, text: string): string {
  const isThere = text.startsWith(name) && !/^[\p{L}\p{N}]/u.test(text.slice(name.length));
  return isThere ? text : [name, text].filter(Boolean).join(': ');
}

/** Whether the title is one of the client's own texts, or a name that somebody else has given the record. */
function isSaidByOthers({ database, settings }: Backend, caller: Caller, title: string, about?: ToldOf): boolean {
  const language = languageOf(database, caller.userId);
  if (isOfClient(title, language, settings.clientDir)) return true;
  const called = about?.record['title'];
  if (!about || typeof called !== 'string') return false;
  const isCalledSo = [called, sayIn(database, caller.tenantId, language)(called)].includes(title);
  return isCalledSo && setterOf(database.collection(about.name), about.record, ['title']) !== caller.userId;
}

const isOfChat = ({ notification: { data = {} } }: Notice): boolean =>
  data.entityType === 'chats' || data.entityType === 'channels';

const teamOf = ({ database }: Backend, tenantId: string, channel: string): EntityBase | undefined =>
  database.collection('channels').find({ channel }, tenantId)[0];

/** Tells who belongs to the chat of a notification. A person who is called is told in his own channel, not in one of both. */
function isInChat(backend: Backend, { tenantId, userIds, notification: { data = {} } }: Notice): (id: string) => boolean {
  const chat = String(data.entityType === 'chats' ? data['channel'] : data.entityId);
  if (data.type === 'videocall' && userIds.every((id) => id === chat)) return () => true;
  if (isDirectChat(chat)) return (id) => isBetween(chat, id);
  const team = teamOf(backend, tenantId, chat);
  return (id) => isMember(team, id);
}

/** What somebody without the permission to write to people says in a chat. */
function asSaidThere(backend: Backend, caller: Caller, told: Notice): Notice {
  const { database } = backend;
  const { data = {} } = told.notification;
  const { entityType, channel, type, customMessage } = data;
  if (!isInChat(backend, told)(caller.userId)) throw forbidden('Others write in this chat');
  if (entityType === 'channels') return withName(backend, caller, told);

  const name = nameOf(database.collection('user').get(caller.userId));
  const group = String(teamOf(backend, caller.tenantId, String(channel))?.['name'] ?? '');
  const shown = group.length > LONGEST_TEAM ? `${group.slice(0, LONGEST_TEAM)}…` : group;
  const title = [shown, name].filter(Boolean).join(' - ');
  if (customMessage === RENAMED) {
    const params = { name, group };
    const words = { title, body: `%${RENAMED}%`, useServerTranslations: true };
    return { ...told, params, notification: { ...told.notification, ...words, data: { ...data, customParams: params } } };
  }
  const { body = '' } = told.notification;
  const said = WORDS.includes(String(type)) ? body : beginningWith(name, body);
  return { ...told, notification: { ...told.notification, title, body: said } };
}

/** Whether somebody may tell these people of something to which he has given its name, such as a task or a board. */
export const mayReach = (caller: Caller, userIds: readonly string[]): boolean =>
  may(caller, 'canNotifyUsers') || mayRelease(caller) || mayTell(caller.userId, userIds);

/** The people whom each sender has notified since this time. */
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

/** Who belongs to a chat. The chat's record names its members, and its channel keeps their messages: both are closed to all others. */
import { isDeepStrictEqual } from 'node:util';
import type { EntityBase } from '@contract/wire';
import { escapeMarkup } from '@helpers/escape-markup';
import { words as wordsOf } from '@helpers/words';
import type { Caller, Database, EntityInput } from '../backend';
import { archiveName } from '../database/names';
import { forbidden, invalid } from '../http/errors';
import { isObject } from '../query/paths';
import type { Entry } from '../records/entry';

const DIRECT = /^[0-9a-f]{24}_[0-9a-f]{24}$/;

export const isDirectChat = (channel: string): boolean => DIRECT.test(channel);
export const isTeamChat = (channel: string): boolean => channel.startsWith('group_');
export const isBetween = (directChat: string, userId: string): boolean => directChat.split('_').includes(userId);

export function membersOf(chat: Partial<EntityBase> | undefined): unknown[] {
  const members = chat?.['usersRef'];
  return Array.isArray(members) ? members : [];
}

/** The channel of a direct chat: it consists of the ids of its two people. */
function directChatOf(chat: Partial<EntityBase>): string | undefined {
  const members = membersOf(chat);
  return members.length === 2 ? [...members].sort().join('_') : undefined;
}

export const isMember = (chat: Partial<EntityBase> | undefined, userId: string): boolean => membersOf(chat).includes(userId);

/** Whether somebody leads a chat: its creator, unless he gave that up, or a member whom administrators have named. */
export function isChatAdministrator(chat: EntityBase | undefined, userId: string): boolean {
  if (!chat || !isMember(chat, userId)) return false;
  const permissions = isObject(chat['channelPermissions']) ? chat['channelPermissions'][userId] : undefined;
  const { roles, blockCreator } = isObject(permissions) ? permissions : {};
  if (chat._acl?.creator === userId) return blockCreator !== true;
  return Array.isArray(roles) && roles.includes('admin');
}

/** The direct chat that these two people have already, even when both begin it at the same moment. */
export function knownDirectChat(database: Database, caller: Caller, { _id, channel }: EntityInput): EntityBase | undefined {
  if (_id !== undefined || typeof channel !== 'string' || !isDirectChat(channel) || !isBetween(channel, caller.userId)) {
    return undefined;
  }
  return database.collection('channel').find({ channel }, caller.tenantId)[0];
}

/** The channel of a chat never changes, and only members let others into the chat, so nobody lets himself in. */
export function guardChat({ database, caller, collectionName, record, before }: Entry): void {
  if (!before) {
    const { channel } = record;
    if (collectionName === 'channels' && (channel === undefined || channel === null)) return;
    // A list that holds the name of a chat would be taken for that name.
    if (typeof channel !== 'string') throw invalid('The name of a channel is a text');
    const isOpen =
      collectionName === 'channel'
        ? isMember(record, caller.userId) && channel === directChatOf(record)
        : isTeamChat(channel) && !isTaken(database, caller, channel);
    if (!isOpen) throw forbidden('This chat belongs to others');
    return;
  }
  record['channel'] = before['channel'];
  keepLastWords({ database, caller, record, before });
  const hasChanged = (field: string) => !isDeepStrictEqual(record[field] ?? undefined, before[field] ?? undefined);
  if (hasChanged('usersRef')) {
    if (collectionName === 'channel') throw invalid('A direct chat has the same two people for ever');
    if (!isMember(before, caller.userId)) throw forbidden('Its members say who is in a chat');
  }
  if (hasChanged('channelPermissions') && !caller.isAdmin && !isChatAdministrator(before, caller.userId)) {
    throw forbidden('Its administrators name others');
  }
}

/** Keeps what lists of chats show as the last message. It must be the caller's own, or nobody's. */
function keepLastWords({ database, caller, record, before }: Pick<Entry, 'database' | 'caller' | 'record' | 'before'>): void {
  const { lastMessage: words, lastMessageSenderId: id } = record as Record<string, unknown>;
  const isSame = words === before?.['lastMessage'] && id === before?.['lastMessageSenderId'];
  if (!id || id === caller.userId || isSame) return;
  const his = database
    .latestMessages(caller.tenantId, String(record['channel']))
    .filter((message) => message['sender_id'] === id);
  if (his.some(({ message }) => lettersOf(message) === lettersOf(escapeMarkup(String(words))))) return;
  const sentAt = timeOf(record['lastMessageDate']);
  const file = his.find(({ type, payload, date_sent: date }) => type && payload && timeOf(date) === sentAt);
  if (!file) return void (record['lastMessageSenderId'] = '');
  // Lists name the kind of a file in the reader's language. Other words would seem to be those of the sender.
  const { type } = file;
  Object.assign(record, { lastMessage: type, lastMessageExtraParams: { ...(record['lastMessageExtraParams'] as object), type } });
}

/** What is read of a text with markup, without its spaces and line breaks. */
const lettersOf = (markup: unknown): string => (typeof markup === 'string' ? wordsOf(markup).replace(/\s/g, '') : '');

const timeOf = (date: unknown): number => new Date(date as string).getTime();

/** Whether a chat has this channel, or had it before it was archived or deleted: its messages would belong to the new one. */
function isTaken(database: Database, { tenantId }: Caller, channel: string): boolean {
  const isThere = (name: string) => database.collection(name).latest({ channel }, tenantId, 1).length > 0;
  return isThere('channels') || isThere(archiveName('channels')) || database.hasMessages(tenantId, channel);
}

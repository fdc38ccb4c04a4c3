/** Whose a chat is. Its record names its members, and its channel keeps what they say: both are closed to all others. */
import { isDeepStrictEqual } from 'node:util';
import type { EntityBase } from '@contract/wire';
import type { Caller, Database, EntityInput } from '../backend';
import { archiveName } from '../database/names';
import { forbidden, invalid } from '../errors';
import { isObject } from '../query/paths';
import type { Entry } from '../records/entry';

const DIRECT = /^[0-9a-f]{24}_[0-9a-f]{24}$/;

/** Direct chats and team chats. */
export const isChatRecord = (collectionName: string): boolean => collectionName === 'channel' || collectionName === 'channels';
export const isDirectChat = (channel: string): boolean => DIRECT.test(channel);
export const isTeamChat = (channel: string): boolean => channel.startsWith('group_');
export const isBetween = (directChat: string, userId: string): boolean => directChat.split('_').includes(userId);

export function membersOf(chat: Partial<EntityBase> | undefined): unknown[] {
  const members = chat?.['usersRef'];
  return Array.isArray(members) ? members : [];
}

/** By its two people: the name of their chat. */
function directChatOf(chat: Partial<EntityBase>): string | undefined {
  const members = membersOf(chat);
  return members.length === 2 ? [...members].sort().join('_') : undefined;
}

export const isMember = (chat: Partial<EntityBase> | undefined, userId: string): boolean => membersOf(chat).includes(userId);

/** The creator, unless he gave it up, and whom administrators have named. */
export function isChatAdministrator(chat: EntityBase | undefined, userId: string): boolean {
  if (!chat || !isMember(chat, userId)) return false;
  const permissions = isObject(chat['channelPermissions']) ? chat['channelPermissions'][userId] : undefined;
  const { roles, blockCreator } = isObject(permissions) ? permissions : {};
  if (chat._acl?.creator === userId) return blockCreator !== true;
  return Array.isArray(roles) && roles.includes('admin');
}

/** Two people have one chat, also when both begin it in the same moment. */
export function knownDirectChat(database: Database, caller: Caller, { _id, channel }: EntityInput): EntityBase | undefined {
  if (_id !== undefined || typeof channel !== 'string' || !isDirectChat(channel) || !isBetween(channel, caller.userId)) {
    return undefined;
  }
  return database.collection('channel').find({ channel }, caller.tenantId)[0];
}

/** The channel of a chat is for ever, and whoever is not in it lets nobody in, himself least of all. */
export function guardChat({ database, caller, collectionName, record, before }: Entry): void {
  if (!before) {
    const { channel } = record;
    if (collectionName === 'channels' && (channel === undefined || channel === null)) return;
    // A list that holds the name of a chat would pass for that chat.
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

/** Lists show them behind a name. It is that of somebody who has said them, or of nobody. */
function keepLastWords({ database, caller, record, before }: Pick<Entry, 'database' | 'caller' | 'record' | 'before'>): void {
  const { lastMessage: words, lastMessageSenderId: id } = record as Record<string, unknown>;
  const isSame = words === before?.['lastMessage'] && id === before?.['lastMessageSenderId'];
  if (!id || id === caller.userId || isSame) return;
  const said = database.latestMessages(caller.tenantId, String(record['channel']));
  const isHis = said.some((message) => message['sender_id'] === id && message['message'] === words);
  if (!isHis) record['lastMessageSenderId'] = '';
}

/** Also by a chat that was archived or deleted: its messages would be the new one's. */
function isTaken(database: Database, { tenantId }: Caller, channel: string): boolean {
  const isThere = (name: string) => database.collection(name).find({ channel }, tenantId).length > 0;
  return isThere('channels') || isThere(archiveName('channels')) || database.hasMessages(tenantId, channel);
}

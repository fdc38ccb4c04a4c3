/** Who may hear and write in which channel, and which messages it keeps. The name of the channel decides. */
import { CALL_CHANNEL, CALL_CHAT, CALL_NOTIFICATION_CHANNEL } from '@contract/calls';
import { campaignChannel } from '@contract/campaigns';
import { pushChannel } from '@contract/notifications';
import { SHARED_BASKET } from '@contract/commerce';
import { BROADCAST_CHANNEL } from '@contract/live';
import {
  boardChannel,
  changesChannel,
  COMMENTS_CHANNEL,
  type KeptMessage,
  MAIN_CHANNEL,
  onlineChannel,
  todoChannel,
} from '@contract/realtime';
import { CUSTOMER_CALL, CUSTOMER_CHAT, queueChannel, SIDE_NOTIFICATION, VISITS } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import type { Caller, Database } from '../backend';
import { isOfCall } from '../features/calls/people';
import { invalid } from '../http/errors';
import { isObject } from '../query/paths';
import { instantOf, without } from '../query/values';
import { isBetween, isChatAdministrator, isDirectChat, isMember, isTeamChat, membersOf } from '../rights/chats';
import { readTest, subjectTest } from '../rights/rights';
import { type Allowance, usageOf } from '../work/usage';
import { CALL, checkMessage, CODEC, inCall, MARK, OF_CUSTOMER, ON_BOARD, SAID, type Shape, SIGNAL } from './message-shapes';

/** How long a user who leaves a team may still write in its channel: he tells the others that he has left after the record was saved. */
const LEAVING_MS = 10_000;

/** A customer's phone says that he is there after each lost connection. All clients of the staff hear it. */
const SIGNALS: Allowance = { name: 'signals to a store', most: 20, every: 10_000 };

/** Channels that keep how far each reader of a chat has read. */
export const LAST_READ = 'lastread_';

/** `rest` is the name of the channel without its beginning. */
type Right = (rest: string, caller: Caller, channels: Channels) => boolean;

interface Rule {
  /** For which channels the rule is: those whose names begin like this or have this form, or those named by the ids of a collection. */
  name: string | ((name: string) => boolean) | { idOf: string };
  reads: Right;
  writes: Right;
  /** The messages can be read later. */
  keeps?: true;
  /** Whether the channel is also open, under the same conditions, to customers who have nothing but a link. */
  links?: 'hear' | 'both';
  /** Messages reach those who serve customers, and no customer. */
  isForStaff?: true;
  /** A field in which messages name their sender, besides those that all messages have. */
  sender?: string;
  /** The form of messages that listeners expect, for some by their kind. */
  shape?: Shape | ((kind: unknown) => Shape);
}

const everybody: Right = () => true;
const nobody: Right = () => false;
const owner: Right = (id, caller) => id === caller.userId;
const groupMember: Right = (id, caller) => caller.isAdmin || caller.groups.includes(id);
const chatMember: Right = (chat, caller, channels) => channels.isInChat(chat, caller);
const callMember: Right = (room, caller, channels) => isOfCall(channels.database, room, caller);
const missionReader: Right = (id, caller, channels) => channels.mayRead('missions', id, caller);
const storeReader: Right = (id, caller, channels) => channels.mayRead('locations', id, caller);
const campaignReader: Right = (id, caller, channels) => channels.mayRead('missiondescriptions', id, caller);
const broadcastReader: Right = (rest, caller, channels) => channels.mayWatch(BROADCAST_CHANNEL + rest, caller);
const subjectReader: Right = (rest, caller, channels) => channels.mayHear(afterLast(rest), beforeLast(rest), caller);

/** Those who serve a customer may call him. */
const host: Right = (id, caller, channels) => {
  const visits = channels.database.collection(VISITS).find({ customerRef: id }, caller.tenantId);
  return visits.some(({ _id }) => channels.mayRead(VISITS, _id, caller));
};
const visitMember: Right = (name, caller, channels) => {
  const id = name.slice(0, -SIDE_NOTIFICATION.length);
  return caller.link ? isOpenedBy(caller, id) : channels.mayRead(VISITS, id, caller);
};
const basketReader: Right = (id, caller, channels) =>
  caller.link ? isOpenedBy(caller, id) : channels.mayRead(VISITS, id, caller);
/** A colleague and a customer write to each other. Customers make up no names, as each is a chat that is kept. */
const customerChatMember: Right = (chat, caller, channels) => {
  const [colleague, customer] = [beforeLast(chat), afterLast(chat)];
  if (!caller.link) return colleague === caller.userId;
  return customer === caller.userId && channels.database.collection('user').get(colleague) !== undefined;
};
const customer: Right = (storeId, caller, channels) =>
  caller.link?.collectionName === VISITS && channels.mayRead('locations', storeId, caller);

const isOpenedBy = ({ link }: Caller, visitId: string): boolean => link?.collectionName === VISITS && link.id === visitId;
const beforeLast = (text: string): string => text.slice(0, text.lastIndexOf('_'));
const afterLast = (text: string): string => text.slice(text.lastIndexOf('_') + 1);

/** The first rule that fits a name holds. */
const RULES: Rule[] = [
  { name: MAIN_CHANNEL, reads: everybody, writes: nobody },
  { name: onlineChannel(''), reads: everybody, writes: nobody },
  { name: pushChannel(''), reads: owner, writes: nobody },
  { name: changesChannel(''), reads: owner, writes: nobody },
  { name: 'feeds_', reads: owner, writes: nobody },
  { name: 'notification_chat_', reads: owner, writes: everybody, shape: SIGNAL },
  // Kept, so that a client that is still loading rings, too.
  { name: CALL_NOTIFICATION_CHANNEL, reads: owner, writes: everybody, keeps: true, links: 'hear', shape: CALL },
  { name: CALL_CHANNEL, reads: callMember, writes: callMember, links: 'both', shape: inCall },
  { name: CUSTOMER_CALL, reads: owner, writes: host, keeps: true, links: 'hear', shape: CALL },
  { name: CUSTOMER_CHAT, reads: customerChatMember, writes: customerChatMember, keeps: true, links: 'both', shape: SAID },
  { name: (name) => name.endsWith(SIDE_NOTIFICATION), reads: visitMember, writes: visitMember, links: 'both', shape: CODEC },
  { name: SHARED_BASKET, reads: basketReader, writes: nobody, links: 'hear' },
  { name: CALL_CHAT, reads: callMember, writes: callMember, keeps: true, shape: SAID },
  { name: '{MULTI_SYNC_', reads: owner, writes: owner },
  {
    name: LAST_READ,
    reads: (rest, caller, channels) => chatMember(beforeLast(rest), caller, channels),
    writes: (rest, caller, channels) => afterLast(rest) === caller.userId && chatMember(beforeLast(rest), caller, channels),
    keeps: true,
    links: 'both',
    shape: MARK,
  },
  { name: 'live_', reads: chatMember, writes: chatMember, sender: 'userId', links: 'both', shape: MARK },
  { name: isTeamChat, reads: chatMember, writes: chatMember, keeps: true, shape: SAID },
  { name: isDirectChat, reads: chatMember, writes: chatMember, keeps: true, shape: SAID },
  { name: queueChannel(''), reads: storeReader, writes: customer, links: 'both', isForStaff: true, shape: OF_CUSTOMER },
  { name: boardChannel(''), reads: campaignReader, writes: campaignReader, shape: ON_BOARD },
  { name: campaignChannel(''), reads: campaignReader, writes: nobody },
  { name: todoChannel(''), reads: missionReader, writes: nobody },
  { name: BROADCAST_CHANNEL, reads: broadcastReader, writes: broadcastReader, keeps: true, shape: SAID },
  { name: COMMENTS_CHANNEL, reads: subjectReader, writes: subjectReader },
  { name: { idOf: 'user' }, reads: owner, writes: everybody },
  { name: { idOf: 'groups' }, reads: groupMember, writes: groupMember },
  // Features use other names among themselves.
  { name: '', reads: everybody, writes: everybody },
];

export class Channels {
  /** Who has just left which team, as "<chat> <user>". */
  private readonly leaving = new Set<string>();
  private readonly timers = new Set<NodeJS.Timeout>();

  /** `onLoss` is called with the channel to which somebody may no longer listen. */
  constructor(
    readonly database: Database,
    onLoss: (tenantId: string, channel: string) => void,
  ) {
    database.onChange('channels', ({ before, after }) => {
      const chat = String(before?.['channel']);
      const left = without(membersOf(before), membersOf(after));
      if (!left.length) return;
      for (const id of left) this.leaving.add(`${chat} ${id}`);
      const timer = setTimeout(() => {
        this.timers.delete(timer);
        for (const id of left) this.leaving.delete(`${chat} ${id}`);
        onLoss(String(before?._tenantRef), chat);
        onLoss(String(before?._tenantRef), `live_${chat}`);
      }, LEAVING_MS);
      this.timers.add(timer);
    });
    database.onChange('missiondescriptions', ({ before }) => {
      if (before?.['type'] === 'kanban') onLoss(String(before._tenantRef), boardChannel(before._id));
    });
  }

  mayJoin(channel: string, caller: Caller): boolean {
    const { rule, rest } = this.ruleOf(channel);
    return (!caller.link || rule.links !== undefined) && rule.reads(rest, caller, this);
  }

  mayWriteIn(channel: string, caller: Caller): boolean {
    const { rule, rest } = this.ruleOf(channel);
    return (!caller.link || rule.links === 'both') && rule.writes(rest, caller, this);
  }

  /** The message as it is passed on. In a chat, it gets its sender and its channel from here: lists of chats rely on them. */
  checked(channel: string, message: unknown, userId: string): unknown {
    const { shape } = this.ruleOf(channel).rule;
    if (!shape || (shape === MARK && typeof message === 'string')) return message;
    checkMessage(message, typeof shape === 'function' ? shape(isObject(message) && message['kind']) : shape);
    // Staff hear the store's own news in the same channel: nothing that a customer adds may look like these.
    if (shape === OF_CUSTOMER) {
      usageOf({ userId }).take(SIGNALS);
      const { _id, type } = message['payload'] as Record<string, unknown>;
      return { payload: { _id, type } };
    }
    if (shape !== SAID) return message;
    if ((message['channel'] ?? channel) !== channel) throw invalid('This message names another chat');
    const sent = instantOf(message['date_sent']) ?? Date.now();
    const options = message['options'] ?? undefined;
    return { ...message, options, date_sent: new Date(sent).toISOString(), sender_id: userId, channel };
  }

  /** The kept messages that a client can show. One from before messages were checked could make a chat fail for everybody who opens it. */
  readable(channel: string, kept: KeptMessage[]): KeptMessage[] {
    return kept.flatMap((entry) => {
      try {
        this.checked(channel, entry.message, '');
        return entry;
      } catch {
        // In a chat, an empty message takes its place, so that pages keep their length.
        return this.ruleOf(channel).rule.shape === SAID ? { ...entry, message: { channel, message: '' } } : [];
      }
    });
  }

  isForStaff(channel: string): boolean {
    return this.ruleOf(channel).rule.isForStaff === true;
  }

  isKept(channel: string): boolean {
    return this.ruleOf(channel).rule.keeps === true;
  }

  senderFieldOf(channel: string): string | undefined {
    return this.ruleOf(channel).rule.sender;
  }

  /** Whether somebody belongs to a chat: a direct chat is between two people, a team chat names its members in its record. */
  isInChat(chat: string, caller: Caller): boolean {
    if (chat.startsWith(CALL_CHAT)) return isOfCall(this.database, chat.slice(CALL_CHAT.length), caller);
    if (chat.startsWith(CUSTOMER_CHAT)) return customerChatMember(chat.slice(CUSTOMER_CHAT.length), caller, this);
    if (caller.link) return false;
    if (isDirectChat(chat)) return isBetween(chat, caller.userId);
    if (this.leaving.has(`${chat} ${caller.userId}`)) return true;
    return isMember(this.teamOf(chat, caller), caller.userId);
  }

  /** Everybody takes back his own messages; administrators of a team also remove those of others. */
  mayErase(chat: string, caller: Caller, message: unknown): boolean {
    const isOwn = isObject(message) && message['sender_id'] === caller.userId;
    return isOwn || caller.isAdmin || isChatAdministrator(this.teamOf(chat, caller), caller.userId);
  }

  private teamOf(chat: string, { tenantId }: Caller): EntityBase | undefined {
    return this.database.collection('channels').find({ channel: chat }, tenantId)[0];
  }

  mayRead(collectionName: string, id: string, caller: Caller): boolean {
    const record = this.database.collection(collectionName).get(id);
    return record !== undefined && readTest(this.database, caller, collectionName)(record);
  }

  /** Whoever may watch a broadcast reads and writes in its chat. */
  mayWatch(channelId: string, caller: Caller): boolean {
    const found = this.database.collection('broadcasts').find({ channelId }, caller.tenantId);
    return found.some(readTest(this.database, caller, 'broadcasts'));
  }

  /** Whether somebody may read the comments on a record. */
  mayHear(entityType: string, entityRef: string, caller: Caller): boolean {
    return subjectTest(this.database, caller, 'comments')({ entityType, entityRef });
  }

  stop(): void {
    for (const timer of this.timers) clearTimeout(timer);
  }

  private ruleOf(channel: string): { rule: Rule; rest: string } {
    const rule = RULES.find(({ name }) => {
      if (typeof name === 'string') return channel.startsWith(name);
      return typeof name === 'function' ? name(channel) : this.database.collection(name.idOf).get(channel) !== undefined;
    }) as Rule;
    return { rule, rest: typeof rule.name === 'string' ? channel.slice(rule.name.length) : channel };
  }
}

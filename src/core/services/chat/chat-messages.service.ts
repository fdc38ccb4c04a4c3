/** Sends messages and tells the people they are for; reads, deletes and marks messages as read. */
import { Injectable, inject } from '@angular/core';
import type { PushNotification } from '@contract/notifications';
import { CALL_CHAT } from '@contract/calls';
import { type KeptMessage, LONGEST_MESSAGE } from '@contract/realtime';
import { CUSTOMER_CHAT } from '@contract/waitlist';
import { ProceduresService } from '@core/data/procedures.service';
import { SessionService } from '@core/session/session.service';
import { ChatMessageType, isMediaMessageType } from '@helpers/chat-media';
import { userDisplayName } from '@helpers/text';
import { words } from '@helpers/words';
import type { ChatChannel } from '@models/chat-channel.model';
import type { ChatMessageOptions } from '@models/chat-message-options';
import type { Mention } from '@models/mention';
import { type Observable, firstValueFrom, map } from 'rxjs';
import { LogService } from '../log.service';
import { PushService } from '../push.service';
import { RealtimeService } from '../realtime.service';
import { TranslateService } from '../translate.service';
import type { ChatMessage } from './chat-message';
import { PubnubService } from './pubnub.service';

export interface SentMessage {
  /** The id of the chat. */
  channel: string;
  /** Markup. */
  text?: string | null;
  receiverId?: string;
  channels?: Partial<ChatChannel> | null;
  photo?: Record<string, unknown> | null;
  mentions?: Mention[];
  type?: ChatMessageType;
  options?: ChatMessageOptions;
  payload?: ChatMessage['payload'];
  /** The id of the chat's record. */
  entityId?: string;
  preventNotification?: boolean;
  /** Set for messages outside of chats, such as calls: they are announced, but don't count as unread. */
  isCounted?: false;
  replyMessage?: ChatMessage['replyMessage'];
  /** Saves the message in the record of its chat and answers that record's id. The others are told only after that. */
  record?: (message: ChatMessage) => Promise<string | undefined>;
}

interface HistoryRequest {
  channel: string;
  count?: number;
  start?: string;
  end?: string;
  reverse?: boolean;
}

/** The messages, with the times of the first and of the last one. */
export type ChatHistoryPage = [entries: ChatMessage[], start: string | undefined, end: string | undefined];

/** Tells the clients of a reader that a chat has a new message. */
export interface IncomingMessageSignal {
  name: 'incoming_message';
  channelId: string;
  multiple: boolean;
  preventNotification: true;
}

/** How far somebody has read a chat, as a time token; "0" when he has read nothing. */
export interface ChannelLastRead {
  channelId: string;
  time: string;
  /** The reader's id, when it is not the user. */
  _id?: string;
}

const PREVIEW_LENGTH = 50;
// prettier-ignore
const PHOTO_FIELDS = [
  '_id', 'value', 'edit', 'texts', 'title', 'name', 'missiondescriptionRef', 'missionRef', 'missiondataRef', 'userRef',
  'userDisplayname', 'address',
];
const REPLY_FIELDS = ['channel', 'author', 'timetoken', 'content', 'payload', 'type', 'options'] as const;
/** Room for what is sent besides the text, such as the sender's picture. */
const ROOM_AROUND = 2_000;

@Injectable({ providedIn: 'root' })
export class ChatMessagesService {
  private readonly pubnub = inject(PubnubService);
  private readonly realtime = inject(RealtimeService);
  private readonly procedures = inject(ProceduresService);
  private readonly push = inject(PushService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly log = inject(LogService);

  /**
   * Resolves with the message once the server has it; undefined while nobody is signed in. The people it is for are told
   * after that.
   */
  async sendChatMessage(params: SentMessage): Promise<ChatMessage | undefined> {
    const message = this.compose(params);
    if (!message) return undefined;
    message.timetoken = await this.realtime.deliver(params.channel, message);
    void this.announceOnceRecorded(message, params);
    return message;
  }

  /** Whether the server would refuse the message because of its length. */
  isTooLong(params: SentMessage): boolean {
    return JSON.stringify(this.compose(params) ?? '').length > LONGEST_MESSAGE - ROOM_AROUND;
  }

  getHistory({ channel, count = 10, ...range }: HistoryRequest): Observable<ChatHistoryPage> {
    return this.procedures.call('realtimeHistory', { channels: [channel], count, ...range }).pipe(
      map(({ channels }) => {
        const entries = channels[channel] ?? [];
        return [entries.map(toChatMessage), entries[0]?.timetoken, entries.at(-1)?.timetoken];
      }),
    );
  }

  /** All that was said after `start`, oldest first. */
  async onFetchAllMessages(channelId: string, start: string, pageSize = 100): Promise<ChatMessage[]> {
    const messages: ChatMessage[] = [];
    for (let after: string | undefined = start; after;) {
      const request: HistoryRequest = { channel: channelId, count: pageSize, start: after, reverse: true };
      const [page, , end]: ChatHistoryPage = await firstValueFrom(this.getHistory(request));
      messages.push(...page);
      after = page.length === pageSize ? end : undefined;
    }
    return messages;
  }

  async deleteMessages(channel: string, timetokens: readonly (string | null | undefined)[]): Promise<void> {
    const known = timetokens.filter((token) => token !== null && token !== undefined && /^\d+$/.test(token));
    if (!known.length) return;
    await firstValueFrom(this.procedures.call('realtimeDelete', { channel, timetokens: known as string[] }));
    // Lists of chats show the last message, so they have to read it anew.
    this.realtime.publish(`live_${channel}`, { type: 'deleted', userId: this.session.userId });
  }

  private compose(params: SentMessage): ChatMessage | undefined {
    const { channel, text = null, channels, photo, type = ChatMessageType.text, replyMessage } = params;
    const { sender } = this.pubnub;
    if (!sender) return undefined;
    const isGroup = this.pubnub.isGroupChannel(channel);
    const mentions = params.preventNotification ? [] : eachOnce(params.mentions);
    return {
      channel,
      message: text,
      type,
      options: params.options,
      payload: params.payload ?? null,
      sender_id: sender.id,
      sender_photo: sender.image,
      receiver_id: params.receiverId,
      isGroup,
      groupName: isGroup ? (channels?.name ?? null) : null,
      date_sent: new Date(this.realtime.now()).toISOString(),
      ...(photo && { photo: pick(photo, PHOTO_FIELDS) }),
      ...(replyMessage && { replyMessage: pick(replyMessage, REPLY_FIELDS) }),
      ...(mentions.length && { mentions }),
    };
  }

  private async announceOnceRecorded(message: ChatMessage, params: SentMessage): Promise<void> {
    const entityId = await params.record?.(message);
    this.announce(message, entityId === undefined ? params : { ...params, entityId });
  }

  private announce(message: ChatMessage, params: SentMessage): void {
    const { channel, isGroup = false } = message;
    // Messages of a call are not announced, as everybody in the call sees them.
    if (channel.startsWith(CALL_CHAT) || channel.startsWith(CUSTOMER_CHAT)) return;
    const others = (params.channels?.others ?? []).map(({ _id }) => _id);
    const recipients = isGroup ? others : [params.receiverId].filter((id) => id !== undefined);
    const signal: IncomingMessageSignal = {
      name: 'incoming_message',
      channelId: channel,
      multiple: isGroup,
      preventNotification: true,
    };
    if (recipients.length && params.isCounted !== false) this.push.sendMessageByUserIds(recipients, signal);
    if (params.preventNotification) return;
    const named = (message.mentions ?? []).flatMap(({ id }) => id ?? []);
    if (named.length) this.notify(named, this.pushOfMentions(message));
    if (recipients.length) this.notify(recipients, this.pushOf(message, params));
  }

  private notify(userIds: string[], notification: PushNotification): void {
    const params = notification.data?.['customParams'] as object | undefined;
    const failed = (error: unknown): void => this.log.error('A chat message was sent, but not announced.', error);
    this.push.notifyUsersById(userIds, notification, params).subscribe({ error: failed });
  }

  private pushOfMentions({ channel, isGroup }: ChatMessage): PushNotification {
    return {
      mode: 'notification',
      title: this.translate.get('ZUVEXACHAT'),
      body: this.translate.get('MENTIONEDYOUINCHAT'),
      pendingBadgePath: badgePath(isGroup),
      data: {
        entityId: channel,
        entityType: 'channels',
        type: 'mentions',
        sender_photo: this.session.user?.['imageData'] ?? null,
      },
      notificationOptions: { ios_badgeType: 'Increase', ios_badgeCount: 1 },
    };
  }

  private pushOf(message: ChatMessage, { entityId, channels, isCounted }: SentMessage): PushNotification {
    const { type, options, payload, isGroup } = message;
    const notice = options?.notificationParams?.notificationTranslation;
    const isPicture = type === ChatMessageType.photo || type === ChatMessageType.video;
    return {
      mode: 'notification',
      title: `${isGroup ? `${channels?.name ?? ''} - ` : ''}${this.pubnub.sender?.username ?? ''}`,
      body: notice ? `%${notice.key}%` : this.previewOf(message),
      ...(isCounted !== false && { pendingBadgePath: badgePath(isGroup) }),
      ...(notice && { useServerTranslations: true }),
      data: {
        ...message,
        entityId,
        entityType: 'chats',
        type: type ?? undefined,
        ...(notice && { customMessage: notice.key, customParams: notice.keyParams }),
      },
      ...(isPicture && { notificationOptions: { ios_attachments: { media: payload }, big_picture: payload } }),
    };
  }

  private previewOf({ type, message }: ChatMessage): string {
    if (type && (isMediaMessageType(type) || type === ChatMessageType.document)) {
      return this.translate.get(`SENDANEW${type.toUpperCase()}`, { user: userDisplayName(this.session.user) });
    }
    return message ? `${words(message).slice(0, PREVIEW_LENGTH)}...` : '';
  }
}

export const toChatMessage = ({ message, timetoken }: KeptMessage): ChatMessage => ({ ...(message as ChatMessage), timetoken });

const badgePath = (isGroup?: boolean): string => `pendingBadges._communicate.${isGroup ? 'team' : 'direct'}`;

function eachOnce(mentions: Mention[] = []): Mention[] {
  const byId = new Map<string, Mention>();
  for (const mention of mentions) {
    const id = mention.id ?? mention.user?._id;
    if (id && !byId.has(id)) byId.set(id, { ...mention, id });
  }
  return [...byId.values()];
}

const pick = (record: object, fields: readonly string[]): object =>
  Object.fromEntries(Object.entries(record).filter(([name]) => fields.includes(name)));

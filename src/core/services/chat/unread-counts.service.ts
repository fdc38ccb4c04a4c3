/** How many messages of each chat the user has not read. Whoever shows a number takes it from here. */
import { Injectable, inject } from '@angular/core';
import { ChatMessageType } from '@design-system/foundation/helpers/chat-media';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { type Observable, Subject, type Subscription, firstValueFrom } from 'rxjs';
import { LogService } from '../log.service';
import { RealtimeService } from '../realtime.service';
import { type ChatMessage, typeOfMessage } from './chat-message';
import { ChatMessagesService, type IncomingMessageSignal, toChatMessage } from './chat-messages.service';
import { PubnubService } from './pubnub.service';
import { type ChatReadSignal, ReadMarksService, lastReadOf } from './read-marks.service';

export interface UnreadCountUpdate {
  channelId: string;
  count: number;
}

/** Null for a kind of which there is no chat. */
export interface UnreadChatCounts {
  direct: number | null;
  team: number | null;
}

const NEWEST = 25;
/** Lively chats are counted again once in this time. */
const TOGETHER_MS = 250;

@Injectable({ providedIn: 'root' })
export class UnreadCountsService {
  private readonly pubnub = inject(PubnubService);
  private readonly messages = inject(ChatMessagesService);
  private readonly marks = inject(ReadMarksService);
  private readonly realtime = inject(RealtimeService);
  private readonly session = inject(SessionService);
  private readonly log = inject(LogService);
  private readonly unread = new Subject<UnreadCountUpdate>();
  private unreadCounts: Record<string, number> = {};
  /** Chats in which something was said a moment ago. */
  private readonly lively = new Set<string>();
  private watching?: Subscription;

  constructor() {
    inject(AuthenticationService).logout$.subscribe(() => this.stop());
  }

  /** From now on counts each chat in which something is said, and after a lost connection all that are known. */
  initChannelUnread(): Observable<UnreadCountUpdate> {
    if (!this.watching) {
      const signals = this.pubnub.join<IncomingMessageSignal | ChatReadSignal>(this.pubnub.notificationChatChannel);
      this.watching = signals.subscribe((signal) => {
        // Another client of the user may have read less than there is.
        const isNews =
          signal.name === 'incoming_message' || (signal.name === 'chat_read' && signal.syncId !== this.pubnub.syncId);
        if (isNews) this.countSoon(signal.channelId);
      });
      this.watching.add(this.realtime.missed$.subscribe(() => void this.recount(Object.keys(this.unreadCounts))));
    }
    return this.unread;
  }

  /** Answers the counts of all chats that were counted since the login. */
  async refreshUnreadCounts(channelIds: string[]): Promise<Record<string, number>> {
    for (const [channelId, count] of await this.count(channelIds)) this.store(channelId, count);
    return this.unreadCounts;
  }

  /** The sum over the given chats, which are all that there are. */
  async fetchAllUnreadCounts(channelIds: string[]): Promise<UnreadChatCounts> {
    const counts = new Map(await this.count(channelIds));
    for (const gone of Object.keys(this.unreadCounts)) if (!counts.has(gone)) this.forget(gone);
    for (const [channelId, count] of counts) this.store(channelId, count);
    return this.sums();
  }

  async getUnreadStatWithUnreadCounts(channelIds: string[]): Promise<UnreadChatCounts> {
    await this.refreshUnreadCounts(channelIds);
    return this.sums();
  }

  getUnreadCounts(): Readonly<Record<string, number>> {
    return this.unreadCounts;
  }

  resetUnreadCount(channelId: string): void {
    this.store(channelId, 0);
  }

  /** The chat was left, archived or deleted. */
  forget(channelId: string): void {
    this.resetUnreadCount(channelId);
    delete this.unreadCounts[channelId];
  }

  private stop(): void {
    this.watching?.unsubscribe();
    this.watching = undefined;
    this.unreadCounts = {};
  }

  /** Messages of others; notices are none. */
  calculateUnreadMessage(entries: readonly ChatMessage[], lastRead: string): number {
    const isUnread = (message: ChatMessage): boolean =>
      (message.timetoken ?? '') > lastRead &&
      message.sender_id !== this.session.userId &&
      typeOfMessage(message) !== ChatMessageType.notification;
    return entries.filter(isUnread).length;
  }

  private countSoon(channelId: string): void {
    if (!this.lively.size) {
      setTimeout(() => {
        void this.recount([...this.lively]);
        this.lively.clear();
      }, TOGETHER_MS);
    }
    this.lively.add(channelId);
  }

  private sums(): UnreadChatCounts {
    const sums: UnreadChatCounts = { direct: null, team: null };
    for (const [channelId, count] of Object.entries(this.unreadCounts)) {
      const kind = this.pubnub.isGroupChannel(channelId) ? 'team' : 'direct';
      sums[kind] = (sums[kind] ?? 0) + count;
    }
    return sums;
  }

  private async recount(channelIds: string[]): Promise<void> {
    if (!channelIds.length) return;
    try {
      await this.refreshUnreadCounts(channelIds);
    } catch (error) {
      this.log.error('How many messages are unread is not known.', error);
    }
  }

  private store(channelId: string, count: number): void {
    this.unreadCounts[channelId] = count;
    this.unread.next({ channelId, count });
  }

  /** One request for all, and more only for chats in which all of the newest may be unread. */
  private async count(channelIds: string[]): Promise<[channelId: string, count: number][]> {
    if (!channelIds.length) return [];
    const marks = channelIds.map((id) => this.pubnub.getUnreadChannelId(id));
    const histories = await firstValueFrom(this.pubnub.getBatchHistory([...marks, ...channelIds], NEWEST));
    // A chat that the user has just left answers nothing.
    const known = channelIds.filter((channelId) => histories[channelId]);
    return Promise.all(
      known.map(async (channelId): Promise<[string, number]> => {
        const told = lastReadOf(histories[this.pubnub.getUnreadChannelId(channelId)]);
        const lastRead = this.marks.latest(channelId, told);
        const newest = histories[channelId].map(toChatMessage);
        return [channelId, await this.getMessageCounts(newest, lastRead, channelId)];
      }),
    );
  }

  private async getMessageCounts(newest: ChatMessage[], lastRead: string, channelId: string): Promise<number> {
    const count = this.calculateUnreadMessage(newest, lastRead);
    const isMore = newest.length >= NEWEST && (newest[0].timetoken ?? '') > lastRead;
    return isMore ? this.calculateUnreadMessage(await this.messages.onFetchAllMessages(channelId, lastRead), lastRead) : count;
  }
}

/** Counts the unread messages of each chat. All pages take their numbers from here. */
import { Injectable, inject } from '@angular/core';
import { AuthenticationService } from '@core/session/authentication.service';
import { type Observable, Subject, type Subscription, firstValueFrom } from 'rxjs';
import { LogService } from '../log.service';
import { RealtimeService } from '../realtime.service';
import type { IncomingMessageSignal } from './chat-messages.service';
import { PubnubService } from './pubnub.service';
import { type ChatReadSignal, ReadMarksService } from './read-marks.service';

export interface UnreadCountUpdate {
  channelId: string;
  count: number;
}

/** Null for a kind of chat that the user has none of. */
export interface UnreadChatCounts {
  direct: number | null;
  team: number | null;
}

/** Milliseconds within which new messages are counted together. */
const TOGETHER_MS = 250;

@Injectable({ providedIn: 'root' })
export class UnreadCountsService {
  private readonly pubnub = inject(PubnubService);
  private readonly marks = inject(ReadMarksService);
  private readonly realtime = inject(RealtimeService);
  private readonly log = inject(LogService);
  private readonly unread = new Subject<UnreadCountUpdate>();
  private unreadCounts: Record<string, number> = {};
  /** Chats with a new message that are about to be counted. */
  private readonly lively = new Set<string>();
  private watching?: Subscription;

  constructor() {
    inject(AuthenticationService).logout$.subscribe(() => this.stop());
  }

  /** Starts counting: each chat that gets a message, and all known chats after the connection was lost. */
  initChannelUnread(): Observable<UnreadCountUpdate> {
    if (!this.watching) {
      const signals = this.pubnub.join<IncomingMessageSignal | ChatReadSignal>(this.pubnub.notificationChatChannel);
      this.watching = signals.subscribe((signal) => {
        // The user has read on another client. There may still be unread messages.
        const isNews =
          signal.name === 'incoming_message' || (signal.name === 'chat_read' && signal.syncId !== this.pubnub.syncId);
        if (isNews) this.countSoon(signal.channelId);
      });
      this.watching.add(this.realtime.missed$.subscribe(() => void this.recount(Object.keys(this.unreadCounts))));
    }
    return this.unread;
  }

  /** Counts the given chats, and answers the counts of all chats since the login. */
  async refreshUnreadCounts(channelIds: string[]): Promise<Record<string, number>> {
    for (const [channelId, count] of await this.count(channelIds)) this.store(channelId, count);
    return this.unreadCounts;
  }

  /** Counts the given chats. They are all that the user has, so others are forgotten. */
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

  /** Counts the unread messages of a chat that no list shows. The sums leave it out. */
  async countUnread(channelId: string): Promise<number> {
    const [[, count] = ['', 0]] = await this.count([channelId]);
    return count;
  }

  getUnreadCounts(): Readonly<Record<string, number>> {
    return this.unreadCounts;
  }

  resetUnreadCount(channelId: string): void {
    this.store(channelId, 0);
  }

  /** Called when a chat was left, archived or deleted. */
  forget(channelId: string): void {
    this.resetUnreadCount(channelId);
    delete this.unreadCounts[channelId];
  }

  private stop(): void {
    this.watching?.unsubscribe();
    this.watching = undefined;
    this.unreadCounts = {};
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

  /** A chat that the user has just left is missing in the answer. */
  private async count(channelIds: string[]): Promise<[channelId: string, count: number][]> {
    if (!channelIds.length) return [];
    const read = Object.fromEntries(channelIds.map((id) => [id, this.marks.latest(id, '0')]));
    return Object.entries(await firstValueFrom(this.pubnub.getUnreadCounts(channelIds, read)));
  }
}

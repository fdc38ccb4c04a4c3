/** One chat while somebody has it open: its messages, those that wait to be sent, who has read them, and who is typing. */
import { signal } from '@angular/core';
import { isCutOff, isRefused } from '@core/data/failures';
import type { ChatMessage } from '@core/services/chat/chat-message';
import type { ChatMessagesService } from '@core/services/chat/chat-messages.service';
import type { PubnubService } from '@core/services/chat/pubnub.service';
import { type LastReadMarker, type ReadMarksService, lastReadOf } from '@core/services/chat/read-marks.service';
import type { RealtimeService } from '@core/services/realtime.service';
import { ChatMessageType } from '@helpers/chat-media';
import { generateUniqueId } from '@helpers/ids';
import { userDisplayName } from '@helpers/text';
import type { ChatChannel } from '@models/chat-channel.model';
import type { User } from '@models/user.model';
import { Subscription, firstValueFrom } from 'rxjs';
import { merge } from './message-list';
import { MOST_READERS, type ReadMark, withReceipts } from './read-receipts';
import type { SendQueue } from './send-queue';

export interface ConversationServices {
  userId: string;
  messages: Pick<ChatMessagesService, 'getHistory' | 'onFetchAllMessages' | 'deleteMessages'>;
  readMarks: Pick<ReadMarksService, 'mark'>;
  pubnub: Pick<
    PubnubService,
    'join' | 'getChannelPresence' | 'getChannelTyping' | 'getBatchHistory' | 'getUnreadChannelId' | 'getCurrentTime'
  >;
  realtime: Pick<RealtimeService, 'missed$' | 'isConnected'>;
  queue: SendQueue;
  /** Called for each new message, also the user's own. */
  onMessage(message: ChatMessage): unknown;
  onFailed(error: unknown): unknown;
}

const PAGE_SIZE = 20;
/** So many marks are looked at: the first after a message may be late, and only reach an earlier one. */
const LATE_MARKS = 5;
/** In milliseconds: after this time without a sign, somebody is no longer typing. */
const TYPING_MS = 10_000;
/** In milliseconds: the pause before missed messages are asked for again after a failure. */
const AGAIN_MS = 5_000;

export class Conversation {
  readonly messages = signal<readonly ChatMessage[]>([]);
  readonly usersTyping = signal<ReadonlyMap<string, User>>(new Map());
  /** True when the first page has loaded. */
  readonly isBegun = signal(false);
  canLoadMore = true;

  private readonly subscriptions = new Subscription();
  private readonly timers = new Map<string, ReturnType<typeof setTimeout>>();
  /** For each reader, how far he has read; the user is among them. */
  private readonly marks = new Map<string, string>();
  private oldest?: string;
  /** The last message up to which none is missing. */
  private wholeUpTo?: string;
  /** Whether messages may be missing. True until the first page has loaded. */
  private hasGap = true;
  private again?: ReturnType<typeof setTimeout>;
  private isLoading = false;

  constructor(
    private readonly chat: () => ChatChannel,
    private readonly services: ConversationServices,
  ) {}

  /** Joins the channel first: a message that is sent while the history loads is then either in it, or arrives by itself. */
  async start(): Promise<void> {
    const { pubnub, queue, realtime } = this.services;
    const { channel } = this.chat();
    const follow = (subscription: Subscription): void => this.subscriptions.add(subscription);
    follow(pubnub.join<ChatMessage>(channel).subscribe((message) => this.onMessage(message)));
    follow(pubnub.join<LastReadMarker>(`live_${channel}`).subscribe((marker) => this.onMarker(marker)));
    follow(pubnub.getChannelTyping(channel).subscribe(([userId, isTyping]) => this.onTyping(userId, isTyping)));
    follow(queue.changes$.subscribe((message) => this.take([message])));
    follow(realtime.missed$.subscribe(() => void this.catchUp()));
    this.take(queue.bubbles);
    await Promise.all([this.loadMarks(), this.begin()]);
  }

  /** Loads the first page. Messages that arrive by themselves meanwhile say nothing about earlier ones. */
  private async begin(): Promise<void> {
    this.canLoadMore = true;
    await this.loadMore();
    if (!this.isBegun()) return this.tryAgain();
    this.hasGap = false;
    this.wholeUpTo = this.newest();
  }

  private tryAgain(): void {
    clearTimeout(this.again);
    if (!this.subscriptions.closed) this.again = setTimeout(() => void this.catchUp(), AGAIN_MS);
  }

  /** Shows who comes and goes. Each client writes these notices for itself: if all of them sent one, it would appear several times. */
  tellPresence(): void {
    const { pubnub } = this.services;
    const { channel, others = [] } = this.chat();
    this.subscriptions.add(
      pubnub.getChannelPresence(channel).subscribe(([userId, code, wasThere]) => {
        const person = others.find(({ _id }) => _id === userId);
        if (!person || wasThere || code === 2) return;
        const key = code === 1 ? 'JOINCHANNELNOTIF' : 'LEAVECHANNELNOTIF';
        const notificationTranslation = { key, keyParams: { name: userDisplayName(person) } };
        this.take([
          {
            channel,
            sender_id: userId,
            type: ChatMessageType.notification,
            date_sent: new Date(),
            timetoken: pubnub.getCurrentTime(),
            options: { notificationParams: { notificationAvatar: person, notificationTranslation } },
          },
        ]);
      }),
    );
  }

  end(): void {
    this.subscriptions.unsubscribe();
    for (const timer of this.timers.values()) clearTimeout(timer);
    clearTimeout(this.again);
  }

  /** Loads the page before the oldest message. True when nothing was added. */
  async loadMore(): Promise<boolean> {
    if (this.isLoading || !this.canLoadMore) return true;
    this.isLoading = true;
    try {
      const request = { channel: this.chat().channel, count: PAGE_SIZE, start: this.oldest };
      const [page, start] = await firstValueFrom(this.services.messages.getHistory(request));
      this.oldest = start ?? this.oldest;
      this.canLoadMore = page.length === PAGE_SIZE;
      this.isBegun.set(true);
      this.take(page);
      return page.length === 0;
    } catch (error) {
      // The first page is tried again and again, so only its first failure is shown. Without a network, the chat says so itself.
      if (this.isBegun() || !(this.again || isCutOff(error))) this.services.onFailed(error);
      return true;
    } finally {
      this.isLoading = false;
    }
  }

  /** The newest message of others, unless the user has read it. */
  unreadToken(): string | undefined {
    const newest = this.messages().findLast(({ timetoken, sender_id }) => timetoken && sender_id !== this.services.userId);
    const token = newest?.timetoken;
    return token && token > (this.marks.get(this.services.userId) ?? '0') ? token : undefined;
  }

  markRead(token: string): void {
    this.marks.set(this.services.userId, token);
    this.services.readMarks.mark(this.chat().channel, token, this.hasFollowedReaders());
  }

  async delete(timetokens: readonly string[]): Promise<void> {
    await this.services.messages.deleteMessages(this.chat().channel, timetokens);
    this.drop(({ timetoken = '' }) => timetokens.includes(timetoken));
  }

  private drop(isGone: (message: ChatMessage) => boolean): void {
    this.take(this.messages().filter(isGone).map((message) => ({ ...message, isDeleted: true }))); // prettier-ignore
  }

  /**
   * Somebody has taken a message back. Any member could say so, and of others' messages, too: so the latest ones are read anew. Earlier ones
   * disappear when the chat is opened again.
   */
  private async dropDeleted(): Promise<void> {
    const newest = this.newest() ?? '';
    const request = { channel: this.chat().channel, count: PAGE_SIZE };
    const [page, oldest = ''] = await firstValueFrom(this.services.messages.getHistory(request));
    const first = page.length < PAGE_SIZE ? '' : oldest;
    const kept = new Set(page.map(({ timetoken }) => timetoken));
    this.drop(
      ({ timetoken, type }) =>
        // Clients write some notices for themselves alone.
        Boolean(timetoken && timetoken >= first && timetoken <= newest && !kept.has(timetoken)) &&
        type !== ChatMessageType.notification,
    );
  }

  /** Asks when each of the others has read a message, with one request for all of them. */
  async readersOf({ timetoken }: ChatMessage): Promise<ReadMark[]> {
    if (!timetoken) return [];
    const { others = [], channel } = this.chat();
    const { pubnub } = this.services;
    const names = others.map(({ _id }) => pubnub.getUnreadChannelId(channel, _id));
    const later = names.length ? await firstValueFrom(pubnub.getBatchHistory(names, LATE_MARKS, timetoken)) : {};
    return others.flatMap((reader, index) => {
      const mark = later[names[index]]?.find((sent) => lastReadOf([sent]) >= timetoken);
      return mark ? [{ reader, upTo: mark.timetoken }] : [];
    });
  }

  private take(incoming: readonly ChatMessage[]): void {
    if (!incoming.length) return;
    const named = incoming.map((message) => (message.chatId ? message : { ...message, chatId: generateUniqueId() }));
    const read = withReceipts(named, this.services.userId, this.marksOfOthers());
    this.messages.update((list) => merge(list, read));
  }

  private onMessage(message: ChatMessage): void {
    this.take([message]);
    if (!this.hasGap && this.services.realtime.isConnected()) this.wholeUpTo = message.timetoken;
    this.onTyping(message.sender_id, false);
    this.services.onMessage(message);
  }

  /** Reads the messages that were missed while the connection was lost. */
  private async catchUp(): Promise<void> {
    clearTimeout(this.again);
    const { wholeUpTo } = this;
    if (!wholeUpTo) return this.begin();
    this.hasGap = true;
    try {
      const missed = await this.services.messages.onFetchAllMessages(this.chat().channel, wholeUpTo);
      this.take(missed);
      this.hasGap = false;
      this.wholeUpTo = this.newest();
      for (const message of missed) this.services.onMessage(message);
      await this.loadMarks();
    } catch (error) {
      if (isRefused(error)) this.services.onFailed(error);
      else this.tryAgain();
    }
  }

  private newest(): string | undefined {
    return this.messages().findLast(({ timetoken }) => timetoken)?.timetoken;
  }

  private async loadMarks(): Promise<void> {
    const { channel, others = [] } = this.chat();
    const { pubnub, userId } = this.services;
    const readers = [userId, ...(this.hasFollowedReaders() ? others.map(({ _id }) => _id) : [])];
    const names = readers.map((id) => pubnub.getUnreadChannelId(channel, id));
    try {
      const newest = await firstValueFrom(pubnub.getBatchHistory(names, 1));
      readers.forEach((id, index) => this.setMark(id, lastReadOf(newest[names[index]])));
      this.messages.update((list) => withReceipts(list, userId, this.marksOfOthers()));
    } catch {
      // After a failure, the next read marks correct this. The messages are more important.
    }
  }

  private hasFollowedReaders(): boolean {
    return (this.chat().others?.length ?? 0) <= MOST_READERS;
  }

  private onMarker({ type, userId, message }: LastReadMarker): void {
    if (type === 'deleted') return void this.dropDeleted().catch(() => undefined);
    if (type !== 'lastread' || !userId) return;
    this.setMark(userId, message);
    const marks = this.marksOfOthers().filter(({ reader }) => reader._id === userId);
    this.messages.update((list) => withReceipts(list, this.services.userId, marks));
  }

  private setMark(userId: string, upTo: string): void {
    if (upTo > (this.marks.get(userId) ?? '0')) this.marks.set(userId, upTo);
  }

  private marksOfOthers(): ReadMark[] {
    return (this.chat().others ?? []).flatMap((reader) => {
      const upTo = this.marks.get(reader._id);
      return upTo ? [{ reader, upTo }] : [];
    });
  }

  private onTyping(userId: string, isTyping: boolean): void {
    clearTimeout(this.timers.get(userId));
    const user = this.chat().users?.find(({ _id }) => _id === userId);
    const typing = new Map(this.usersTyping());
    if (isTyping && user && userId !== this.services.userId) {
      typing.set(userId, user);
      this.timers.set(
        userId,
        setTimeout(() => this.onTyping(userId, false), TYPING_MS),
      );
    } else if (!typing.delete(userId)) return;
    this.usersTyping.set(typing);
  }
}

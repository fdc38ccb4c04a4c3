/**
 * Keeps a visible list of chats up to date: last messages, unread messages, who is typing, who has read, and who is online. A change in one
 * chat draws only its row.
 */
import { Injectable, inject } from '@angular/core';
import { type ChatMessage, typeOfMessage } from '@core/services/chat/chat-message';
import type { IncomingMessageSignal } from '@core/services/chat/chat-messages.service';
import { PubnubService } from '@core/services/chat/pubnub.service';
import { type LastReadMarker, lastReadOf } from '@core/services/chat/read-marks.service';
import { UnreadCountsService } from '@core/services/chat/unread-counts.service';
import { LogService } from '@core/services/log.service';
import { RealtimeService } from '@core/services/realtime.service';
import { SessionService } from '@core/session/session.service';
import { ChatMessageType } from '@helpers/chat-media';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import { UtilsService } from '@shell/utils/utils.service';
import { Subscription, firstValueFrom, merge } from 'rxjs';
import { type ChannelRow, ChannelService, type ChatCollection, byLastMessage } from './channel.service';

type Row = ChannelRow & { unreads?: number };

interface Watched {
  joined: Subscription;
  /** For each of the others, the time token up to which he has read. */
  marks: Map<string, string>;
  typing: Map<string, ReturnType<typeof setTimeout>>;
  /** The last message that was heard here. A list that is loaded at the same moment may not have it yet. */
  last?: ChatMessage;
}

/** In milliseconds: after this time without a sign, somebody is no longer typing. */
const TYPING_MS = 10_000;
/** The most chats to follow: each needs up to three channels, and a client may only join so many. */
const MOST_WATCHED = 400;
const MARKS_AT_ONCE = 50;

@Injectable({ providedIn: 'root' })
export class ChatRowsFactory {
  readonly services = {
    utils: inject(UtilsService),
    channels: inject(ChannelService),
    pubnub: inject(PubnubService),
    log: inject(LogService),
    unreadCounts: inject(UnreadCountsService),
    realtime: inject(RealtimeService),
    session: inject(SessionService),
  };

  watch(collectionName: ChatCollection, grid: () => AppGridComponent | undefined): ChatRows {
    return new ChatRows(collectionName, grid, this.services);
  }
}

export class ChatRows {
  private readonly watched = new Map<string, Watched>();
  private readonly subscriptions = new Subscription();

  constructor(
    private readonly collectionName: ChatCollection,
    private readonly grid: () => AppGridComponent | undefined,
    private readonly services: ChatRowsFactory['services'],
  ) {
    const { utils, pubnub, unreadCounts, realtime } = services;
    const signals = pubnub.join<IncomingMessageSignal>(pubnub.notificationChatChannel);
    const created = merge(utils.channelCreated$, utils.channelsCreated$);
    for (const subscription of [
      unreadCounts.initChannelUnread().subscribe(({ channelId }) => this.draw(channelId)),
      utils.channelMessageSent$.subscribe((message) => this.take(message)),
      utils.channelUpdated$.subscribe((changed) => this.change(changed.channel, (row) => ({ ...row, ...changed }))),
      created.subscribe((channel) => this.isOfThisKind(channel.channel) && this.add(channel)),
      signals.subscribe(({ name, channelId }) => name === 'incoming_message' && this.find(channelId)),
      realtime.missed$.subscribe(() => void this.readAgain()),
    ])
      this.subscriptions.add(subscription);
  }

  stop(): void {
    this.subscriptions.unsubscribe();
    for (const channel of [...this.watched.keys()]) this.leave(channel);
  }

  /** Called when the list has loaded rows. */
  follow(rows: readonly Row[]): void {
    const ids = new Set(rows.map(({ channel }) => channel));
    for (const channel of [...this.watched.keys()]) if (!ids.has(channel)) this.leave(channel);
    const added = rows.filter(({ channel }) => !this.watched.has(channel)).slice(0, MOST_WATCHED - this.watched.size);
    for (const row of added) this.join(row);
    this.takeNews((channel) => this.watched.get(channel)?.last);
    this.draw();
    // The rows have the last messages already, except for those that arrived while the rows were loading.
    void this.readLast(rows.flatMap(({ channel, lastMessageDate }) => (this.isNews(channel, lastMessageDate) ? channel : [])));
    if (added.length) void this.readStatus(added);
  }

  add(channel: Row): void {
    const { channels, session } = this.services;
    const row = channels.updateLastMessage(channels.hydrateOthers(channel), session.user);
    this.grid()?.rearrange((rows) => inOrder([row, ...(rows as Row[]).filter((other) => other.channel !== row.channel)]));
    if (!this.watched.has(row.channel)) this.join(row);
    this.draw(row.channel);
  }

  remove(channel: string): void {
    this.leave(channel);
    this.grid()?.rearrange((rows) => (rows as Row[]).filter((row) => row.channel !== channel));
  }

  // News from the chats

  private join({ channel, others = [] }: Row): void {
    const { pubnub } = this.services;
    const watched: Watched = { joined: new Subscription(), marks: new Map(), typing: new Map() };
    this.watched.set(channel, watched);
    watched.joined.add(pubnub.join<ChatMessage>(channel).subscribe((message) => this.onMessage(message)));
    watched.joined.add(pubnub.getChannelTyping(channel).subscribe((typing) => this.onTyping(channel, ...typing)));
    const people = this.collectionName === 'channel' ? others.slice(0, 1).map(({ _id }) => _id) : [];
    watched.joined.add(pubnub.getOnlineStatusChanges(people).subscribe(() => this.draw(channel)));
    watched.joined.add(
      pubnub.join<LastReadMarker>(`live_${channel}`).subscribe(({ type, userId, message }) => {
        if (type === 'lastread' && userId) this.mark(channel, userId, message);
        if (type === 'deleted') void this.readLast([channel]);
      }),
    );
  }

  private leave(channel: string): void {
    const { joined, typing } = this.watched.get(channel) ?? {};
    this.watched.delete(channel);
    joined?.unsubscribe();
    for (const timer of typing?.values() ?? []) clearTimeout(timer);
  }

  private onMessage(message: ChatMessage): void {
    const { channel, sender_id: sender } = message;
    this.onTyping(channel, sender, false);
    this.take(message);
    // The name, the members or the administrators of the chat have changed.
    if (typeOfMessage(message) === ChatMessageType.notification && sender !== this.services.session.userId)
      void this.reread(channel);
  }

  /** Takes a new message into its row. When a message was deleted, an older one becomes the last. */
  private take(message: ChatMessage): void {
    const { channels } = this.services;
    if (!this.isOfThisKind(message.channel)) return;
    const watched = this.watched.get(message.channel);
    if (watched) watched.last = message;
    if (!this.rowOf(message.channel)) return void this.find(message.channel);
    this.change(message.channel, (row) => channels.getChannelFromMessage(message, row));
    this.draw(message.channel);
  }

  private onTyping(channel: string, userId: string, isTyping: boolean): void {
    const typing = this.watched.get(channel)?.typing;
    if (!typing || (!isTyping && !typing.has(userId))) return;
    clearTimeout(typing.get(userId));
    typing.delete(userId);
    if (isTyping) {
      typing.set(
        userId,
        setTimeout(() => this.onTyping(channel, userId, false), TYPING_MS),
      );
    }
    this.draw(channel);
  }

  private mark(channel: string, userId: string, upTo: string): void {
    const marks = this.watched.get(channel)?.marks;
    if (upTo > (marks?.get(userId) ?? '0')) marks?.set(userId, upTo);
    this.draw(channel);
  }

  // Reading

  /** Others may have written and read while the connection was lost. */
  private async readAgain(): Promise<void> {
    const rows = (await this.grid()?.refresh()) as Row[] | undefined;
    if (rows?.length) await this.readStatus(rows);
  }

  /** Reads what the records of the chats do not contain: unread messages, and how far others have read. */
  private async readStatus(rows: readonly Row[]): Promise<void> {
    const { channels, unreadCounts, log } = this.services;
    try {
      const known = unreadCounts.getUnreadCounts();
      const counting = unreadCounts.refreshUnreadCounts(rows.flatMap(({ channel }) => (channel in known ? [] : channel)));
      const messages = (await channels.getLastMessageFromPubnub(rows)) ?? [];
      const byChannel = new Map(messages.map((message) => [message.channel, message]));
      this.takeNews((channel) => byChannel.get(channel));
      const own = rows.flatMap(({ channel }) => this.rowOf(channel) ?? []).filter((row) => !row.lastMessageAlternate);
      await Promise.all([counting, this.readMarks(channels.getUniqueChannelUnreadIds(own))]);
    } catch (error) {
      log.error('What is new in the chats is not known.', error);
    }
  }

  /** Reads the last messages again: the one that was heard last may have been deleted. */
  private async readLast(names: readonly string[]): Promise<void> {
    const { channels, unreadCounts, log } = this.services;
    const rows = names.flatMap((name) => this.rowOf(name) ?? []);
    if (!rows.length) return;
    const messages = await channels.getLastMessageFromPubnub(rows);
    if (!messages) return;
    for (const { channel } of rows) {
      const last = messages.find((message) => message.channel === channel);
      Object.assign(this.watched.get(channel) ?? {}, { last });
      this.change(channel, (row) => channels.withLastMessage(last, row));
    }
    await unreadCounts.refreshUnreadCounts([...names]).catch((error: unknown) => log.error('What is new is not known.', error));
    this.draw();
  }

  private isNews(channel: string, date: unknown): boolean {
    return timeOf(this.watched.get(channel)?.last?.date_sent) > timeOf(date);
  }

  /** Takes over messages that are newer than the rows. */
  private takeNews(lastOf: (channel: string) => ChatMessage | undefined): void {
    this.grid()?.rearrange((rows) =>
      inOrder(
        (rows as Row[]).map((row) => {
          const message = lastOf(row.channel);
          const isNews = message && timeOf(message.date_sent) > timeOf(row.lastMessageDate);
          return isNews ? this.services.channels.getChannelFromMessage(message, row) : row;
        }),
      ),
    );
  }

  private async readMarks(names: string[]): Promise<void> {
    const { pubnub } = this.services;
    const groups = Array.from({ length: Math.ceil(names.length / MARKS_AT_ONCE) }, (_, at) =>
      names.slice(at * MARKS_AT_ONCE, (at + 1) * MARKS_AT_ONCE),
    );
    const histories = await Promise.all(groups.map((group) => firstValueFrom(pubnub.getBatchHistory(group, 1))));
    for (const [name, entries] of histories.flatMap((history) => Object.entries(history))) {
      const { channelId, userId } = pubnub.getChannelInfoByLastReadChannel(name);
      const marks = this.watched.get(channelId)?.marks;
      const upTo = lastReadOf(entries);
      if (marks && upTo > (marks.get(userId) ?? '')) marks.set(userId, upTo);
    }
    this.draw();
  }

  /** Reads a chat that is not in the list: it is new, or further down. */
  private async find(channel: string): Promise<void> {
    const { channels, session, log } = this.services;
    const grid = this.grid();
    if (!grid || !this.isOfThisKind(channel) || this.rowOf(channel)) return;
    const { filters, advancedFilters } = grid.sortsAndFilters ?? {};
    // The chat may not fit what the user searches or filters by.
    if (grid.loader.request.search || [filters, advancedFilters].flat(2).some(Boolean)) return;
    try {
      const found = await channels.getByChannel(channel);
      const me = session.userId ?? '';
      const isShown = found?.usersRef?.includes(me) && !found.archivesRef?.includes(me);
      if (found && isShown && !this.rowOf(channel)) this.add(found);
    } catch (error) {
      log.error('A new chat is not shown.', error);
    }
  }

  private async reread(channel: string): Promise<void> {
    const { channels, utils, session, log } = this.services;
    try {
      const found = await channels.getByChannel(channel);
      if (found?.usersRef?.includes(session.userId ?? '')) {
        // Without the last message, which is already known better here.
        const { _id, name, background, users, usersRef, others, channelPermissions } = found;
        utils.channelUpdated$.emit({ _id, channel, name, background, users, usersRef, others, channelPermissions });
      } else {
        this.remove(channel);
        utils.channelArchiveUpdated$.emit();
      }
    } catch (error) {
      log.error('What a chat is called now is not known.', error);
    }
  }

  // Drawing

  private isOfThisKind(channel: string): boolean {
    return this.services.channels.collectionOf({ channel }) === this.collectionName;
  }

  private rowOf(channel: string): Row | undefined {
    return (this.grid()?.getData() as Row[] | undefined)?.find((row) => row.channel === channel);
  }

  private change(channel: string, by: (row: Row) => Row): void {
    this.grid()?.rearrange((rows) => inOrder((rows as Row[]).map((row) => (row.channel === channel ? by(row) : row))));
  }

  /** Draws the row of one chat, or all rows. */
  private draw(channel?: string): void {
    this.grid()?.rearrange((rows) =>
      (rows as Row[]).map((row) => (channel === undefined || row.channel === channel ? this.withStatus(row) : row)),
    );
  }

  /** The row with its current status; the same object when nothing has changed. */
  private withStatus(row: Row): Row {
    const { unreadCounts, pubnub, channels } = this.services;
    const { marks, typing } = this.watched.get(row.channel) ?? {};
    const unreads = unreadCounts.getUnreadCounts()[row.channel] ?? 0;
    const [other] = row.others ?? [];
    const isOnline = this.collectionName === 'channel' && other !== undefined && pubnub.isOnline(other._id);
    const names = [...(typing?.keys() ?? [])];
    const before = Object.keys(row.chatStatus?.typing ?? {});
    const isSame = (row.unreads ?? 0) === unreads && (row.isOnline ?? false) === isOnline && names.join() === before.join();
    const told = isSame
      ? row
      : { ...row, unreads, isOnline, chatStatus: { typing: Object.fromEntries(names.map((id) => [id, true])) } };
    const read = [...(marks ?? [])].map(([_id, time]) => ({ channelId: row.channel, _id, time }));
    return read.length ? channels.updateChannelLastRead(told, read) : told;
  }
}

const inOrder = (rows: Row[]): Row[] => rows.toSorted(byLastMessage);
const timeOf = (date: unknown): number => (date ? new Date(date as string).getTime() : 0);

/**
 * Tells who is online and who is typing, and gives the channels their names. Unsubscribing leaves a channel, once its last
 * subscriber has gone.
 */
import { Injectable, inject } from '@angular/core';
import { type KeptMessage, MAIN_CHANNEL, onlineChannel } from '@contract/realtime';
import { ProceduresService } from '@core/data/procedures.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import type { SessionUser } from '@core/session/session-state';
import { generateUniqueId } from '@helpers/ids';
import { userDisplayName } from '@helpers/text';
import { type Observable, Subscription, filter, map, merge } from 'rxjs';
import { RealtimeService } from '../realtime.service';

export interface ChatSender {
  id: string;
  username: string;
  image: unknown;
}

interface MultiSyncMessage {
  type: 'leavechannel';
  syncId: string;
}

/**
 * −1: gone; 1: present; 2: present, and a change of whether he types. `wasThere` is set for people who were there before
 * this client.
 */
export type ChannelPresence = [userId: string, code: -1 | 1 | 2, wasThere?: true];
type Timed<T> = T & { timetoken: string };

const GROUP = 'group_';
const LAST_READ = 'lastread_';

@Injectable({ providedIn: 'root' })
export class PubnubService {
  /** Tells this client from other clients of the same user. */
  readonly syncId = generateUniqueId();
  private readonly realtime = inject(RealtimeService);
  private readonly procedures = inject(ProceduresService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private main = new Subscription();

  /** The user, as the receivers of his messages see him; undefined while nobody is signed in. */
  get sender(): ChatSender | undefined {
    const { user, userId: id } = this.session;
    return id ? { id, username: userDisplayName(user), image: user?.['imageData'] } : undefined;
  }

  /** Shows the user as online. Answers the messages to the user and to his groups. */
  init({ _id: id }: SessionUser): Observable<Timed<object>> {
    this.disconnect();
    this.main.add(this.realtime.join(MAIN_CHANNEL).subscribe());
    const groups = this.authentication.isAdmin() ? [] : (this.session.groups ?? []);
    return merge(...[id, ...groups].map((channel) => this.join(channel)));
  }

  /** The messages of a channel, each with its sending time. */
  join<Message extends object>(channel: string): Observable<Timed<Message>> {
    return this.realtime.listen(channel).pipe(map(({ message, timetoken }) => ({ ...(message as Message), timetoken })));
  }

  publish(channel: string | string[], message: unknown): void {
    this.realtime.publish(channel, message);
  }

  getChannelPresence(channel: string): Observable<ChannelPresence> {
    return this.realtime.presence(channel).pipe(
      map((event): ChannelPresence => {
        if (event.action === 'leave' || event.action === 'timeout') return [event.uuid, -1];
        const code = event.state?.['isTyping'] === undefined ? 1 : 2;
        return event.wasThere ? [event.uuid, code, true] : [event.uuid, code];
      }),
    );
  }

  /** Emits when others in the channel start or stop typing. */
  getChannelTyping(channel: string): Observable<[userId: string, isTyping: boolean]> {
    return this.realtime.presence(channel).pipe(
      filter(({ uuid }) => uuid !== this.sender?.id),
      map((event) => [event.uuid, 'state' in event && event.state?.['isTyping'] === 'true']),
    );
  }

  setIsTyping(channel: string, isTyping: boolean): void {
    this.realtime.setState(channel, { isTyping: isTyping ? 'true' : 'false' });
  }

  /** Works only for people who are followed by `getOnlineStatusChanges`. The user himself counts as offline. */
  isOnline(userId: string): boolean {
    return userId !== this.sender?.id && this.realtime.isAnybodyIn(onlineChannel(userId));
  }

  /** Follows these people, and emits when one of them comes or goes. */
  getOnlineStatusChanges(userIds: readonly string[]): Observable<void> {
    return merge(...userIds.map((id) => this.realtime.presence(onlineChannel(id)))).pipe(map(() => undefined));
  }

  /** Everybody in the company who is online now: in a large one a long list, for those alone who need it whole. */
  getOnlineUsers(): Observable<ReadonlySet<string>> {
    const reading = this.procedures.call('realtimePresence', { channel: MAIN_CHANNEL });
    return reading.pipe(map((people) => new Set(Object.keys(people))));
  }

  /** The newest messages of each channel, oldest first. With `after` the first ones that follow that time. */
  getBatchHistory(channels: string[], count: number, after?: string): Observable<Record<string, KeptMessage[]>> {
    const range = after ? { start: after, reverse: true } : {};
    return this.procedures.call('realtimeHistory', { channels, count, ...range }).pipe(map((answer) => answer.channels));
  }

  /** How many messages of others the user has not read in each chat; `read` says how far he has read them, as far as only this device knows. */
  getUnreadCounts(chats: string[], read: Record<string, string>): Observable<Record<string, number>> {
    return this.procedures.call('realtimeUnread', { chats, read });
  }

  /** Ends what `init` began: the user is no longer shown as online. */
  disconnect(): void {
    this.main.unsubscribe();
    this.main = new Subscription();
  }

  /** When the user has left a chat on another client, subscribes anew to the channels that he may still read. */
  followOtherClients(): Subscription {
    return this.realtime.join(this.syncChannel).subscribe((message) => {
      const { type, syncId } = message as MultiSyncMessage;
      if (type === 'leavechannel' && syncId !== this.syncId) this.realtime.reconnect();
    });
  }

  tellOtherClients(): void {
    this.publish(this.syncChannel, { type: 'leavechannel', syncId: this.syncId } satisfies MultiSyncMessage);
  }

  // Names of channels

  private get syncChannel(): string {
    // The single brace belongs to the name, as other clients use it.
    return `{MULTI_SYNC_${this.session.userId}`;
  }

  get notificationChatChannel(): string {
    return `notification_chat_${this.session.userId}`;
  }

  /** The id of the direct chat of two people. */
  getChannelId(userId: string, otherId: string): string {
    return [userId, otherId].sort().join('_');
  }

  isGroupChannel(channel: string): boolean {
    return channel.startsWith(GROUP);
  }

  /** The channel in which a reader marks how far he has read a chat. */
  getUnreadChannelId(channelId: string, userId = this.session.userId): string {
    return `${LAST_READ}${channelId}_${userId}`;
  }

  getChannelInfoByLastReadChannel(name: string): { channelId: string; userId: string } {
    const end = name.lastIndexOf('_');
    return { channelId: name.slice(LAST_READ.length, end), userId: name.slice(end + 1) };
  }

  /** The time of the server's clock, in units of 100 nanoseconds. */
  getCurrentTime(date: Date = new Date(this.realtime.now())): string {
    return `${date.getTime()}0000`;
  }
}

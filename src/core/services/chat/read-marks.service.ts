/**
 * Notes how far the user has read each chat. A mark that could not be sent, because the network failed or the client was
 * closed, is sent later.
 */
import { Injectable, inject } from '@angular/core';
import type { KeptMessage } from '@contract/realtime';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { LocalStorageService } from '../local-storage.service';
import { LogService } from '../log.service';
import { ConnectionLost, RealtimeService } from '../realtime.service';
import { PubnubService } from './pubnub.service';

/** Tells the user's other clients that he has read a chat on this one. */
export interface ChatReadSignal {
  name: 'chat_read';
  channelId: string;
  syncId: string;
}

/** How far somebody has read a chat. In the chat's "live_" channel it also names its type and the reader. */
export interface LastReadMarker {
  channel: string;
  message: string;
  /** "deleted" says, in that channel, that a message was taken back. */
  type?: 'lastread' | 'deleted';
  userId?: string;
}

/**
 * How far a reader has got, by his marks; "0" when he has read nothing. The highest mark counts, whatever the order in which
 * they arrived.
 */
export const lastReadOf = (entries: readonly KeptMessage[] = []): string =>
  entries.reduce((latest, { message }) => {
    const upTo = String((message as LastReadMarker | undefined)?.message ?? '0');
    return upTo > latest ? upTo : latest;
  }, '0');

/** Time tokens by the names of the channels for marks. Each name contains the chat and its reader. */
type Marks = Record<string, string>;
/** The stored entry with marks that the backend does not have yet. */
const WAITING = 'chat.read';

@Injectable({ providedIn: 'root' })
export class ReadMarksService {
  private readonly realtime = inject(RealtimeService);
  private readonly pubnub = inject(PubnubService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly storage = inject(LocalStorageService);
  private readonly log = inject(LogService);
  private readonly known: Marks = this.waiting;

  constructor() {
    this.realtime.connected$.subscribe(() => this.sendWaiting());
    if (this.realtime.isConnected()) this.sendWaiting();
  }

  /** Somebody who is signed in as another user marks nothing as read. Without `isTold` the others in the chat hear nothing of it. */
  mark(channelId: string, upTo: string, isTold = true): void {
    if (this.authentication.isImpersonating()) return;
    const name = this.pubnub.getUnreadChannelId(channelId);
    this.known[name] = upTo;
    this.storage.setObject(WAITING, { ...this.waiting, [name]: upTo });
    void this.send(name, upTo, isTold);
  }

  /** How far the user has read: the later one of the backend's mark and his own, which the backend may not have yet. */
  latest(channelId: string, told: string): string {
    const own = this.known[this.pubnub.getUnreadChannelId(channelId)] ?? '0';
    return own > told ? own : told;
  }

  private get waiting(): Marks {
    return this.storage.getObject<Marks>(WAITING) ?? {};
  }

  private sendWaiting(): void {
    for (const [name, upTo] of Object.entries(this.waiting)) {
      if (this.pubnub.getChannelInfoByLastReadChannel(name).userId === this.session.userId) void this.send(name, upTo);
    }
  }

  private async send(name: string, upTo: string, isTold = true): Promise<void> {
    const { channelId, userId } = this.pubnub.getChannelInfoByLastReadChannel(name);
    const marker: LastReadMarker = { channel: name, message: upTo };
    try {
      await this.realtime.deliver(name, marker);
      if (isTold) this.realtime.publish(`live_${channelId}`, { ...marker, type: 'lastread', userId });
      const read: ChatReadSignal = { name: 'chat_read', channelId, syncId: this.pubnub.syncId };
      this.realtime.publish(this.pubnub.notificationChatChannel, read);
    } catch (error) {
      // The mark stays stored and is sent when the connection is back.
      if (error instanceof ConnectionLost) return;
      this.log.error('How far a chat has been read is not kept.', error);
    }
    const { [name]: sent, ...others } = this.waiting;
    if (sent === upTo) this.storage.setObject(WAITING, others);
  }
}

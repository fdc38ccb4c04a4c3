/** What viewers send during a broadcast: comments and hearts. Also says who is watching, and when the broadcast ends. */
import { signal } from '@angular/core';
import type { ChatMessage } from '@core/services/chat/chat-message';
import type { ChatMessagesService } from '@core/services/chat/chat-messages.service';
import type { PubnubService } from '@core/services/chat/pubnub.service';
import type { RealtimeService } from '@core/services/realtime.service';
import type { ChatMessageDisplay } from '@design-system/chat/chat-message-display';
import { dateOfToken } from '@design-system/chat/chat-message-display';
import type { User } from '@models/user.model';
import { Subscription } from 'rxjs';

const BROADCAST_END = 'broadcastEnd';

/** `sender` has the user's name and picture, as the backend also writes them. */
type Said = Partial<ChatMessage> & {
  sender?: Partial<User>;
  options?: { floatingAnimationParams?: { type: string; icon: string } };
};

interface Services {
  pubnub: PubnubService;
  realtime: RealtimeService;
  history: ChatMessagesService;
  user: Partial<User> & { _id: string };
}

export class BroadcastTalk {
  readonly messages = signal<readonly ChatMessageDisplay[]>([]);
  /** The ids of the users who are watching, without the one who films. */
  readonly viewers = signal<readonly string[]>([]);
  /** The ids of all who have watched or commented. */
  readonly visitors = new Set<string>();
  private readonly subscription = new Subscription();

  constructor(
    readonly channel: string,
    private readonly hostId: string,
    private readonly services: Services,
    private readonly on: { heart(icon: string): void; end(): void },
  ) {}

  /** Begins to receive comments, hearts and who is watching. */
  join(): void {
    const { pubnub, realtime } = this.services;
    this.subscription.add(pubnub.join<Said>(this.channel).subscribe((message) => this.take(message)));
    this.subscription.add(pubnub.getChannelPresence(this.channel).subscribe(([id, code]) => this.onPresence(id, code > 0)));
    // Loads the comments that were missed while the connection was lost.
    this.subscription.add(realtime.missed$.subscribe(() => void this.read()));
  }

  /** Loads all comments so far. */
  async read(): Promise<void> {
    const said = await this.services.history.onFetchAllMessages(this.channel, '0').catch((): ChatMessage[] => []);
    this.show(said as Said[]);
  }

  async say(message: string): Promise<void> {
    await this.services.realtime.deliver(this.channel, this.compose({ message }));
  }

  sendHeart(): void {
    this.publish({ floatingAnimationParams: { type: 'icon', icon: 'heart' } });
  }

  tellEnd(): void {
    this.publish({ notificationParams: { notificationType: BROADCAST_END, hidden: true } } as Said['options']);
  }

  leave(): void {
    this.subscription.unsubscribe();
  }

  private publish(options: Said['options']): void {
    this.services.pubnub.publish(this.channel, this.compose({ message: '', options }));
  }

  private compose(message: Said): Said {
    const { _id, firstName, lastName, username, imageData } = this.services.user;
    const sender = { _id, firstName, lastName, username, imageData };
    return { ...message, channel: this.channel, sender_id: _id, sender, date_sent: new Date() };
  }

  private take(message: Said): void {
    const { floatingAnimationParams: animation, notificationParams: notice } = message.options ?? {};
    if (animation) this.on.heart(animation.icon);
    else if (notice) {
      // Only the user who films can end the broadcast: the same message from a viewer is ignored.
      if (notice.notificationType === BROADCAST_END && message.sender_id === this.hostId) this.on.end();
    } else this.show([message]);
  }

  private show(said: readonly Said[]): void {
    const known = new Set(this.messages().map(({ timetoken }) => timetoken));
    const added = said.flatMap((message): ChatMessageDisplay | [] => {
      const { sender, sender_id, message: content, timetoken, options } = message;
      if (!sender || !content || !timetoken || known.has(timetoken)) return [];
      if (options?.floatingAnimationParams || options?.notificationParams) return [];
      if (sender_id && sender_id !== this.hostId) this.visitors.add(sender_id);
      const isAlternate = sender_id !== this.services.user._id;
      return {
        content,
        timetoken,
        sender_id,
        isAlternate,
        readonly: true,
        isLiveComment: true,
        author: sender,
        time: dateOfToken(timetoken),
      };
    });
    const byTime = (one: ChatMessageDisplay, other: ChatMessageDisplay): number =>
      (one.timetoken ?? '').localeCompare(other.timetoken ?? '');
    if (added.length) this.messages.update((messages) => [...messages, ...added].sort(byTime));
  }

  private onPresence(id: string, isHere: boolean): void {
    if (id === this.hostId) return;
    if (isHere) this.visitors.add(id);
    this.viewers.update((viewers) => [...viewers.filter((viewer) => viewer !== id), ...(isHere ? [id] : [])]);
  }
}

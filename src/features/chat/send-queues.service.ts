/** The queues of all chats. They stay when the user leaves a page, and their messages are still sent after the client was closed. */
import { Injectable, inject } from '@angular/core';
import type { ChatMessage } from '@core/services/chat/chat-message';
import { ChatMessagesService } from '@core/services/chat/chat-messages.service';
import { EventTrackingService } from '@core/services/event-tracking.service';
import { LocalForageService } from '@core/services/local-forage.service';
import { LogService } from '@core/services/log.service';
import { RealtimeService } from '@core/services/realtime.service';
import { TranslateService } from '@core/services/translate.service';
import { unsentWorkChanged$ } from '@core/data/offline/unsent-changes';
import { tellOnlyInMemory } from '@core/platform/page-memory';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import type { ChatChannel } from '@models/chat-channel.model';
import { UtilsService } from '@shell/utils/utils.service';
import { Subject, type Subscription, firstValueFrom, race, take, timer } from 'rxjs';
import { ChannelService } from './channel.service';
import { type ChatQueueItem, SendQueue } from './send-queue';
import { type KeptMessage, WaitingMessages } from './waiting-messages';

/** A message without an answer is sent again after this time, and whenever the device is connected again. */
const AGAIN_MS = 10_000;
/** Milliseconds within which a message that can be sent is usually sent. */
const USUAL_MS = 5000;

/** A message that can't be sent, as its author is no longer in the team. */
export interface LeftMessage {
  message: ChatMessage;
  reason: string;
  giveUp(): void;
}

@Injectable({ providedIn: 'root' })
export class SendQueuesService {
  /** After a message was refused because its author is no longer in the team. */
  readonly left$ = new Subject<void>();

  private readonly messages = inject(ChatMessagesService);
  private readonly channels = inject(ChannelService);
  private readonly realtime = inject(RealtimeService);
  private readonly store = inject(LocalForageService);
  private readonly waiting = inject(WaitingMessages);
  private readonly session = inject(SessionService);
  private readonly tracking = inject(EventTrackingService);
  private readonly utils = inject(UtilsService);
  private readonly log = inject(LogService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly queues = new Map<string, SendQueue>();
  /** By the key of a waiting message: lets other browser tabs send it. */
  private readonly holds = new Map<string, () => void>();
  private uploads?: Subscription;
  private restoring?: Promise<void>;
  /** Whether the last message that was tried did not get through. */
  private isStuck = false;

  constructor() {
    inject(AuthenticationService).logout$.subscribe(() => this.stop());
    // Loaded now: without a network it would fail, and browsers remember that, so that no photo is sent before a reload.
    this.utils.loadFlowsAhead('onProcessMediaData');
  }

  /** The queue of a chat. It gets the chat's record each time, which may have changed. */
  of(channel: ChatChannel): SendQueue {
    const known = this.queues.get(channel.channel);
    if (known) known.channel = channel;
    const queue = known ?? this.create(channel);
    this.queues.set(channel.channel, queue);
    return queue;
  }

  /** Sends the messages that wait on this device since the user closed the client or another tab. */
  restore(): Promise<void> {
    // Two runs at the same time would each send some of the messages, in a wrong order.
    return (this.restoring ??= this.takeUp().finally(() => (this.restoring = undefined)));
  }

  private async takeUp(): Promise<void> {
    const keys = await this.waiting.findKeys();
    const kept: KeptMessage[] = [];
    for (const key of keys) {
      if (!(await this.hold(key))) continue;
      const entry = await this.store.get<KeptMessage>(key);
      if (entry) kept.push(entry);
    }
    kept.sort((one, other) => (one.item.time < other.item.time ? -1 : 1));
    const chats = new Map(kept.map(({ channel }) => [channel.channel, channel]));
    for (const [id, chat] of chats) {
      this.of(chat).restore(kept.flatMap(({ channel, item }) => (channel.channel === id ? item : [])));
    }
  }

  /** The same, and waits a moment for it. What is not sent by then is sent later, as the queues go on. */
  async sendWaiting(): Promise<void> {
    await this.restore();
    const isSent = Promise.all([...this.queues.values()].map((queue) => queue.whenIdle()));
    await Promise.race([isSent, firstValueFrom(timer(USUAL_MS))]);
  }

  /** After the user signs out nothing more is sent. */
  stop(): void {
    for (const queue of this.queues.values()) queue.stop();
    for (const release of this.holds.values()) release();
    this.queues.clear();
    this.holds.clear();
    this.uploads?.unsubscribe();
    this.uploads = undefined;
  }

  private create(channel: ChatChannel): SendQueue {
    const queue: SendQueue = new SendQueue(channel, {
      userId: this.session.userId ?? '',
      now: () => new Date(this.realtime.now()).toISOString(),
      send: (message) => this.messages.sendChatMessage({ ...message, record: (sent) => this.record(queue, sent) }),
      upload: (medium) => this.utils.onProcessMediaData(medium),
      whenConnected: () => {
        this.tellWaiting(true);
        return firstValueFrom(race(this.realtime.connected$, timer(AGAIN_MS)).pipe(take(1)));
      },
      isConnected: () => this.realtime.isConnected(),
      keep: (item) => this.keep(queue.channel, item),
      forget: (item) => this.forget(item),
      onUploading: (uploading) => this.tellUploading({ uploading, srcTarget: queue.srcTarget }),
      onSent: (message) => this.onSent(queue.channel, message),
      onFailed: (error) => this.onFailed(queue, error),
    });
    return queue;
  }

  /** The messages that wait in teams which are no longer open to the user, so that he finds them nowhere else. */
  async findLeft(): Promise<LeftMessage[]> {
    await this.restore();
    const left = [...this.queues.values()].map(async (queue) => {
      const refused = queue.bubbles.filter(({ options }) => options?.hasFailed);
      const reason = refused.length ? await this.reasonOf(queue) : undefined;
      return refused.flatMap((message) =>
        reason ? { message, reason, giveUp: () => queue.drop(message.options?.queueId ?? '') } : [],
      );
    });
    return (await Promise.all(left)).flat();
  }

  /** Why nothing can be sent there any more; nothing while the user is in the chat. Direct chats are made again. */
  private async reasonOf({ channel: { channel, name = '' } }: SendQueue): Promise<string | undefined> {
    if (this.session.isExternal || this.channels.collectionOf({ channel }) !== 'channels') return undefined;
    const chat = await this.channels.getByChannel(channel).catch(() => undefined);
    const isOut = chat === null || (chat && !chat.usersRef?.includes(this.session.userId ?? ''));
    return isOut ? this.translate.get('MESSAGELEFT', { name }) : undefined;
  }

  private async onFailed(queue: SendQueue, error: unknown): Promise<void> {
    this.log.error('A chat message was not sent.', error);
    const message = await this.reasonOf(queue);
    if (!message) return;
    this.left$.next();
    const look = { icon: 'warning', iconColor: 'danger', closeButtonText: 'ZUVEXAOK' };
    void this.dialog.toast({ message, position: 'top', duration: 10_000, ...look });
  }

  private onSent(channel: ChatChannel, message: ChatMessage): void {
    this.tracking.trackEvent('chatSendMessage', { channel_id: channel._id, message_type: message.type });
    this.utils.channelMessageSent$.emit(message);
  }

  /** Stores the message as the chat's last one. If the other person has deleted a chat of two people, the chat is created again. */
  private async record(queue: SendQueue, message: ChatMessage): Promise<string | undefined> {
    const { channel } = queue;
    if (this.session.isExternal) return channel._id;
    try {
      await this.channels.saveLastMessage(channel, message).catch(async (error: unknown) => {
        const revived = await this.channels.revive(channel);
        if (!revived) throw error;
        queue.channel = revived;
        this.utils.channelUpdated$.emit(revived);
        await this.channels.saveLastMessage(revived, message);
      });
    } catch (error) {
      this.log.error('The last message of a chat is not kept.', error);
    }
    return queue.channel._id;
  }

  /** Tells the pages about a running upload, so that they ask before the user leaves them. If he leaves all the same, the upload ends. */
  private tellUploading(params: { uploading: boolean; srcTarget: string }): void {
    const { notifier } = this.utils.registerState('chat.upload', 'update', (_, next: object) => next);
    this.uploads?.unsubscribe();
    void this.utils.updateState('chat.upload', { name: 'update', params });
    this.uploads = params.uploading
      ? notifier.subscribe((state: { uploading?: boolean }) => !state.uploading && this.abandonUploads())
      : undefined;
  }

  private abandonUploads(): void {
    for (const queue of this.queues.values()) queue.abandonUpload();
  }

  private async keep({ _id, channel, name, users, others }: ChatChannel, item: ChatQueueItem): Promise<void> {
    const key = this.waiting.keyOf(item.queueId);
    void this.hold(key);
    try {
      if (!(await this.store.set(key, { channel: { _id, channel, name, users, others }, item }))) tellOnlyInMemory();
    } catch (error) {
      this.log.error('A waiting message is not kept.', error);
    }
  }

  private forget({ queueId }: ChatQueueItem): void {
    const key = this.waiting.keyOf(queueId);
    this.store.remove(key).catch((error: unknown) => this.log.error('A sent message is still kept.', error));
    this.holds.get(key)?.();
    this.holds.delete(key);
    this.tellWaiting(false);
  }

  /** Most messages are sent at once. Their number is only shown when one of them did not get through. */
  private tellWaiting(isStuck: boolean): void {
    if (isStuck || this.isStuck) unsentWorkChanged$.next();
    this.isStuck = isStuck;
  }

  /** Makes sure that only one browser tab sends a waiting message. False while another tab that is still open has it. */
  private async hold(key: string): Promise<boolean> {
    if (this.holds.has(key)) return true;
    const locks = navigator.locks as LockManager | undefined;
    if (!locks) return true;
    return new Promise((resolve) => {
      void locks.request(key, { ifAvailable: true }, (lock) => {
        resolve(lock !== null);
        return lock && new Promise<void>((release) => this.holds.set(key, release));
      });
    });
  }
}

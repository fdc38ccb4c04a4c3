/**
 * What waits to be said in one chat. One message goes after the other; each is repeated until the server has it, which knows
 * it by its `queueId` and keeps it once. What is refused steps aside, and goes again when the user asks for it.
 */
import type { ChatMessage } from '@core/services/chat/chat-message';
import type { ChatDocument, ChatMessageOptions } from '@models/chat-message-options';
import { imageTag } from '@core/services/chat/chat-message';
import type { SentMessage } from '@core/services/chat/chat-messages.service';
import { concernsAll } from '@core/data/offline/sync-failures';
import { ConnectionLost } from '@core/services/realtime.service';
import type { MediaPayload } from '@design-system/chat/composer/composer-settings';
import { ChatMessageType, isWordsMessageType } from '@design-system/foundation/helpers/chat-media';
import { generateUniqueId } from '@design-system/foundation/helpers/ids';
import type { UploadedMedia } from '@design-system/foundation/helpers/media-url';
import type { ChatChannel } from '@models/chat-channel.model';
import type { Mention } from '@models/mention';
import { Subject } from 'rxjs';

export interface ChatQueueItem {
  queueId: string;
  type: ChatMessageType;
  /** Markup, or a medium: a file of this device until it is uploaded. */
  payload: MediaPayload;
  requireUpload?: boolean;
  /** Its address stands in the text, too, for clients that know nothing else. */
  isTagged?: boolean;
  options?: Pick<ChatMessageOptions, 'annotationData' | 'dimensionData' | 'duration'>;
  mentions?: Mention[];
  replyMessage?: ChatMessage['replyMessage'];
  /** When it was written. */
  time: string;
  hasFailed?: boolean;
}

/** What the queue needs of the client. */
export interface QueueSurroundings {
  userId: string;
  now(): string;
  send(message: SentMessage): Promise<ChatMessage | undefined>;
  upload(medium: unknown): Promise<UploadedMedia>;
  /** Resolves when it is worth another try. */
  whenConnected(): Promise<unknown>;
  isConnected(): boolean;
  /** Outlasts the page. */
  keep(item: ChatQueueItem): unknown;
  forget(item: ChatQueueItem): unknown;
  onUploading(isUploading: boolean): unknown;
  onSent(message: ChatMessage): unknown;
  onFailed(error: unknown): unknown;
}

class UploadLeft extends Error {}

export class SendQueue {
  /** Each message as it is now: waiting, sent or refused. */
  readonly changes$ = new Subject<ChatMessage>();
  isUploading = false;
  /** "popup" for the small chat, which stays when the page is left. */
  srcTarget = '';
  /** What the user has begun to write in this chat, while he looks elsewhere. */
  draft?: Pick<ChatQueueItem, 'mentions'> & { text: string };

  private items: ChatQueueItem[] = [];
  private isRunning = false;
  private isStopped = false;
  /** Ends the upload that the user left. */
  private leaveUpload?: () => void;
  private readonly pictures = new Map<string, string>();

  constructor(
    public channel: ChatChannel,
    private readonly around: QueueSurroundings,
  ) {}

  /** What a page shows that opens while something waits. */
  get bubbles(): ChatMessage[] {
    return this.items.map((item) => this.bubbleOf(item));
  }

  get isEmpty(): boolean {
    return !this.items.length;
  }

  /** Answers the bubble, which is there at once. */
  add(item: Omit<ChatQueueItem, 'queueId' | 'time'>): ChatMessage {
    const added = { ...item, queueId: generateUniqueId(), time: this.around.now() };
    this.items.push(added);
    this.around.keep(added);
    const bubble = this.bubbleOf(added);
    this.changes$.next(bubble);
    void this.handleQueue();
    return bubble;
  }

  /** What was written before the page was loaded goes first. */
  restore(items: readonly ChatQueueItem[]): void {
    this.items.unshift(...items.filter(({ queueId }) => !this.find(queueId)));
    void this.handleQueue();
  }

  retry(queueId: string): void {
    const item = this.find(queueId);
    if (!item?.hasFailed) return;
    this.change(item, { hasFailed: false });
    void this.handleQueue();
  }

  /** The user does without it. */
  drop(queueId: string): void {
    const item = this.find(queueId);
    if (!item) return;
    this.remove(item);
    this.changes$.next({ ...this.bubbleOf(item), isDeleted: true });
  }

  /** The upload ends, and what waits behind it goes on. */
  abandonUpload(): void {
    this.leaveUpload?.();
  }

  stop(): void {
    this.isStopped = true;
    this.leaveUpload?.();
    for (const address of this.pictures.values()) URL.revokeObjectURL(address);
  }

  private find(queueId: string): ChatQueueItem | undefined {
    return this.items.find((item) => item.queueId === queueId);
  }

  private async handleQueue(): Promise<void> {
    if (this.isRunning) return;
    this.isRunning = true;
    try {
      for (let item = this.next(); item; item = this.next()) await this.handle(item);
    } finally {
      this.isRunning = false;
    }
  }

  private next(): ChatQueueItem | undefined {
    return this.isStopped ? undefined : this.items.find(({ hasFailed }) => !hasFailed);
  }

  private async handle(item: ChatQueueItem): Promise<void> {
    try {
      if (item.requireUpload || hasDrawing(item)) await this.uploadMedia(item);
      const message = await this.around.send(this.messageOf(item));
      // Nobody is signed in any more.
      if (!message) return this.stop();
      if (!this.find(item.queueId)) return;
      this.remove(item);
      this.changes$.next(message);
      this.around.onSent(message);
    } catch (error) {
      if (this.isStopped) return;
      const mayHelp = error instanceof ConnectionLost || concernsAll(error) || !this.around.isConnected();
      if (mayHelp && !(error instanceof UploadLeft)) {
        await this.around.whenConnected();
      } else {
        this.around.onFailed(error);
        this.change(item, { hasFailed: true });
      }
    }
  }

  /** Once uploaded, a file is not sent again with the next try. */
  private async uploadMedia(item: ChatQueueItem): Promise<void> {
    const left = new Promise<never>((_, reject) => (this.leaveUpload = () => reject(new UploadLeft())));
    this.setUploading(true);
    try {
      if (item.requireUpload) {
        const { url, dimensionData, duration } = await Promise.race([this.around.upload(item.payload), left]);
        const size = dimensionData as ChatMessageOptions['dimensionData'];
        const options = {
          ...item.options,
          dimensionData: item.options?.dimensionData ?? size,
          duration: item.options?.duration ?? duration,
        };
        this.change(item, { payload: storedFile(item, url), requireUpload: false, isTagged: true, options });
      }
      if (hasDrawing(item)) {
        const notes = item.options?.annotationData as { drawings: string };
        const { url } = await Promise.race([this.around.upload(notes.drawings), left]);
        this.change(item, { options: { ...item.options, annotationData: { ...notes, drawings: url } } });
      }
    } finally {
      this.leaveUpload = undefined;
      this.setUploading(false);
    }
  }

  private setUploading(isUploading: boolean): void {
    this.isUploading = isUploading;
    this.around.onUploading(isUploading);
  }

  private change(item: ChatQueueItem, changes: Partial<ChatQueueItem>): void {
    Object.assign(item, changes);
    if (!this.find(item.queueId)) return;
    this.around.keep(item);
    this.changes$.next(this.bubbleOf(item));
  }

  private remove(item: ChatQueueItem): void {
    this.items = this.items.filter((other) => other !== item);
    this.around.forget(item);
  }

  private messageOf(item: ChatQueueItem): SentMessage {
    const { type, payload, isTagged, queueId, options, mentions, replyMessage } = item;
    const { channel } = this;
    const receiverId = channel.others?.[0]?._id;
    if (!receiverId) throw new Error('Nobody else is in this chat');
    const content = isWordsMessageType(item.type)
      ? { text: payload as string }
      : { text: isTagged && typeof payload === 'string' ? imageTag(payload) : null, payload: payload as string | ChatDocument };
    return {
      channel: channel.channel,
      receiverId,
      channels: channel,
      entityId: channel._id,
      type,
      ...content,
      mentions,
      replyMessage,
      options: { ...options, queueId, isLoading: false, sentButNotPropagated: false },
    };
  }

  /** How the message looks until the server has it. */
  private bubbleOf(item: ChatQueueItem): ChatMessage {
    const { type, payload, queueId, options, mentions, replyMessage, time, hasFailed = false } = item;
    const isText = isWordsMessageType(item.type);
    return {
      channel: this.channel.channel,
      sender_id: this.around.userId,
      date_sent: time,
      type,
      mentions,
      replyMessage,
      ...(isText ? { message: payload as string } : { payload: this.shownPayload(item) }),
      options: { ...options, queueId, isLoading: !hasFailed, hideLoading: isText, sentButNotPropagated: true, hasFailed },
    };
  }

  private shownPayload({ payload, queueId }: ChatQueueItem): ChatMessage['payload'] {
    if (!(payload instanceof Blob)) return payload as string | ChatDocument;
    const address = this.pictures.get(queueId) ?? URL.createObjectURL(payload);
    this.pictures.set(queueId, address);
    return address;
  }
}

const hasDrawing = ({ options }: ChatQueueItem): boolean => {
  const { drawings } = (options?.annotationData ?? {}) as { drawings?: unknown };
  return typeof drawings === 'string' && drawings.startsWith('data:');
};

/** Documents travel with their names. */
function storedFile({ type, payload }: ChatQueueItem, _downloadURL: string): MediaPayload {
  if (type !== ChatMessageType.document || !(payload instanceof File)) return _downloadURL;
  return { _downloadURL, _filename: payload.name, size: payload.size, mimeType: payload.type };
}

/**
 * The messages of one chat that wait to be sent. They are sent one after the other, each again and again until the server has it. The
 * server knows a message by its `queueId` and keeps it once. A refused message lets the others pass, and is sent again when the user asks
 * for it.
 */
import type { ChatMessage } from '@core/services/chat/chat-message';
import type { ChatDocument, ChatMessageOptions } from '@models/chat-message-options';
import { imageTag } from '@core/services/chat/chat-message';
import type { SentMessage } from '@core/services/chat/chat-messages.service';
import { isLocalFile } from '@core/data/local-file';
import { waitsHere } from '@core/data/failures';
import { ConnectionLost } from '@core/services/realtime.service';
import type { MediaPayload } from '@design-system/chat/composer/composer-settings';
import { ChatMessageType, isWordsMessageType } from '@helpers/chat-media';
import { generateUniqueId } from '@helpers/ids';
import type { UploadedMedia } from '@helpers/media-url';
import type { ChatChannel } from '@models/chat-channel.model';
import type { Mention } from '@models/mention';
import { Subject, firstValueFrom } from 'rxjs';

export interface ChatQueueItem {
  queueId: string;
  type: ChatMessageType;
  /** The text with its markup, or a medium: a file of this device until it is uploaded. */
  payload: MediaPayload;
  /** Whether the text also contains the address of the medium, for clients that only show texts. */
  isTagged?: boolean;
  options?: Pick<ChatMessageOptions, 'annotationData' | 'dimensionData' | 'duration'>;
  mentions?: Mention[];
  replyMessage?: ChatMessage['replyMessage'];
  /** When the user wrote the message. */
  time: string;
  hasFailed?: boolean;
}

/** What the queue needs from the rest of the client. */
export interface QueueSurroundings {
  userId: string;
  now(): string;
  send(message: SentMessage): Promise<ChatMessage | undefined>;
  upload(medium: unknown): Promise<UploadedMedia>;
  /** Resolves when a further try may succeed. */
  whenConnected(): Promise<unknown>;
  isConnected(): boolean;
  /** Keeps the message on the device, so that it is sent even if the user closes the page before. */
  keep(item: ChatQueueItem): unknown;
  forget(item: ChatQueueItem): unknown;
  onUploading(isUploading: boolean): unknown;
  onSent(message: ChatMessage): unknown;
  onFailed(error: unknown): unknown;
}

class UploadLeft extends Error {}

export class SendQueue {
  /** Emits each message that changes: when it starts to wait, when it is sent, and when it is refused. */
  readonly changes$ = new Subject<ChatMessage>();
  isUploading = false;
  /** "popup" for the small chat window, which stays open when the user leaves the page. */
  srcTarget = '';
  /** What the user has begun to write in this chat before he went to another page. */
  draft?: Pick<ChatQueueItem, 'mentions'> & { text: string };

  private items: ChatQueueItem[] = [];
  private isRunning = false;
  private isStopped = false;
  /** Ends the running upload, because the user has left the page. */
  private leaveUpload?: () => void;
  private readonly pictures = new Map<string, string>();
  /** The files to which the addresses of pictures lead: those end with the page. */
  private readonly files = new Map<unknown, File>();

  constructor(
    public channel: ChatChannel,
    private readonly around: QueueSurroundings,
  ) {}

  /** The waiting messages as a page shows them that is opened meanwhile. */
  get bubbles(): ChatMessage[] {
    return this.items.map((item) => this.bubbleOf(item));
  }

  get isEmpty(): boolean {
    return !this.items.length;
  }

  /** Returns the message as the chat shows it at once, before it is sent. */
  add(item: Omit<ChatQueueItem, 'queueId' | 'time'>): ChatMessage {
    const payload = this.files.get(item.payload) ?? item.payload;
    const added = { ...item, payload, queueId: generateUniqueId(), time: this.around.now() };
    this.items.push(added);
    this.around.keep(added);
    const bubble = this.bubbleOf(added);
    this.changes$.next(bubble);
    void this.handleQueue();
    return bubble;
  }

  /** Messages that were written before the page was loaded are sent first. */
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

  /** The user deletes a message that was not sent yet. */
  drop(queueId: string): void {
    const item = this.find(queueId);
    if (!item) return;
    this.remove(item);
    this.changes$.next({ ...this.bubbleOf(item), isDeleted: true });
  }

  /** Ends the running upload. The messages that wait behind it are sent. */
  abandonUpload(): void {
    this.leaveUpload?.();
  }

  stop(): void {
    this.isStopped = true;
    this.leaveUpload?.();
    for (const address of this.pictures.values()) URL.revokeObjectURL(address);
  }

  /** Resolves when every message was sent or refused. */
  async whenIdle(): Promise<void> {
    while (this.next()) await firstValueFrom(this.changes$);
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
      if (isLocal(item) || hasDrawing(item)) await this.uploadMedia(item);
      const message = await this.around.send(this.messageOf(item));
      // The user has signed out.
      if (!message) return this.stop();
      if (!this.find(item.queueId)) return;
      this.remove(item);
      this.changes$.next(message);
      this.around.onSent(message);
    } catch (error) {
      if (this.isStopped) return;
      const mayHelp = error instanceof ConnectionLost || waitsHere(error) || !this.around.isConnected();
      if (mayHelp && !(error instanceof UploadLeft)) {
        await this.around.whenConnected();
      } else {
        this.around.onFailed(error);
        this.change(item, { hasFailed: true });
      }
    }
  }

  /** Uploads the file once: later tries send only its address. */
  private async uploadMedia(item: ChatQueueItem): Promise<void> {
    const left = new Promise<never>((_, reject) => (this.leaveUpload = () => reject(new UploadLeft())));
    this.setUploading(true);
    try {
      if (isLocal(item)) {
        const { url, dimensionData, duration } = await Promise.race([this.around.upload(item.payload), left]);
        const size = dimensionData as ChatMessageOptions['dimensionData'];
        const options = {
          ...item.options,
          dimensionData: item.options?.dimensionData ?? size,
          duration: item.options?.duration ?? duration,
        };
        this.change(item, { payload: storedFile(item, url), isTagged: true, options });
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

  /** The message as the chat shows it until the server has it. */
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
    this.files.set(address, payload);
    return address;
  }
}

/** Whether the message is a file that only this device has. */
const isLocal = ({ type, payload }: ChatQueueItem): boolean => !isWordsMessageType(type) && isLocalFile(payload);

const hasDrawing = ({ options }: ChatQueueItem): boolean => {
  const { drawings } = (options?.annotationData ?? {}) as { drawings?: unknown };
  return typeof drawings === 'string' && drawings.startsWith('data:');
};

/** The address of an uploaded file. Documents also keep their name, size and type. */
function storedFile({ type, payload }: ChatQueueItem, _downloadURL: string): MediaPayload {
  if (type !== ChatMessageType.document || !(payload instanceof File)) return _downloadURL;
  return { _downloadURL, _filename: payload.name, size: payload.size, mimeType: payload.type };
}

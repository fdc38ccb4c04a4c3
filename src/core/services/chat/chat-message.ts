/** The messages of chats, as they are sent and stored. */
import { ChatMessageType, chatMessageMediaType, isMediaMessage } from '@helpers/chat-media';
import { extractLinks } from '@helpers/links';
import { words } from '@helpers/words';
import type { ChatDocument, ChatMessageOptions } from '@models/chat-message-options';
import type { Mention } from '@models/mention';
import type { User } from '@models/user.model';

export interface ReplyMessage {
  channel?: string;
  author?: Partial<User> | null;
  timetoken?: string;
  content?: string | null;
  payload?: string | ChatDocument | null;
  type?: string;
  options?: ChatMessageOptions;
}

export interface ChatMessage {
  /** The id of the chat. */
  channel: string;
  /** Markup. Typed text has gone through `escapeMarkup`. */
  message?: string | null;
  type?: ChatMessageType | null;
  options?: ChatMessageOptions;
  sender_id: string;
  sender_photo?: unknown;
  receiver_id?: string;
  isGroup?: boolean;
  payload?: string | ChatDocument | null;
  groupName?: string | null;
  date_sent: string | Date;
  photo?: unknown;
  replyMessage?: ReplyMessage | null;
  mentions?: Mention[];
  /** The picture of older messages. */
  img?: string | null;

  /** When the server has passed the message on. Missing while the message waits to be sent. */
  timetoken?: string;
  /** Identifies the message within this page. */
  chatId?: string;
  /** The author has taken the message back. */
  isDeleted?: boolean;
}

/** The markup for a photo, for older clients that read nothing else. */
export const imageTag = (address: string): string => `<ionic-chat-image src="${address}" ></ionic-chat-image>`;

const addressOf = (payload: ChatMessage['payload']): string | undefined =>
  typeof payload === 'object' ? payload?._downloadURL : payload;

const asFlat = ({ payload, photo, ...message }: ChatMessage) => ({
  ...message,
  payload: addressOf(payload),
  photo: typeof photo === 'string' ? photo : undefined,
});

export const typeOfMessage = (message: ChatMessage): ChatMessageType => chatMessageMediaType(asFlat(message));
export const holdsMedia = (message: ChatMessage): boolean => isMediaMessage(asFlat(message));

/** What was typed, as plain text. */
export const wordsOf = ({ message }: ChatMessage): string => words(message);

/** Text with a link shows a preview of the linked page. */
export const typeOfText = (markup: string): ChatMessageType =>
  extractLinks(words(markup)).links.length ? ChatMessageType.texturlpreview : ChatMessageType.text;

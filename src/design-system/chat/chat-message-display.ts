/** One message as the view of a conversation draws it. Chats and live broadcasts make it from what they have. */
import type { ChatDocument, ChatMessageOptions } from '@models/chat-message-options';
import type { Mention } from '@models/mention';
import type { AvatarUser } from '../widgets/zux-avatar';
import type { QuotedMessage } from './zux-chat-message-preview';

export type ChatUser = AvatarUser & { _id?: string; username?: string };

export interface ChatMessageDisplay {
  /** Markup; empty when the message is a picture. */
  content?: string | null;
  /** The medium. */
  payload?: string | ChatDocument | null;
  type?: string | null;
  /** A picture, in older messages. */
  img?: string | null;
  /** In chats one's own message, in broadcasts one of the others. */
  isAlternate?: boolean;
  time?: Date;
  /** None when whoever wrote it has left. */
  author?: ChatUser | null;
  deleted?: boolean;
  /** False while messages are being chosen. */
  readonly?: boolean;
  /** None while the message waits to be sent. */
  timetoken?: string;
  mentions?: Mention[] | null;
  options?: ChatMessageOptions;
  /** Stays the same when the message has been sent. */
  chatId?: string;
  replyMessage?: (QuotedMessage & { isAlternate?: boolean }) | null;
  sender_id?: string;
  isLiveComment?: boolean;
}

/** A long press on a message, or its menu button. */
export interface PressHoldDetail {
  message: ChatMessageDisplay;
  /** The plain text. */
  content: string;
  /** Where a menu opens. */
  host?: Element | null;
}

/** Names the message on the page, before and after it was sent. */
export const keyOf = ({ options, chatId, timetoken }: ChatMessageDisplay): string =>
  options?.queueId ?? chatId ?? timetoken ?? '';

/** Time tokens count units of 100 nanoseconds. */
export const dateOfToken = (timetoken: string): Date => new Date(Number(timetoken) / 10_000);

/** One message as the view of a conversation draws it. Chats and live broadcasts make it from their own records. */
import type { ChatDocument, ChatMessageOptions } from '@models/chat-message-options';
import type { Mention } from '@models/mention';
import type { AvatarUser } from '../widgets/zux-avatar';
import type { QuotedMessage } from './zux-chat-message-preview';

export type ChatUser = AvatarUser & { _id?: string; username?: string };

export interface ChatMessageDisplay {
  /** Markup; empty when the message is a picture. */
  content?: string | null;
  /** The photo, video, sound or document of the message. */
  payload?: string | ChatDocument | null;
  type?: string | null;
  /** The picture of older messages. */
  img?: string | null;
  /** In chats, whether the user has written the message; in broadcasts, whether somebody else has. */
  isAlternate?: boolean;
  time?: Date;
  /** Missing when the author has left the company. */
  author?: ChatUser | null;
  deleted?: boolean;
  /** False while the user chooses messages. */
  readonly?: boolean;
  /** Missing while the message waits to be sent. */
  timetoken?: string;
  mentions?: Mention[] | null;
  options?: ChatMessageOptions;
  /** Stays the same once the message has been sent. */
  chatId?: string;
  replyMessage?: (QuotedMessage & { isAlternate?: boolean }) | null;
  sender_id?: string;
  isLiveComment?: boolean;
}

/** The detail of the event for a long press on a message, or a press on its menu button. */
export interface PressHoldDetail {
  message: ChatMessageDisplay;
  /** The plain text of the message. */
  content: string;
  /** The element beside which the menu opens. */
  host?: Element | null;
}

/** An id for the message on the page, which stays the same once the message has been sent. */
export const keyOf = ({ options, chatId, timetoken }: ChatMessageDisplay): string =>
  options?.queueId ?? chatId ?? timetoken ?? '';

/** Time tokens count units of 100 nanoseconds. */
export const dateOfToken = (timetoken: string): Date => new Date(Number(timetoken) / 10_000);

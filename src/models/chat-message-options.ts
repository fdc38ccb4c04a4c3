/** What a chat message contains besides its text. */
import type { TextParams } from '@helpers/texts';
import type { ReadReceipt } from './chat-channel.model';
import type { User } from './user.model';

/** A stored document. */
export interface ChatDocument {
  _id?: string;
  size?: number;
  mimeType?: string;
  _filename?: string;
  _downloadURL?: string;
}

/** The text of a notice, which everybody reads in his own language. */
export interface NoticeText {
  key: string;
  keyParams?: TextParams;
}

export interface ChatMessageOptions {
  /** An id that stays the same each time that the message is sent again, so that the server and all clients recognise it. */
  queueId?: string;
  isLoading?: boolean;
  hideLoading?: boolean;
  sentButNotPropagated?: boolean;
  /** The message was refused, or its file could not be uploaded. A tap sends it again. */
  hasFailed?: boolean;
  dimensionData?: { width: number; height: number } | null;
  /** The duration of a sound or video, in seconds. */
  duration?: number;
  annotationData?: unknown;
  /** Who has read the message. This is not sent: each client finds out by the marks that readers set in the chat. */
  messageRecievedInfo?: ReadReceipt[];
  notificationParams?: {
    notificationAvatar?: Partial<User> | null;
    notificationTranslation?: NoticeText | null;
    notificationType?: string;
    hidden?: boolean;
  };
  /** The id of the call, for messages about one. */
  conferenceId?: string;
  /** The person who calls, and the participants. */
  user?: Partial<User>;
  users?: Partial<User>[];
  /** The channel of the chat beside the call. */
  chat?: string;
}

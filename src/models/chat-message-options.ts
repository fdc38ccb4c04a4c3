/** What belongs to a chat message beside its words. */
import type { TextParams } from '@design-system/foundation/helpers/texts';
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

export interface ChatMessageOptions {
  /** Names a message from its first try on: with it the server and all clients know one that comes again. */
  queueId?: string;
  isLoading?: boolean;
  hideLoading?: boolean;
  sentButNotPropagated?: boolean;
  /** It was refused, or its file did not arrive: a tap sends it again. */
  hasFailed?: boolean;
  dimensionData?: { width: number; height: number } | null;
  /** In seconds, of a sound or a film. */
  duration?: number;
  annotationData?: unknown;
  /** Who has read it. Nobody sends this; each client finds it by the marks of the readers. */
  messageRecievedInfo?: ReadReceipt[];
  notificationParams?: {
    notificationAvatar?: Partial<User> | null;
    notificationTranslation?: { key: string; keyParams?: TextParams } | null;
    notificationType?: string;
    hidden?: boolean;
  };
  /** Of a call. */
  conferenceId?: string;
  /** Who calls, and who takes part. */
  user?: Partial<User>;
  users?: Partial<User>[];
}

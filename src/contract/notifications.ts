/** Notifications from person to person; the realtime connection carries them. */

/** The kinds of records that people are told about. Each needs its way to open in the client. */
// prettier-ignore
export const NOTIFIED_TYPES = [
  'battles', 'Broadcast', 'calendarEvents', 'channels', 'chats', 'courses', 'feeds', 'feedsComments', 'Memo', 'memos', 'Mission', 'missions', 'missiondescriptions',
  'plans', 'questions', 'waitlist',
  // For those who make them: all others are led to what they have to do of them.
  'campaigns', 'courseeditor', 'kanban',
] as const;
export type NotifiedType = (typeof NOTIFIED_TYPES)[number];

/** The `type` of chats in a user's `muteList`; the `id` there is that of the channel. */
export const MUTED_CHAT = 'chat';

export interface PushNotification {
  /** "all" is both a push and a mail. */
  mode?: 'notification' | 'email' | 'all';
  /** With `useServerTranslations`, keys between "%" signs are translated for each recipient. */
  title?: string;
  body?: string;
  useServerTranslations?: boolean;
  important?: boolean;
  /** What the notification leads to: a record, or the inbox in which it lies itself. */
  data?: { entityType?: NotifiedType | 'activity'; entityId?: string; type?: string; [detail: string]: unknown };
  /** The counter that goes up, such as "pendingBadges.activity". */
  pendingBadgePath?: string;
  notificationOptions?: Record<string, unknown>;
  /** Later than now: sent at that time. */
  scheduledDate?: string | Date;
  /** The people that it goes to, unless their ids are given. */
  userQuery?: { where?: Record<string, unknown>; subQuery?: unknown };
  excludeSenderFromRecipients?: boolean;
}

/** How many people were reached. */
export interface NotificationAnswer {
  pushRecipients: number;
  mailRecipients: number;
}

/** Pushes to a user arrive here, as `ReceivedPush`. */
export const pushChannel = (userId: string): string => `push_${userId}`;

export interface ReceivedPush {
  _id: string;
  title: string;
  body: string;
  data: Record<string, unknown>;
}

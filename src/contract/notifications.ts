/** Notifications that people and the backend send to users; they arrive by the realtime connection. */

/** The kinds of records that notifications lead to. The client needs a way to open each of them. */
// prettier-ignore
export const NOTIFIED_TYPES = [
  'battles', 'Broadcast', 'calendarEvents', 'channels', 'chats', 'courses', 'feeds', 'feedsComments', 'Memo', 'memos', 'Mission', 'missions', 'missiondescriptions',
  'plans', 'questions', 'waitlist',
  // Only people who create these are notified about them; everybody else is led to the work that comes of them.
  'campaigns', 'courseeditor', 'kanban',
] as const;
export type NotifiedType = (typeof NOTIFIED_TYPES)[number];

/** The `customMessage` of a notification that tells of a new post, in the post's own words. */
export const POSTED = 'FEEDPOSTEDBY';

/** The `type` of a chat in a user's `muteList`; its `id` there is the name of the chat's channel. */
export const MUTED_CHAT = 'chat';

export interface PushNotification {
  /** "all" sends both a push and a mail. */
  mode?: 'notification' | 'email' | 'all';
  /** With `useServerTranslations`, the backend translates keys between "%" signs for each recipient. */
  title?: string;
  body?: string;
  useServerTranslations?: boolean;
  important?: boolean;
  /** What opens when the user taps the notification: a record, or the inbox ("activity"). */
  data?: { entityType?: NotifiedType | 'activity'; entityId?: string; type?: string; [detail: string]: unknown };
  /** The counter of the user that goes up by one, such as "pendingBadges.activity". */
  pendingBadgePath?: string;
  notificationOptions?: Record<string, unknown>;
  /** A later time at which the notification is sent. */
  scheduledDate?: string | Date;
  /** Which users get the notification, when their ids are not given. */
  userQuery?: { where?: Record<string, unknown>; subQuery?: unknown };
  excludeSenderFromRecipients?: boolean;
  /** What the sender sends again with the same id, as the answer was lost, reaches nobody twice. Mails don't heed it. */
  sendingId?: string;
}

/** How many people a notification was sent to. */
export interface NotificationAnswer {
  pushRecipients: number;
  mailRecipients: number;
}

/** The channel in which a user's clients receive pushes, as `ReceivedPush`. */
export const pushChannel = (userId: string): string => `push_${userId}`;

export interface ReceivedPush {
  _id: string;
  title: string;
  body: string;
  data: Record<string, unknown>;
}

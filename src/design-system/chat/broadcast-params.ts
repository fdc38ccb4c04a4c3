/** What the view of a live broadcast shows around and over its picture. */
import type { ButtonConfig } from '../foundation/helpers/actions';
import type { ChatUser } from './chat-message-display';

export enum BroadcastType {
  broadcaster = 'broadcaster',
  watcher = 'watcher',
}

/** A badge beside others, or an icon in the corner. */
export interface BroadcastAction {
  actionType: 'badge' | 'icon';
  text?: string;
  icon?: string;
  color?: string;
  handler?: () => unknown;
}

export interface BroadcastParams {
  /** Who films. */
  user?: ChatUser | null;
  title?: string;
  broadcastType: BroadcastType;
  /** Missing while the page must not be left. */
  closeHandler?: () => unknown;
  isLive?: boolean;
  finished?: boolean;
  /** Nothing comes at the moment. */
  isWaiting?: boolean;
  statusActions?: BroadcastAction[];
  headerTopActions?: BroadcastAction[];
  /** Who is online before it begins, and who was there. */
  broadcastStatus?: { users?: ChatUser[]; text: string };
  /** Goes live. */
  footerAction?: ButtonConfig;
  /** After the end. */
  shareOptions?: { text: string; shareButtons: ButtonConfig[] };
  /** The picture of somebody else, live … */
  stream?: MediaStream;
  /** … or as it was recorded. */
  videoSrc?: string;
}

/** What the view of a live broadcast shows around and over its picture. */
import type { ButtonConfig } from '@helpers/actions';
import type { ChatUser } from './chat-message-display';

export enum BroadcastType {
  broadcaster = 'broadcaster',
  watcher = 'watcher',
}

/** A badge in a row with others, or an icon in the corner. */
export interface BroadcastAction {
  actionType: 'badge' | 'icon';
  text?: string;
  icon?: string;
  color?: string;
  handler?: () => unknown;
}

export interface BroadcastParams {
  /** The person who films. */
  user?: ChatUser | null;
  title?: string;
  broadcastType: BroadcastType;
  /** Missing while the user must not leave the page. */
  closeHandler?: () => unknown;
  isLive?: boolean;
  finished?: boolean;
  /** No picture arrives at the moment. */
  isWaiting?: boolean;
  statusActions?: BroadcastAction[];
  headerTopActions?: BroadcastAction[];
  /** Before the broadcast, who is online; after it, who has watched. */
  broadcastStatus?: { users?: ChatUser[]; text: string };
  /** The button that starts the broadcast. */
  footerAction?: ButtonConfig;
  /** Offered after the end of the broadcast. */
  shareOptions?: { text: string; shareButtons: ButtonConfig[] };
  /** The live picture of somebody else … */
  stream?: MediaStream;
  /** … or the recorded one. */
  videoSrc?: string;
}

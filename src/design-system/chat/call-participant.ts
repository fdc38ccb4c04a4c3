import type { ContextMenuButton } from '../foundation/overlays/overlay-options';

/** Somebody in a call, as its page shows him. */
export interface CallParticipant {
  userInfo: { userId: string; name: string; avatarUrl?: string };
  /** The id of this person's stay in the call; missing until he has joined. */
  voxeetId?: string;
  /** The picture of his camera, or of the screen that he shares. */
  stream?: MediaStream;
  isScreen?: boolean;
  hasPicture?: boolean;
  isMuted?: boolean;
  /** The address of a recording, which the user may stop and seek. */
  address?: string;
}

export interface CallAction {
  icon(): string;
  title(): string;
  color(): string;
  handler(event?: Event): unknown;
  badge?(): string | number | undefined;
  cssClass?(): string;
  isVisible?(): boolean;
  /** The devices among which the user can choose. */
  getMenu?(): Promise<ContextMenuButton[]>;
}

import type { ContextMenuButton } from '../foundation/overlays/overlay-options';

/** Somebody in a call, as its page shows him. */
export interface CallParticipant {
  userInfo: { userId: string; name: string; avatarUrl?: string };
  /** Of his stay in the call; none until he has come. */
  voxeetId?: string;
  /** His camera, or the screen that he shares. */
  stream?: MediaStream;
  isScreen?: boolean;
  hasPicture?: boolean;
  isMuted?: boolean;
  /** Of a recording, which the user may stop and seek. */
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
  /** The devices to choose from. */
  getMenu?(): Promise<ContextMenuButton[]>;
}

/** What all video players share: their states, what they are told, and what they can do. */
import type { ButtonConfig } from '@design-system/foundation/helpers/actions';
import type { VideoModalOptions as ModalOptions, VideoPlayerType } from '@design-system/foundation/overlays/media-viewers';

export type { VideoPlayerType };

export enum PlayerState {
  /** The video is there, and can be played or sought. */
  PLAYER_READY = 'ready',
  PLAYING = 'playing',
  PAUSED = 'paused',
  ENDED = 'ended',
}

export interface VideoSubtitle {
  src: string | Blob;
  /** The code of its language. */
  srclang?: string;
  label?: string;
  kind?: 'subtitles' | 'captions';
  mimeType?: string;
}

export interface VideoPlayerCoreParameters {
  source?: string;
  poster?: string;
  controls?: boolean;
  /** Offers the whole screen. */
  fullscreen?: boolean;
  autoplay?: boolean;
  muted?: boolean;
  preload?: string;
  /** In seconds. */
  startTime?: number;
  subtitles?: VideoSubtitle[];
  /** Where the address does not tell it. */
  extension?: string;
  extraClass?: string;
  cover?: boolean;
  scaledUp?: boolean;
  scaledUpInWidth?: boolean;
  mediaDimension?: { width?: number; height?: number };
  showDuration?: boolean;
  simpleMode?: boolean;
  iconSize?: string;
  noSwiping?: boolean;
  autoPlayOnEnteringViewPort?: boolean;
  autoPauseOnLeavingViewPort?: boolean;
  preventAutoResume?: boolean;
  [other: string]: unknown;
}

export interface VideoModalOptions extends ModalOptions {
  /** What "more" offers. */
  modalSecondaryActions?: ButtonConfig[];
}

/** A player as the core uses it. It tells its states by `playerStateChanges`. */
export interface VideoPlayer extends HTMLElement {
  playVideo(): Promise<unknown>;
  pauseVideo(): Promise<unknown>;
  /** In seconds. */
  getCurrentTime(): Promise<number>;
  updateCurrentTime(seconds: number): Promise<unknown>;
  /** Resolves when the player over the whole screen has closed; `data` is the second that it had reached. */
  onTriggerFullscreen(modalOptions?: VideoModalOptions): Promise<{ data?: number } | null>;
}

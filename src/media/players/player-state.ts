/** What all video players have in common: their states, their settings and their functions. */
import type { ButtonConfig } from '@helpers/actions';
import type { VideoModalOptions as ModalOptions, VideoPlayerType } from '@design-system/foundation/overlays/media-viewers';

export type { VideoPlayerType };

export enum PlayerState {
  /** The video has loaded, so it can be played, and moved to another time. */
  PLAYER_READY = 'ready',
  PLAYING = 'playing',
  PAUSED = 'paused',
  ENDED = 'ended',
}

export interface VideoSubtitle {
  src: string | Blob;
  /** The code of the subtitles' language. */
  srclang?: string;
  label?: string;
  kind?: 'subtitles' | 'captions';
  mimeType?: string;
}

export interface VideoPlayerCoreParameters {
  source?: string;
  poster?: string;
  controls?: boolean;
  /** Shows a button for the whole screen. */
  fullscreen?: boolean;
  autoplay?: boolean;
  muted?: boolean;
  preload?: string;
  /** In seconds. */
  startTime?: number;
  subtitles?: VideoSubtitle[];
  /** The ending of the file, if the address does not contain it. */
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
  /** The entries of the "more" menu. */
  modalSecondaryActions?: ButtonConfig[];
}

/** A video player, as `zux-videoplayer-core` uses it. It reports its states with the event `playerStateChanges`. */
export interface VideoPlayer extends HTMLElement {
  playVideo(): Promise<unknown>;
  pauseVideo(): Promise<unknown>;
  /** The present time of the video, in seconds. */
  getCurrentTime(): Promise<number>;
  updateCurrentTime(seconds: number): Promise<unknown>;
  /** Resolves when the player over the whole screen has been closed. `data` is the second at which the video was. */
  onTriggerFullscreen(modalOptions?: VideoModalOptions): Promise<{ data?: number } | null>;
}

/*
 * Styles the player that is built on video.js: its box, the library's control bar, and the layers
 * for the play button, the duration and errors. Custom properties set the size from outside, with
 * full width and 16:9 as the fallback, while the modal, cover and fullscreen classes make the host
 * fill its surroundings instead.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * `container-type` on the host lets the layers depend on the player's own width and not on the
 * window's. The play button takes 60% of that width up to 4rem, so a player 100px wide gets a
 * button of 60px. Up to 11rem the error text is clipped to one pixel, not removed, which keeps it
 * available to screen readers. The layers let taps through to the video, and `button.play` has to
 * turn `pointer-events` on again for itself. Equally wide digits keep the times from jumping as
 * they count.
 */
export const streamStyles = css`
  :host {
    position: relative;
    display: block;
    width: var(--video-width, 100%);
    height: var(--video-height, auto);
    max-width: 100%;
    min-height: var(--video-min-height, 0);
    aspect-ratio: var(--video-ratio, 16 / 9);
    overflow: hidden;
    background: var(--dark);
    color: var(--light);
    container-type: inline-size;
  }
  :host(.light) {
    background: var(--sunken);
  }
  :host(:is(.modal-mode, .cover, .fullscreen)) {
    width: 100%;
    height: 100%;
    aspect-ratio: auto;
  }
  .video-container,
  .video-js {
    width: 100%;
    height: 100%;
    background: none;
    font-family: inherit;
  }
  video {
    width: 100%;
    height: 100%;
    object-fit: contain;
  }
  :host(.cover) video {
    object-fit: cover;
  }

  .video-js .vjs-control-bar {
    height: 2.75rem;
    background: linear-gradient(transparent, rgb(0 0 0 / 0.7));
    color: var(--light);
  }
  .video-js .vjs-control {
    width: 2.75rem;
    font-size: 0.75rem;
  }
  .video-js .vjs-time-control {
    display: block;
    width: auto;
    min-width: 0;
    padding-inline: 0.25rem;
    line-height: 2.75rem;
    font-variant-numeric: tabular-nums;
  }
  /* The library opens the menu over the edge of the film. */
  .video-js .vjs-menu-button-popup .vjs-menu {
    inset-inline: auto 0;
  }
  .video-js .vjs-progress-control {
    width: auto;
  }
  .video-js .vjs-play-progress,
  .video-js .vjs-volume-level {
    background: var(--app-color);
  }
  .video-js .vjs-button:focus-visible,
  .video-js .vjs-slider:focus-visible {
    outline: 2px solid var(--light);
    outline-offset: -2px;
  }
  .video-js .vjs-text-track-cue > div {
    border-radius: var(--border-radius-04);
  }
  /* Only the button for the whole screen stays. */
  :host(.simple-mode) .vjs-control-bar {
    justify-content: flex-end;
    background: none;
  }
  :host(.simple-mode) :is(.vjs-control:not(.vjs-fullscreen-control), .vjs-time-divider) {
    display: none;
  }

  .overlay,
  .error-overlay {
    position: absolute;
    inset: 0;
    display: grid;
    place-content: center;
    justify-items: center;
    gap: var(--spacing-08);
    pointer-events: none;
  }
  .overlay.hidden {
    display: none;
  }
  .error-overlay {
    padding: var(--spacing-08);
    background: var(--dark-80);
    text-align: center;
  }
  button.play {
    display: grid;
    place-items: center;
    justify-self: center;
    width: min(4rem, 60cqw);
    aspect-ratio: 1;
    padding: 0;
    border: 0;
    border-radius: 50%;
    background: rgb(0 0 0 / 0.5);
    color: var(--light);
    cursor: pointer;
    pointer-events: auto;
  }
  button.play:focus-visible {
    outline: 2px solid var(--light);
    outline-offset: 2px;
  }
  .duration {
    position: absolute;
    inset: auto var(--spacing-08) var(--spacing-08) auto;
    padding: 0 var(--spacing-04);
    border-radius: var(--border-radius-04);
    background: rgb(0 0 0 / 0.6);
    font-size: var(--font-size-12);
    font-variant-numeric: tabular-nums;
  }
  .error-overlay span {
    max-width: 24rem;
  }
  @container (max-width: 11rem) {
    .error-overlay span {
      position: absolute;
      width: 1px;
      height: 1px;
      overflow: hidden;
      clip-path: inset(50%);
    }
  }
`;

/*
 * Sets up the 3D stage on which `CssScene` places its elements. The plane is a point without size
 * in the middle of the view, and shelf and figures are offset from it, so positions count from the
 * centre. The perspective and `--unit` must both equal `UNIT` in the camera, or taps would be
 * computed for other places than those drawn.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * `touch-action: none` leaves swipes to the pointer listeners instead of the browser's scrolling.
 * Figures ignore the pointer, since `CssScene` finds a circle by its distance from the touch. A
 * dragged figure needs `!important` to beat the inline opacity, and uses `scale` so that the
 * inline `translate` still places it.
 */
export const sceneStyles = css`
  .scene {
    position: fixed;
    inset: 0;
    overflow: hidden;
    perspective: 500px;
    background: linear-gradient(#d5dbe7, #a9b1c6);
    touch-action: none;
    user-select: none;
    cursor: grab;
  }
  .scene :is(.scene-plane, .scene-figures, .scene-shelf, .scene-figure) {
    position: absolute;
    left: 0;
    top: 0;
  }
  .scene .scene-plane {
    --unit: 500px;
    left: 50%;
    top: 50%;
    width: 0;
    height: 0;
    transform-origin: 0 0;
  }
  .scene .scene-figures {
    transform-origin: 0 0;
  }
  .scene .scene-shelf {
    max-width: none;
    translate: -50% -50%;
  }
  .scene-figure {
    pointer-events: none;
  }
  .scene-figure.circle {
    border-radius: 50%;
  }
  .scene-figure.dragged {
    opacity: 1 !important;
    scale: 3;
    will-change: translate;
  }
  .scene-figure :is(svg, img) {
    display: block;
    width: 100%;
    height: 100%;
    overflow: visible;
  }
  .scene-row {
    position: absolute;
    left: 0;
    top: 0;
    display: flex;
    align-items: end;
    justify-content: center;
    background: #d7dbe7;
  }
  .scene-target {
    all: unset;
    position: relative;
    cursor: pointer;
  }
  .scene-target:focus-visible {
    outline: 3px solid var(--accent);
    outline-offset: 4px;
  }
  .scene-target > img {
    display: block;
    width: 100%;
    height: 100%;
    object-fit: contain;
    object-position: bottom;
    border-radius: 6px;
  }
  .scene-place {
    position: absolute;
    left: 50%;
  }
`;

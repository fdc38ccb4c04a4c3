/*
 * Styles for the picture, its placeholder and its states, chosen by attributes and classes on the
 * host. A background is painted on the host itself, other pictures by the `img` or `svg` inside.
 */
import { css } from '../foundation/theme/css';

/**
 * `isolation` keeps the placeholder's negative `z-index` within the element: behind the slotted
 * content, yet above the host's own background. The image variables fall back to the full box; the
 * element sets `--image-width` for portraits that are scaled up in width. A `--motion` of 0 makes
 * the pulse last 0 seconds.
 */
export const imgStyles = css`
  :host {
    display: block;
    position: relative;
    width: 100%;
    height: 100%;
    border-radius: var(--border-radius);
    overflow: hidden;
    contain: layout paint;
    isolation: isolate;
  }
  :host([scaled-up]) {
    height: auto;
  }
  :host(.no-radius) {
    --border-radius: 0;
  }
  :host([type='background']) {
    background: center / cover no-repeat;
  }
  :host([type='background'][contained]) {
    background-size: contain;
  }
  :host(.gif) {
    will-change: transform;
  }

  img,
  svg {
    display: block;
    width: var(--image-width, 100%);
    height: var(--image-height, 100%);
    object-fit: cover;
    object-position: var(--image-position, center);
    border-radius: inherit;
  }
  :host([contained]) img {
    object-fit: contain;
  }
  :host([zoomable]) img {
    max-width: inherit;
    max-height: inherit;
    image-rendering: crisp-edges;
  }
  :host(.scale-up-width) img {
    margin: 0 auto;
  }

  .placeholder {
    display: flex;
    align-items: center;
    justify-content: center;
    width: 100%;
    height: 100%;
    min-height: inherit;
    background: var(--stable-light-to-light-10);
  }
  /* Until the picture's shape is known. */
  :host([scaled-up]) .placeholder {
    min-height: 8rem;
  }
  .pulsing {
    background: var(--stable-20);
    animation: pulse calc(var(--motion) * 1s) infinite alternate;
  }
  :host([type='background']) .placeholder {
    position: absolute;
    inset: 0;
    z-index: -1;
  }
  @keyframes pulse {
    to {
      background: var(--stable-40);
    }
  }
  :host([disabled])::after {
    content: '';
    position: absolute;
    inset: 0;
    background: var(--text-color);
    opacity: 0.9;
  }
`;

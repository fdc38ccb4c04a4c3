/*
 * Lays out a player as a dark box that centres its content, with a clear button across it and a
 * title bar on top. Classes on the host choose between the width from `--video-width` and filling
 * the space around it.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * The header's z-index of 2 keeps its buttons above the overlay, which has 1. A header that is
 * `away` lets taps through, but stays visible while something in it has the focus.
 */
export const coreStyles = css`
  :host {
    position: relative;
    display: block;
  }
  :host(.scale-up-width) {
    width: var(--video-width, 100%);
  }
  :host(.modal-mode) {
    width: 100%;
    height: 100%;
  }
  .outer-container {
    position: relative;
    display: grid;
    place-items: center;
    width: 100%;
    height: 100%;
    background: var(--dark);
  }
  :host(.round) .outer-container {
    border-radius: var(--border-radius-08);
    overflow: hidden;
  }
  .overlay {
    position: absolute;
    inset: 0;
    z-index: 1;
    padding: 0;
    border: 0;
    background: none;
    cursor: pointer;
  }
  .overlay:focus-visible {
    outline: 2px solid var(--light);
    outline-offset: -4px;
  }
  header {
    position: absolute;
    inset: 0 0 auto;
    z-index: 2;
    display: grid;
    grid-template-columns: 3rem minmax(0, 1fr) minmax(3rem, auto);
    align-items: center;
    min-height: 3.5rem;
    padding: var(--safe-area-inset-top, 0) var(--spacing-08) 0;
    background: linear-gradient(rgb(0 0 0 / 0.6), transparent);
    color: var(--light);
    transition: opacity calc(var(--motion) * 1.5s);
  }
  :host(:not(.mobile)) header {
    background: var(--dark);
  }
  header.away:not(:focus-within) {
    opacity: 0;
    pointer-events: none;
  }
  h2 {
    margin: 0;
    overflow: hidden;
    font-size: var(--font-size-16);
    text-align: center;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
`;

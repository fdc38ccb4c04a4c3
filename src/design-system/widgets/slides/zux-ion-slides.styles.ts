/*
 * Lays out the frame of the slides, the row of pages in it, the dots, the scrollbar and the side
 * arrows. The row is a flex box that is moved by a transform, and the frame clips the pages beside
 * the visible one. `touch-action: pan-y` leaves vertical scrolling to the browser and sideways
 * movement to the script.
 */
import { css } from '../../foundation/theme/css';

/**
 * Dots and arrows are placed against the host, so it needs a `position` of its own. The area
 * around a dot reaches 4px further at the sides and 16px above and below: a dot of 8px can be
 * touched on 16 by 40. Durations are multiplied by `--motion`, so 0 makes a change immediate. With
 * `hoverNavigation`, focus within the element shows the arrows too, for those who use the
 * keyboard.
 */
export const slidesStyles = css`
  :host {
    display: block;
    position: relative;
    width: 100%;
    height: 100%;
    user-select: none;
  }
  :host(.zoomed) {
    position: fixed;
    inset: 0;
    z-index: 10;
    background: var(--surface);
  }
  .swiper {
    position: relative;
    width: 100%;
    height: 100%;
    /* Not "hidden": a focused element would still scroll it. */
    overflow: clip;
    touch-action: pan-y;
  }
  .swiper-wrapper {
    display: flex;
    width: 100%;
    height: 100%;
    transition-property: transform;
  }
  .swiper-free-mode > .swiper-wrapper {
    transition-timing-function: ease-out;
  }
  .swiper-autoheight {
    height: auto;
  }
  .swiper-autoheight > .swiper-wrapper {
    align-items: flex-start;
    transition-property: transform, height;
  }

  .swiper-pagination {
    display: flex;
    justify-content: center;
    gap: var(--spacing-08);
    position: absolute;
    inset: auto 0 var(--pager-bottom, var(--spacing-08));
    z-index: 1;
  }
  .swiper-pagination-lock {
    display: none;
  }
  .swiper-pagination-bullet {
    position: relative;
    width: 0.5rem;
    height: 0.5rem;
    border-radius: 0.25rem;
    background: var(--stable-alt);
    cursor: pointer;
    transition:
      width calc(var(--motion) * 0.2s),
      background-color calc(var(--motion) * 0.2s);
  }
  /* Fingers need a larger area than a dot. */
  .swiper-pagination-bullet::after {
    content: '';
    position: absolute;
    inset: -16px -4px;
  }
  .swiper-pagination-bullet-active {
    width: 1.5rem;
    background: var(--app-color);
  }
  .swiper-scrollbar {
    position: absolute;
    inset: auto var(--spacing-08) var(--spacing-04);
    z-index: 1;
    height: 4px;
    border-radius: 2px;
    background: var(--sunken);
  }
  .swiper-scrollbar-drag {
    height: 100%;
    border-radius: inherit;
    background: var(--stable);
  }

  .arrow {
    all: unset;
    display: flex;
    position: absolute;
    top: 50%;
    z-index: 1;
    padding: var(--spacing-08);
    translate: 0 -50%;
    border-radius: 50%;
    background: var(--surface);
    color: var(--ink);
    box-shadow: var(--shadow-02);
    cursor: pointer;
    transition: opacity calc(var(--motion) * 0.15s);
  }
  .arrow.left {
    inset-inline-start: var(--spacing-08);
  }
  .arrow.right {
    inset-inline-end: var(--spacing-08);
  }
  .arrow:disabled {
    opacity: 0;
    pointer-events: none;
  }
  .arrow:focus-visible {
    outline: 2px solid var(--accent);
  }
  :host([hoverNavigation]:not(:hover, :focus-within)) .arrow {
    opacity: 0;
  }
`;

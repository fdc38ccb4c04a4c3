/*
 * Styles a carousel as a frame of slides with a counter, arrows and icons laid over it. By default
 * the frame has rounded corners, and with the photo class its items keep a ratio, 4 / 3 unless
 * --ratio is set. The preview class drops both and fills the height of the parent, which therefore
 * needs a height of its own. A separate grid serves for print.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * An arrow is 2.5rem high, so subtracting 1.25rem from 50% centres it. The inline insets follow
 * the reading direction: in right-to-left text, the "left" arrow stands on the right.
 */
export const carouselStyles = css`
  :host {
    position: relative;
    display: block;
    min-width: 0;
  }
  :host(.preview) {
    height: 100%;
  }
  .media {
    position: relative;
    border-radius: var(--media-radius, var(--border-radius-08));
    overflow: hidden;
  }
  :host(.preview) .media,
  :host(.preview) zux-swipe-container,
  :host(.preview) zux-ion-slides {
    height: 100%;
    border-radius: 0;
  }
  .item {
    display: grid;
    align-items: center;
    width: 100%;
    min-height: 100%;
  }
  button.item {
    padding: 0;
    border: 0;
    background: none;
    cursor: zoom-in;
  }
  button.item:focus-visible {
    outline-offset: -2px;
  }
  :host(.photo:not(.preview)) .item {
    aspect-ratio: var(--ratio, 4 / 3);
    background: var(--sunken);
  }
  :host(.preview) .item {
    height: 100%;
  }
  zux-img {
    width: 100%;
    height: 100%;
  }
  .count,
  .arrow {
    position: absolute;
    z-index: 2;
  }
  .count {
    top: var(--spacing-08);
    inset-inline-end: var(--spacing-08);
    border-radius: var(--border-radius-04);
    background: var(--dark-40);
    opacity: 0.7;
    transition: opacity calc(var(--motion) * 0.25s);
  }
  .count span {
    color: var(--light);
  }
  .count.shown {
    opacity: 1;
  }
  .arrow {
    top: calc(50% - 1.25rem);
    display: grid;
    place-items: center;
    width: 2.5rem;
    height: 2.5rem;
    padding: 0;
    border: 0;
    border-radius: 50%;
    background: var(--dark-40);
    color: var(--light);
    cursor: pointer;
  }
  .arrow.left {
    inset-inline-start: var(--spacing-08);
  }
  .arrow.right {
    inset-inline-end: var(--spacing-08);
  }
  .arrow:focus-visible {
    outline: 2px solid var(--light);
  }
  .icons {
    position: absolute;
    top: var(--spacing-08);
    inset-inline-start: var(--spacing-08);
    z-index: 2;
  }
  .printed {
    display: grid;
    grid-template-columns: repeat(auto-fill, minmax(12rem, 1fr));
    gap: var(--spacing-08);
  }
  .audio {
    padding: var(--spacing-08);
  }
`;

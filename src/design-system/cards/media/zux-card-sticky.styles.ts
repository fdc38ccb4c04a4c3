/*
 * Holds two looks of the sticky card. One is a rounded picture with badges in its corners and
 * marks at the top, followed by a title of at most two lines and a row for the author. The other
 * is a block at least 12rem high, with light words at the foot of a dark gradient.
 */
import { css } from '../../foundation/theme/css';

/**
 * The image is positioned absolutely and gives .picture no height; for .feeds the aspect ratio
 * does, so a width of 16rem makes 10rem unless --sticky-shape says otherwise. Corner classes
 * combine, as in top with left, and left and right swap in right-to-left text. The negative margin
 * lets the 2.5rem button take only 1.5rem of the row's height.
 */
export const cardStickyStyles = css`
  :host {
    display: block;
    min-width: 0;
  }
  .outer-container {
    position: relative;
    max-width: 100%;
  }
  .feeds {
    cursor: pointer;
  }
  .picture {
    position: relative;
    border-radius: var(--border-radius-08);
    overflow: hidden;
  }
  .feeds .picture {
    aspect-ratio: var(--sticky-shape, 1.6);
  }
  .gif .picture {
    background: var(--dark);
  }
  .picture:has(> zux-icon) {
    display: grid;
    place-items: center;
    background: var(--sunken);
  }
  zux-img {
    position: absolute;
    inset: 0;
    width: 100%;
    height: 100%;
  }
  .badge {
    position: absolute;
    margin: var(--spacing-08);
    border-radius: var(--border-radius-04);
    /* The badge's own colour is partly transparent. */
    background: var(--surface);
  }
  .badge.top {
    top: 0;
  }
  .badge.bottom {
    bottom: 0;
  }
  .badge.left {
    inset-inline-start: 0;
  }
  .badge.right {
    inset-inline-end: 0;
  }
  .title {
    display: -webkit-box;
    margin-top: var(--spacing-08);
    overflow: hidden;
    font-size: var(--font-size-14);
    font-weight: var(--font-weight-700);
    overflow-wrap: anywhere;
    -webkit-box-orient: vertical;
    -webkit-line-clamp: 2;
  }
  .author {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-width: 0;
    margin-top: var(--spacing-04);
    color: var(--ink-soft);
    font-size: var(--font-size-12);
  }
  .words {
    flex: 1;
    min-width: 0;
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  .more {
    display: grid;
    place-items: center;
    width: 2.5rem;
    height: 2.5rem;
    margin: -0.5rem;
    margin-inline-start: auto;
    border: 0;
    background: none;
    cursor: pointer;
  }
  .marks {
    position: absolute;
    top: var(--spacing-08);
    inset-inline-end: var(--spacing-08);
    display: flex;
    gap: var(--spacing-08);
  }
  .subheading {
    color: var(--ink-soft);
    font-size: var(--font-size-12);
  }
  .base {
    min-height: 12rem;
    border-radius: var(--border-radius-08);
    overflow: hidden;
    color: var(--light);
  }
  .gradient {
    position: relative;
    display: grid;
    gap: var(--spacing-04);
    align-content: end;
    justify-items: start;
    min-height: 12rem;
    padding: var(--spacing-16);
    background: linear-gradient(transparent, rgb(0 0 0 / 0.7));
  }
  .category {
    font-size: var(--font-size-12);
  }
`;

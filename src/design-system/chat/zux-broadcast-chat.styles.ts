/*
 * Lays a broadcast out as one column over a picture, where `.stage` or `.end` takes the height
 * that the other rows leave. The host is a stacking context of its own, so the video and the
 * shade, both at z-index -1, stay behind the words but inside the element. The shade is painted
 * after the video and so lies on top of it. The host has no background: without a video, whatever
 * is behind the element shines through the shade. The element's render methods set the classes
 * `hidden`, `writing` and `wide`, and `finished` on the host darkens the whole picture.
 */
import { css } from '../foundation/theme/css';

/**
 * `min-height: 0` lets the rows shrink, so that a long list scrolls instead of pushing the input
 * out of view. The list is at most 18rem or 40% of the screen high: 240px on a screen of 600px,
 * 288px on one of 800px with 16px per rem. `.hidden` and `.writing` use `visibility`, which keeps
 * the room, so nothing jumps. The hearts lie over the comments and must let taps through. In
 * `.left i`, the second colour stop at 0 gives a hard edge: with `--left` at 75%, three quarters
 * of the ring are bright.
 */
export const broadcastStyles = css`
  :host {
    position: relative;
    display: flex;
    flex-direction: column;
    gap: var(--spacing-08);
    height: 100%;
    min-height: 0;
    overflow: hidden;
    padding: calc(var(--spacing-08) + var(--safe-area-inset-top)) var(--spacing-16)
      calc(var(--spacing-16) + var(--safe-area-inset-bottom));
    isolation: isolate;
    color: var(--light);
  }
  /* Makes the words on any picture readable. */
  :host::after {
    content: '';
    position: absolute;
    inset: 0;
    z-index: -1;
    background: linear-gradient(rgb(17 17 17 / 0.6), transparent 9rem, transparent 55%, rgb(17 17 17 / 0.7));
    pointer-events: none;
  }
  :host(.finished)::after {
    background: rgb(17 17 17 / 0.75);
  }
  video {
    position: absolute;
    inset: 0;
    z-index: -1;
    width: 100%;
    height: 100%;
    object-fit: cover;
    background: #111;
  }
  video.wide {
    object-fit: contain;
  }
  .badge {
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-04);
    padding: var(--spacing-02) var(--spacing-08);
    border-radius: var(--border-radius-04);
    background: rgb(17 17 17 / 0.6);
    font-size: var(--font-size-14);
    font-weight: var(--font-weight-700);
    font-variant-numeric: tabular-nums;
  }
  .badge.danger {
    background: #c43322;
  }
  .badge.energized {
    background: #ffb03f;
    color: #1a1a2e;
    font-size: var(--font-size-12);
  }
  header,
  .badges,
  .status,
  .people,
  .share div,
  .player {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
  }
  header {
    min-height: 2.5rem;
  }
  header b {
    flex: 1;
    min-width: 0;
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  .round {
    all: unset;
    flex: none;
    display: grid;
    place-items: center;
    width: 2.5rem;
    height: 2.5rem;
    border-radius: 50%;
    cursor: pointer;
  }
  .round:focus-visible {
    outline: 2px solid var(--light);
  }
  .badges {
    min-height: 1.75rem;
  }
  .left {
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
    padding: var(--spacing-02) var(--spacing-08);
    border-radius: var(--border-radius-04);
    background: var(--dark-60);
    font-variant-numeric: tabular-nums;
  }
  .left i {
    width: 1rem;
    height: 1rem;
    border-radius: 50%;
    background: conic-gradient(var(--light) var(--left), rgb(255 255 255 / 0.25) 0);
  }
  .status {
    align-self: start;
    max-width: 100%;
    padding: var(--spacing-04) var(--spacing-16) var(--spacing-04) var(--spacing-04);
    border-radius: 2rem;
    background: rgb(17 17 17 / 0.6);
    font-size: var(--font-size-14);
  }
  .status:not(:has(zux-avatar)) {
    padding-inline-start: var(--spacing-16);
  }
  .people zux-avatar + zux-avatar {
    margin-inline-start: -1.1rem;
  }
  .stage {
    flex: 1;
    min-height: 0;
  }
  .end {
    flex: 1;
    display: flex;
    flex-direction: column;
    align-items: center;
    justify-content: center;
    gap: var(--spacing-16);
    text-align: center;
  }
  .end h2 {
    margin: 0;
    font-size: var(--font-size-24);
  }
  .end .people {
    flex-wrap: wrap;
    justify-content: center;
  }
  .bottom {
    position: relative;
    display: flex;
    flex-direction: column;
    gap: var(--spacing-08);
    min-height: 0;
  }
  .comments {
    display: flex;
    flex-direction: column;
    align-items: start;
    gap: var(--spacing-08);
    max-height: min(18rem, 40dvh);
    overflow-y: auto;
    scrollbar-width: none;
    overscroll-behavior: contain;
  }
  .writing .comments {
    visibility: hidden;
  }
  .comment {
    display: flex;
    gap: var(--spacing-08);
    max-width: 85%;
    padding: var(--spacing-04) var(--spacing-16) var(--spacing-04) var(--spacing-04);
    border-radius: 1.25rem;
    background: rgb(17 17 17 / 0.65);
    font-size: var(--font-size-14);
    line-height: 1.35;
  }
  .comment > div {
    min-width: 0;
    overflow-wrap: anywhere;
  }
  .comment bdi {
    display: block;
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-700);
  }
  .hearts {
    position: absolute;
    inset-inline-end: 0;
    bottom: 3.5rem;
    width: 6rem;
    height: 18rem;
    pointer-events: none;
  }
  .hearts > * {
    position: absolute;
    inset: auto 0 0 auto;
  }
  .heart {
    color: #ff5a4f;
    font-size: 2rem;
    line-height: 1;
    text-shadow: 0 0 4px rgb(17 17 17 / 0.4);
  }
  .hidden {
    visibility: hidden;
  }
  .player {
    gap: var(--spacing-08);
    font-size: var(--font-size-14);
    font-variant-numeric: tabular-nums;
  }
  input {
    flex: 1;
    min-width: 0;
    height: 2rem;
    accent-color: var(--light);
  }
  .share {
    text-align: center;
  }
  .share p {
    margin: 0 0 var(--spacing-16);
  }
  .share zux-button {
    flex: 1;
  }
  .share zux-button:last-child {
    flex: 2;
  }
  zux-button.expanded {
    width: 100%;
  }
  zux-loader {
    position: absolute;
    inset: 0;
    margin: auto;
  }
`;

/*
 * Lays out a conversation as a column that fills its host: the header, the messages that take the
 * remaining height, and the input bar or the delete footer, which keep their size. The host
 * classes popup and transparent come from the chat element and change padding and background. Two
 * animations belong to states of that element: the dots run while somebody types, and the found
 * class tints a quoted message after the view has scrolled to it. Both durations are multiplied by
 * --motion.
 */
import { underWords } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';

/**
 * A few rules depend on each other. The space before a short conversation can only grow because
 * .messages is at least as high as its scroll area. The title can only be cut with an ellipsis
 * because its flex parents have a min-width of 0. In the delete footer all: unset must stay first,
 * as it would wipe out declarations above it. With --motion at 1 a dot rises until 0.36s, is back
 * at 0.72s and rests until 1.2s, while the second and third start 0.15s and 0.3s later.
 */
export const chatStyles = css`
  :host {
    display: flex;
    flex-direction: column;
    height: 100%;
    min-height: 0;
    background: var(--surface);
  }
  :host(.transparent) {
    background: none;
  }
  zux-ion-content {
    flex: 1;
  }
  .heading {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-width: 0;
  }
  .heading > div {
    min-width: 0;
    line-height: 1.2;
  }
  /* Two rows of avatars share one line of the header. */
  .heading zux-avatars {
    flex: none;
    zoom: 0.7;
  }
  /* With large texts the name needs the room. */
  @media (width < 16rem) {
    .heading zux-avatar {
      display: none;
    }
  }
  .heading.tappable {
    cursor: pointer;
  }
  .title {
    display: block;
    overflow: hidden;
    text-overflow: ellipsis;
  }
  .subheading {
    display: block;
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-400);
    letter-spacing: normal;
    color: var(--ink-soft);
  }
  /* The box in the corner has a low header in the colour of the app. */
  .heading.small > div {
    line-height: 1.1;
  }
  .heading.light .subheading {
    color: inherit;
  }
  .messages {
    position: relative;
    display: flex;
    flex-direction: column;
    min-height: 100%;
    padding: var(--spacing-08) var(--spacing-16) var(--spacing-16);
  }
  :host(.web:not(.popup)) .messages {
    padding-inline: var(--spacing-24);
  }
  /* A short conversation stands at the bottom, above the composer. */
  .messages::before {
    content: '';
    flex: 1;
  }
  .day {
    align-self: center;
    margin: 0;
    padding-top: var(--spacing-24);
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-700);
    color: var(--ink-soft);
  }
  zux-loader.transparent {
    align-self: center;
    padding-block: var(--spacing-08);
  }
  .typing {
    display: flex;
    align-items: end;
    gap: var(--spacing-08);
    padding-top: var(--spacing-16);
  }
  .dots {
    display: flex;
    gap: var(--spacing-04);
    padding: 0.75rem;
    border-radius: var(--border-radius-08);
    background: var(--sunken);
  }
  .dots i {
    width: 0.4rem;
    height: 0.4rem;
    border-radius: 50%;
    background: var(--ink-soft);
    animation: wave calc(var(--motion) * 1.2s) ease-in-out infinite;
  }
  .dots i:nth-child(2) {
    animation-delay: 0.15s;
  }
  .dots i:nth-child(3) {
    animation-delay: 0.3s;
  }
  @keyframes wave {
    30% {
      transform: translateY(-0.2rem);
    }
    60%,
    100% {
      transform: none;
    }
  }
  .input-container {
    flex: none;
  }
  .delete-mode-footer {
    all: unset;
    flex: none;
    display: flex;
    align-items: center;
    justify-content: center;
    gap: var(--spacing-08);
    min-height: 3.5rem;
    padding-bottom: var(--safe-area-inset-bottom);
    border-top: var(--border-width-01) solid var(--line);
    font-weight: var(--font-weight-700);
    color: var(--danger-ink);
    cursor: pointer;
  }
  .delete-mode-footer.disabled {
    color: var(--ink-soft);
    cursor: default;
  }
  /* The header in the small window for chats. */
  zux-navbar.app-color {
    --ink: #fff;
    --toolbar-web-height: 2.5rem;
    --background: ${underWords('var(--app-color)')};
    cursor: pointer;
  }
  .found {
    animation: found calc(var(--motion) * 1.5s);
  }
  @keyframes found {
    20%,
    60% {
      background: color-mix(in srgb, var(--app-color) 16%, transparent);
    }
  }
`;

/*
 * Lays out and colours a chat message, with the user's own messages at the end of the line and
 * those of others beside an avatar. States such as `selected`, `choosing` or `loading` are classes
 * on the host, so whoever owns the element switches them without touching its content. Colours
 * travel through custom properties: the bubble sets `--ground`, the text colour is derived from
 * it, and nested components follow because the variables they read are redefined as `currentColor`
 * within the user's own messages.
 */
import { legible, underWords, wordsOn } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';

/**
 * `minmax(0, 1fr)` lets the text column shrink, so long names are cut off instead of widening the
 * message. A picture 20rem wide at the default ratio of 1.33 is about 15rem high; the limit of
 * 24rem takes effect for ratios below roughly 0.83. A picture alone loses the bubble's padding and
 * ground, but keeps them when it is a reply. `.more` is hidden by opacity, so it holds its place
 * and can still take focus. `wait` runs four times in alternating directions, 1 to 0.5 and back
 * twice, and so ends at full opacity without a jump.
 */
export const chatMessageStyles = css`
  :host {
    display: block;
    padding-top: var(--spacing-04);
  }
  :host(.first) {
    padding-top: var(--spacing-16);
  }
  :host([hidden]),
  :host(:empty:not(.hydrated)) {
    display: none;
  }
  .user-message,
  .other-message {
    display: grid;
    grid-template-columns: 2rem minmax(0, 1fr);
    column-gap: var(--spacing-08);
    align-items: end;
  }
  .user-message {
    grid-template-columns: minmax(0, 1fr);
    justify-items: end;
  }
  /* Anonymous questions have no avatar. */
  :host(.anonymous) .other-message {
    grid-template-columns: minmax(0, 1fr);
  }
  :host(.selectable) :is(.user-message, .other-message) {
    cursor: pointer;
  }
  /* While messages are chosen, a tap opens nothing in them. */
  :host(.choosing) .inner {
    pointer-events: none;
  }
  :host(.selected) :is(.user-message, .other-message) {
    border-radius: var(--border-radius-08);
    background: color-mix(in srgb, var(--app-color) 16%, transparent);
  }
  .head {
    grid-column: 2;
    display: flex;
    gap: var(--spacing-08);
    padding-bottom: var(--spacing-04);
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  .name {
    min-width: 0;
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
    font-weight: var(--font-weight-700);
    color: var(--ink);
    cursor: pointer;
  }
  .user-container {
    cursor: pointer;
  }
  .inner {
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
    min-width: 0;
    max-width: min(100%, 36rem);
  }
  .user-message .inner {
    flex-direction: row-reverse;
    max-width: min(85%, 36rem);
  }
  .message-content {
    --ground: var(--sunken);
    min-width: 0;
    max-width: 100%;
    padding: var(--spacing-08) 0.75rem;
    border-radius: var(--border-radius-08);
    background: var(--ground);
    color: var(--ink);
    font-size: var(--font-size-16);
    line-height: 1.4;
  }
  .user-message .message-content {
    --ground: ${underWords('var(--app-color)')};
    color: ${wordsOn('var(--ground)')};
  }
  /* On a coloured ground, names stand out by their weight. */
  .user-message zux-text {
    --app-color: currentColor;
    --mention-ink: currentColor;
  }
  .message-content.img:not(.reply, .audio, .document) {
    padding: 0;
    overflow: hidden;
    background: none;
  }
  zux-chat-message-preview {
    margin-bottom: var(--spacing-08);
    cursor: pointer;
  }
  .other-message zux-chat-message-preview {
    background: color-mix(in srgb, var(--app-color) 10%, transparent);
  }
  .image-container {
    position: relative;
    width: min(20rem, 64vw);
    max-width: 100%;
    max-height: 24rem;
    aspect-ratio: var(--ratio, 1.33);
    border-radius: var(--border-radius-08);
    overflow: hidden;
    background: var(--sunken);
    cursor: pointer;
  }
  /* In the box of chats, pictures are narrower than the message. */
  .user-message .image-container {
    margin-inline-start: auto;
  }
  .image-container > :is(zux-img, zux-videoplayer-core) {
    display: block;
    width: 100%;
    height: 100%;
  }
  .image-container zux-tag {
    position: absolute;
    top: var(--spacing-08);
    inset-inline-end: var(--spacing-08);
  }
  zux-audio-player {
    width: min(17rem, 60vw);
    max-width: 100%;
  }
  .user-message zux-audio-player {
    --ink: currentColor;
    --ink-soft: currentColor;
    --app-color: currentColor;
    --line: color-mix(in srgb, currentColor 40%, transparent);
  }
  button {
    all: unset;
    box-sizing: border-box;
    cursor: pointer;
  }
  button:focus-visible {
    border-radius: var(--border-radius-04);
  }
  .row {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    max-width: 100%;
  }
  .row > .sign {
    flex: none;
    display: grid;
    place-items: center;
    width: 2.5rem;
    height: 2.5rem;
    border-radius: var(--border-radius-08);
    background: var(--surface);
    color: ${legible('var(--app-color)')};
  }
  .row > span:not(.sign) {
    flex: 1;
    min-width: 0;
    overflow: hidden;
    text-overflow: ellipsis;
  }
  .row small {
    display: block;
    font-size: var(--font-size-12);
    opacity: 0.9;
  }
  .more {
    flex: none;
    display: grid;
    place-items: center;
    width: 2.25rem;
    height: 2.25rem;
    border-radius: 50%;
    color: var(--ink-soft);
    opacity: 0;
  }
  .more:hover {
    background: var(--sunken);
  }
  :host(:hover) .more,
  .more:focus-visible {
    opacity: 1;
  }
  .status-container {
    display: flex;
    justify-content: flex-end;
    padding-top: var(--spacing-02);
  }
  .status-container button {
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
    min-height: 1.25rem;
    font-size: var(--font-size-12);
    color: var(--ink-soft);
    font-variant-numeric: tabular-nums;
  }
  .status-container .failed {
    min-height: 2rem;
    color: var(--danger-ink);
  }
  .notification-container {
    grid-column: 1 / -1;
    justify-self: center;
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    padding-block: var(--spacing-08);
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  :host(.loading) .message-content {
    animation: wait calc(var(--motion) * 0.4s) ease-in-out 4 alternate;
  }
  @keyframes wait {
    to {
      opacity: 0.5;
    }
  }
  /* A long press opens the chat's own menu, not the browser's. */
  :host(:not(.web)) {
    -webkit-touch-callout: none;
    user-select: none;
  }
`;

/*
 * Lays out a dialog for one document. What is shown fills the .content box, while the loading
 * state, the message and the audio player keep layouts of their own.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * The :not() list outranks a plain class rule, so a new child of .content that needs its own size
 * has to be added to it.
 */
export const documentDialogStyles = css`
  :host,
  zux-swipe-container {
    background: var(--surface);
  }
  zux-swipe-container {
    display: block;
    height: 100%;
    min-height: 0;
  }
  .content {
    position: relative;
    flex: 1;
    min-height: 0;
  }
  zux-swipe-container .content {
    height: calc(100dvh - var(--spacing-56) - var(--safe-area-inset-top, 0px));
  }
  .content > :not(.loading, .message, audio) {
    position: absolute;
    inset: 0;
    width: 100%;
    height: 100%;
  }
  iframe {
    border: 0;
  }
  audio {
    position: absolute;
    inset: 50% var(--spacing-16) auto;
    width: calc(100% - 2 * var(--spacing-16));
  }
  .loading {
    position: absolute;
    inset: 0;
    display: grid;
    place-items: center;
  }
  .message {
    display: grid;
    place-content: center;
    justify-items: center;
    gap: var(--spacing-16);
    height: 100%;
    margin: 0;
    padding: var(--spacing-24);
    overflow-wrap: anywhere;
    text-align: center;
  }
`;

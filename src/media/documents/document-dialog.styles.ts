import { css } from '@design-system/foundation/theme/css';

export const documentDialogStyles = css`
  :host,
  zux-swipe-container {
    display: flex;
    flex-direction: column;
    height: 100%;
    min-height: 0;
    background: var(--surface);
    color: var(--ink);
  }
  zux-swipe-container {
    display: block;
  }
  header {
    display: flex;
    flex: none;
    align-items: center;
    gap: var(--spacing-08);
    min-height: var(--spacing-56);
    padding: var(--safe-area-inset-top, 0) var(--spacing-08) 0;
    border-bottom: var(--border-width-01) solid var(--line);
  }
  h2 {
    flex: 1;
    min-width: 0;
    margin: 0;
    overflow: hidden;
    font-size: var(--font-size-18);
    font-weight: var(--font-weight-900);
    text-overflow: ellipsis;
    white-space: nowrap;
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

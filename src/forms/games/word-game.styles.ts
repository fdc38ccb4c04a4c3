/** Styles of movable words, and of the places for them. */
import { css } from '@design-system/foundation/theme/css';

/**
 * Free words appear one after the other while an ancestor has the class "revealing": each waits
 * 0.15s times its --at, so the word with --at 4 starts after 0.6s if --motion is 1. A --motion of
 * 0 removes both delay and duration. The fill mode "backwards" keeps a word at scale 0 during its
 * delay; without it the word would be visible first and then vanish to grow again.
 */
export const wordGameStyles = css`
  .input-container {
    display: grid;
    align-items: stretch;
    gap: var(--spacing-16);
    padding: 0;
    border: 0;
    background: none;
    box-shadow: none;
  }
  .input-container:focus-within {
    box-shadow: none;
  }
  .word {
    display: inline-flex;
    align-items: center;
    position: relative;
    max-width: 100%;
    min-height: 2.5rem;
    padding: var(--spacing-04) var(--spacing-16);
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: 0 1px 2px 0 rgb(40 47 54 / 0.08);
    color: var(--ink);
    font: inherit;
    text-align: start;
    overflow-wrap: anywhere;
    user-select: none;
  }
  .word.dragged {
    z-index: 2;
    rotate: -3deg;
    border-color: transparent;
    background: var(--app-color);
    box-shadow: 0 8px 16px 0 rgb(40 47 54 / 0.2);
    color: var(--light);
  }
  .free {
    display: flex;
    flex-wrap: wrap;
    align-content: start;
    gap: var(--spacing-08);
    min-height: 2.5rem;
    padding: var(--spacing-08);
    border-radius: var(--border-radius-08);
    background: var(--sunken);
  }
  .revealing .free .word {
    animation: appear calc(var(--motion) * 0.15s) ease-out backwards;
    animation-delay: calc(var(--motion) * 0.15s * var(--at));
  }
  @keyframes appear {
    from {
      scale: 0;
      opacity: 0;
    }
  }
`;

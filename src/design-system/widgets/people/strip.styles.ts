/** A row of people that scrolls sideways, without a scrollbar. */
import { css } from '../../foundation/theme/css';

export const stripStyles = css`
  .strip {
    display: flex;
    min-width: 0;
    overflow: auto hidden;
    overscroll-behavior-x: contain;
    scrollbar-width: none;
  }
  .strip button {
    all: unset;
    box-sizing: border-box;
    flex: none;
    border-radius: var(--border-radius-08);
    cursor: pointer;
  }
  .strip button:focus-visible {
    outline: 2px solid var(--accent);
  }
`;

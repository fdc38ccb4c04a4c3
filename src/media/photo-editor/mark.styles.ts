/** Styles for the notes and numbered dots on a photo, in the editor and in viewers. */
import { css } from '@design-system/foundation/theme/css';

export const markStyles = css`
  .note {
    position: absolute;
    max-width: 100%;
    padding: var(--spacing-04) var(--spacing-08);
    border-radius: var(--border-radius-04);
    line-height: 1.2;
    white-space: pre-line;
  }
  .dot {
    position: absolute;
    width: 40px;
    height: 40px;
  }
  .dot button {
    all: unset;
    display: grid;
    place-items: center;
    box-sizing: border-box;
    width: 40px;
    height: 40px;
    border: 2px solid;
    border-radius: 50%;
    font-weight: var(--font-weight-700);
    cursor: pointer;
  }
  .dot button:focus-visible {
    outline: 2px solid var(--accent);
  }
`;

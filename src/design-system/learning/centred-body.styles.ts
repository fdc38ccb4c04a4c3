import { css } from '../foundation/theme/css';

/** A screen with its words in the middle, which scroll above the buttons. */
export const centredBodyStyles = css`
  :host {
    display: flex;
    flex-direction: column;
    height: 100%;
    min-height: 0;
    background: var(--surface);
  }
  .body {
    flex: 1;
    display: grid;
    grid-template-columns: minmax(0, 1fr);
    align-content: start;
    justify-items: center;
    gap: var(--spacing-16);
    min-height: 0;
    padding: var(--spacing-24) var(--spacing-16);
    overflow-y: auto;
    text-align: center;
  }
  footer {
    display: flex;
    padding: var(--spacing-12-deprecated) var(--spacing-16) calc(var(--spacing-12-deprecated) + var(--safe-area-inset-bottom));
    border-top: var(--border-width-01) solid var(--line);
  }
`;

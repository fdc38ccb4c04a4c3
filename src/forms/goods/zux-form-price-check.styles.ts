/*
 * Styles the scan button and the rows of recorded prices. Each row is a grid with the card, then
 * two narrow columns for the edit and remove buttons.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * The toolbar spans all columns, so price and delta get a line of their own.
 */
export const priceCheckStyles = css`
  .scan {
    width: 100%;
    justify-content: center;
    color: var(--ink);
    cursor: pointer;
  }
  article {
    display: grid;
    grid-template-columns: minmax(0, 1fr) auto auto;
    align-items: center;
    gap: var(--spacing-04) var(--spacing-16);
    padding: var(--spacing-08) 0;
    border-bottom: var(--border-width-01) solid var(--line);
  }
  .toolbar {
    grid-column: 1 / -1;
    display: flex;
    align-items: center;
    gap: var(--spacing-16);
    font-variant-numeric: tabular-nums;
  }
  .toolbar > * {
    font-weight: var(--font-weight-700);
  }
  .success {
    color: var(--success-ink);
  }
  .danger {
    color: var(--danger-ink);
  }
`;

/*
 * Styles for the catalogue field: a bordered section with header and footer around one row per
 * product, which has its card, an action beside it and a line for quantity and cost.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * The button in `.card` is stretched over the whole card, which needs `position: relative` there.
 * `all: unset` also removes the focus ring, so `:focus-visible` has to draw it again. `minmax(0,
 * 1fr)` lets long titles shrink instead of widening the row.
 */
export const catalogStyles = css`
  .or {
    margin: var(--spacing-08) 0;
    color: var(--ink-soft);
    text-align: center;
  }
  section {
    margin-top: var(--spacing-16);
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
    background: var(--surface);
  }
  section > header,
  section > footer {
    display: flex;
    justify-content: space-between;
    gap: var(--spacing-08);
    padding: 0.75rem var(--spacing-16);
  }
  section > header span {
    color: var(--ink-soft);
  }
  section > footer {
    border-top: var(--border-width-01) solid var(--line);
    font-variant-numeric: tabular-nums;
  }
  article {
    display: grid;
    grid-template-columns: minmax(0, 1fr) auto;
    align-items: center;
    gap: 0 var(--spacing-08);
    padding: var(--spacing-08) var(--spacing-16);
    border-top: var(--border-width-01) solid var(--line);
  }
  .card {
    position: relative;
    min-width: 0;
  }
  .card button {
    all: unset;
    position: absolute;
    inset: 0;
    z-index: 1;
    border-radius: var(--border-radius-08);
    cursor: pointer;
  }
  .card button:focus-visible {
    outline: 2px solid var(--accent);
  }
  .quantity {
    grid-column: 1 / -1;
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    color: var(--ink-soft);
    font-size: var(--font-size-14);
  }
  .quantity b {
    color: var(--ink);
    font-variant-numeric: tabular-nums;
  }
  .cost {
    margin-inline-start: auto;
  }
`;

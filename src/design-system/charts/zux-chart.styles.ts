/*
 * Gives the chart element its height and lays out the drawing, the empty state and the table, with
 * classes on the host choosing between the variants.
 */
import { css } from '../foundation/theme/css';

/**
 * The zero minimum sizes let the chart shrink below its drawn width when the table takes 25rem
 * beside it. Host rules of equal weight are settled by their order, so the height of `form` or
 * `grid-cell` wins over that of `own-height`.
 */
export const chartStyles = css`
  :host {
    display: block;
    height: 16rem;
    color: var(--ink);
  }
  :host(.own-height) {
    height: auto;
  }
  .container {
    display: flex;
    position: relative;
    width: 100%;
    height: 100%;
  }
  .chart {
    /* Charts run from left to right in all languages. */
    direction: ltr;
    flex: 1;
    min-width: 0;
    min-height: 0;
  }
  .empty-state {
    flex-direction: column;
    align-items: center;
    justify-content: center;
    color: var(--ink-soft);
  }
  .empty-state p {
    margin: var(--spacing-08) 0 0;
  }
  .table {
    display: none;
  }
  :host(.full-screen.show-table) .table {
    display: block;
    flex: 0 0 25rem;
    overflow: auto;
    border-inline-start: var(--border-width-01) solid var(--line);
  }
  table {
    width: 100%;
    border-collapse: collapse;
    font-size: var(--font-size-14);
    font-variant-numeric: tabular-nums;
  }
  th,
  td {
    padding: var(--spacing-08);
    border-bottom: var(--border-width-01) solid var(--line);
    text-align: end;
  }
  th:first-child,
  td:first-child {
    text-align: start;
  }

  /* In a form, in the cell of a table, in the news. */
  :host(.form) {
    height: 15.625rem;
    background: transparent;
  }
  :host(.form.inline) {
    height: 8rem;
  }
  :host(.grid-cell) {
    height: 5.625rem;
  }
  :host(.grid-cell) zux-empty-state {
    max-height: 2.1875rem;
  }
`;

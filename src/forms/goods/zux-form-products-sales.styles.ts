/*
 * Styles a list of sold products with a total below it. Each section is a row of three columns, of
 * which the middle one takes the spare width. The sale block is a small grid of its own, with its
 * unit on a full line underneath. Figures use digits of equal width, so they line up from row to
 * row.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * The middle column of the sale block has a fixed 3rem, so its neighbours don't move when the
 * number gets longer. The hidden class uses visibility instead of display, which keeps the place
 * of the element in the grid.
 */
export const productsSalesStyles = css`
  .outer-container {
    font-size: var(--font-size-14);
  }
  .label {
    font-weight: var(--font-weight-700);
  }
  zux-form-catalog + .label {
    margin-top: var(--spacing-16);
  }
  .count {
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  section {
    display: grid;
    grid-template-columns: auto minmax(0, 1fr) auto;
    align-items: center;
    gap: 0.75rem;
    padding: 0.75rem 0;
    border-bottom: var(--border-width-01) solid var(--line);
  }
  zux-img {
    flex: none;
    width: var(--spacing-56);
    height: var(--spacing-56);
    border-radius: var(--border-radius-08);
    overflow: hidden;
    background: var(--sunken);
  }
  .details {
    display: flex;
    flex-wrap: wrap;
    gap: 2px var(--spacing-08);
    min-width: 0;
    overflow-wrap: anywhere;
  }
  .details > strong {
    flex: 0 0 100%;
  }
  .colour {
    display: inline-block;
    width: 0.75rem;
    height: 0.75rem;
    border-radius: 50%;
    vertical-align: -1px;
  }
  .details > span {
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  .tags {
    display: flex;
    flex-wrap: wrap;
    gap: var(--spacing-04);
  }
  .tags > span {
    padding: 0 var(--spacing-08);
    border-radius: var(--border-radius-04);
    background: var(--sunken);
  }
  .sale {
    display: grid;
    grid-template-columns: auto 3rem auto;
    align-items: center;
    font-variant-numeric: tabular-nums;
  }
  .sale button {
    justify-content: center;
    width: 2.5rem;
    height: 2.5rem;
  }
  .sale .unit {
    grid-column: 1 / -1;
    font-size: var(--font-size-12);
    text-align: center;
    color: var(--ink-soft);
  }
  .sold {
    display: grid;
    justify-items: end;
    font-variant-numeric: tabular-nums;
  }
  .hidden {
    visibility: hidden;
  }
  .total {
    display: flex;
    justify-content: space-between;
    padding: var(--spacing-16) 0;
    font-variant-numeric: tabular-nums;
  }
  .readonly .total {
    padding: var(--spacing-08) 0;
  }
`;

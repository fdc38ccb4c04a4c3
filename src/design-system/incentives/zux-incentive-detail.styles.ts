/*
 * Styles the challenge page in two layouts: a single column by default, and a grid of three equal
 * columns when the host has the class `web`. In the grid the top box fills the first row, and the
 * totals take one column beside the two of the chart. The remaining boxes share the row below. The
 * class names must match those in the element's templates, and its toggle animation relies on the
 * rules for `.milestones`.
 */
import { css } from '../foundation/theme/css';

/**
 * Some rules depend on each other. `.box.empty` is hidden but keeps its cell in the grid. In
 * `.target`, `all: unset` must stay first, since it would reset the declarations before it; it
 * also removes the browser's focus ring, which `:focus-visible` brings back. `.milestones` cuts
 * off its content, otherwise the rows would spill out at height 0. `td .hidden` keeps the room of
 * the check mark, so rows with and without it line up. `pre-line` keeps the line breaks that were
 * typed into a description.
 */
export const incentiveDetailStyles = css`
  :host {
    display: flex;
    flex-direction: column;
    gap: var(--spacing-12-deprecated);
    color: var(--ink);
    font-variant-numeric: tabular-nums;
  }
  :host(.web) {
    display: grid;
    grid-template-columns: repeat(3, minmax(0, 1fr));
    gap: var(--spacing-16);
    align-items: start;
  }
  h2,
  h3,
  p {
    margin: 0;
  }
  h2 {
    font-size: var(--font-size-24);
    font-weight: var(--font-weight-900);
    line-height: 1.2;
    overflow-wrap: anywhere;
  }
  h3 {
    font-size: var(--font-size-16);
    font-weight: var(--font-weight-900);
  }
  :host(:not(.web)) h3 {
    margin-top: var(--spacing-16);
  }
  .box {
    display: grid;
    align-content: start;
    gap: var(--spacing-12-deprecated);
    min-width: 0;
    padding: var(--spacing-16);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--card-shadow);
  }
  .box.empty {
    visibility: hidden;
  }
  .top {
    grid-column: 1 / -1;
    grid-template-columns: auto minmax(0, 1fr);
    gap: var(--spacing-24);
  }
  .top zux-img {
    width: 17.5rem;
    height: 9.5rem;
    border-radius: var(--border-radius-08);
    overflow: hidden;
  }
  .words {
    display: grid;
    align-content: start;
    gap: var(--spacing-12-deprecated);
  }
  .chart {
    grid-column: span 2;
  }
  .totals {
    height: 100%;
  }
  .totals zux-progress-bar {
    width: 8rem;
    margin-inline: auto;
  }
  .total {
    color: var(--ink-soft);
  }
  .total strong {
    color: var(--ink);
    font-size: var(--font-size-24);
    font-weight: var(--font-weight-900);
  }
  .caption {
    color: var(--ink-soft);
    text-align: center;
  }
  .head {
    display: flex;
    align-items: start;
    justify-content: space-between;
    gap: var(--spacing-08);
  }
  .line {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-08) var(--spacing-16);
    font-size: var(--font-size-14);
  }
  .range,
  .description {
    color: var(--ink-soft);
  }
  .description {
    line-height: 1.5;
    white-space: pre-line;
    overflow-wrap: anywhere;
  }
  zux-chart {
    display: block;
    height: 12rem;
  }
  .reached-so-far {
    display: flex;
    align-items: baseline;
    justify-content: space-between;
    gap: var(--spacing-16);
    margin-top: var(--spacing-08);
    color: var(--ink-soft);
  }
  .reached-so-far strong {
    color: var(--ink);
    font-size: var(--font-size-20);
    font-weight: var(--font-weight-900);
  }
  .target {
    all: unset;
    box-sizing: border-box;
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    width: 100%;
    min-height: 2.5rem;
    cursor: pointer;
  }
  .target:focus-visible {
    outline: 2px solid var(--accent);
  }
  .target b {
    flex: 1;
    min-width: 0;
    overflow-wrap: anywhere;
  }
  .target span {
    color: var(--ink-soft);
    font-size: var(--font-size-14);
  }
  .milestones {
    overflow: hidden;
  }
  table {
    width: 100%;
    border-collapse: collapse;
  }
  tr {
    border-top: var(--border-width-01) solid var(--line);
  }
  th,
  td {
    height: 3rem;
    padding: 0;
    font-weight: var(--font-weight-400);
    text-align: start;
  }
  td {
    text-align: end;
    white-space: nowrap;
  }
  td zux-icon {
    vertical-align: middle;
  }
  td .hidden {
    visibility: hidden;
  }
  .reached td {
    color: var(--ink-soft);
  }
  .product {
    display: flex;
    align-items: center;
    gap: var(--spacing-12-deprecated);
  }
  .product zux-img {
    flex: none;
    width: 2.5rem;
    height: 2.5rem;
  }
  .product span:not(.weight) {
    flex: 1;
    min-width: 0;
    overflow-wrap: anywhere;
  }
  .weight {
    color: var(--ink-soft);
  }
  .sum {
    padding-top: var(--spacing-08);
    border-top: var(--border-width-01) solid var(--line);
  }
`;

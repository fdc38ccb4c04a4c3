/*
 * Puts the figures in a column of 20rem and gives the chart the rest of the width. In windows of
 * up to 75rem the two stand one below the other, and the line between them goes. The button for
 * the period floats over the chart's area instead of taking a row of its own.
 */
import { legible } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';

/**
 * `.graph` is `position: relative` so that `.periods` is placed within it and not within some
 * outer box. `.low` adds `--spacing-32`, the same measure as the button's minimum height, so
 * change the two together. The capital from `::first-letter` works on the `span` only because a
 * grid item is treated as a block; if `li` stopped being a grid, the names would lose it.
 * `minmax(0, 1fr)` with `min-width: 0` lets the chart become narrower than its content.
 */
export const homeChartWidgetStyles = css`
  :host {
    display: grid;
    grid-template-columns: 20rem minmax(0, 1fr);
    min-height: 20rem;
    border-radius: var(--border-radius-08);
    background: var(--surface);
    color: var(--ink);
    box-shadow: var(--card-shadow);
    font-variant-numeric: tabular-nums;
  }
  .figures {
    padding: var(--spacing-24);
    border-inline-end: var(--border-width-01) solid var(--line);
  }
  h2 {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    margin: 0;
    font-size: var(--font-size-16);
    font-weight: var(--font-weight-700);
  }
  .total {
    display: flex;
    align-items: center;
    gap: 0.75rem;
    margin: var(--spacing-04) 0 0;
  }
  .total strong {
    color: ${legible('var(--app-color)')};
    font-size: 2.625rem;
    font-weight: var(--font-weight-900);
    line-height: 1.2;
  }
  .change {
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
    color: var(--success-ink);
    font-weight: var(--font-weight-700);
  }
  .change.less {
    color: var(--danger-ink);
  }
  .based-on {
    margin: var(--spacing-04) 0 0;
    color: var(--ink-soft);
    font-size: var(--font-size-12);
  }
  ul {
    display: grid;
    gap: var(--spacing-08);
    margin: var(--spacing-16) 0 0;
    padding: 0;
    list-style: none;
    font-size: var(--font-size-14);
  }
  li {
    display: grid;
    grid-template-columns: 1.5rem 3rem 1fr;
    align-items: center;
  }
  li strong {
    text-align: end;
  }
  li span {
    padding-inline-start: var(--spacing-08);
    color: var(--ink-soft);
  }
  li span::first-letter {
    text-transform: uppercase;
  }
  .graph {
    display: flex;
    flex-direction: column;
    position: relative;
    min-width: 0;
    padding: var(--spacing-16);
  }
  /* Without a legend, the chart would begin beside the button for the period, and its newest column would lie behind. */
  .graph.low {
    padding-block-start: calc(var(--spacing-16) + var(--spacing-32));
  }
  .periods {
    position: absolute;
    z-index: 1;
    inset-block-start: var(--spacing-16);
    /* At the right in all languages, as the legend begins at the left. */
    right: var(--spacing-24);
  }
  .periods button {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-height: var(--spacing-32);
    padding: 0 var(--spacing-16);
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-24);
    background: var(--surface);
    color: var(--ink);
    font: inherit;
    font-size: var(--font-size-14);
    cursor: pointer;
  }
  zux-chart {
    flex: 1;
    height: auto;
    min-height: 17rem;
  }

  @media (max-width: 75rem) {
    :host {
      grid-template-columns: minmax(0, 1fr);
    }
    .figures {
      border-inline-end: 0;
    }
  }
`;

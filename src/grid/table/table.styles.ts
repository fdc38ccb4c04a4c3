/*
 * Styles the record table, its column panel and its footer inside the component's shadow root. The
 * host is a flex column: the body takes the height that is left, with the table and the optional
 * `aside` next to each other, while the footer keeps its own height. Rules with `ag-` classes
 * style elements that the grid library creates, and the table component sets `group`, `chosen`,
 * `shown` and `takes` on those rows, so these names must match on both sides. Colours and
 * distances come from custom properties, and two text colours pass through `legible` while the
 * template is built.
 */
import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';

/**
 * With a `--page-edge` of 16px, `--beyond` is -16px: the side and bottom margins pull the table
 * outwards, the height grows by 16px, and a radius of 8px becomes 0. The footer then reserves the
 * whole `--corner-width` up to 1600px, but nothing when the edge is 0px. The fallbacks need their
 * unit, as lengths can't be added to a bare 0. Plain cells are blocks because an ellipsis doesn't
 * work on text directly in a flex container. `.mark.on` must stay below `.head .mark`: both weigh
 * the same, so the later background wins. The `:focus-visible` rule outweighs each `all: unset`,
 * which keeps the focus outline.
 */
export const tableStyles = css`
  :host {
    display: flex;
    flex-direction: column;
    /* A table that takes the whole page reaches from edge to edge. */
    --beyond: calc(var(--page-edge, 0px) * -1);
    height: max(24rem, calc(100dvh - var(--above-table, 12rem) - var(--beyond)));
    margin: 0 var(--beyond) var(--beyond);
    overflow: hidden;
    border-radius: max(0px, var(--border-radius-08) + var(--beyond));
    background: var(--surface);
    box-shadow: var(--card-shadow);
    font-size: var(--font-size-14);
  }
  .body {
    flex: 1;
    display: flex;
    min-height: 0;
  }
  .table {
    flex: 1;
    min-width: 0;
  }
  .cell {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    height: 100%;
    min-width: 0;
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  .cell.main {
    font-weight: var(--font-weight-700);
  }
  .cell.plain {
    display: block;
    align-content: center;
  }
  .cell.plain.number {
    text-align: end;
  }
  .cell.number {
    justify-content: flex-end;
    font-variant-numeric: tabular-nums;
  }
  .head {
    flex: 1;
    display: flex;
    align-items: center;
    min-width: 0;
  }
  .head span {
    flex: 1;
    overflow: hidden;
    text-overflow: ellipsis;
  }
  .head .mark {
    appearance: none;
    margin: 0;
    margin-inline-end: var(--spacing-08);
    padding: 0;
    background-color: transparent;
  }
  .head .icon:not(:focus-visible) {
    opacity: 0;
  }
  .ag-header-cell:hover .head .icon {
    opacity: 1;
  }
  .mark {
    flex: none;
    box-sizing: border-box;
    width: 1.125rem;
    height: 1.125rem;
    border: 1.5px solid var(--stable);
    border-radius: var(--border-radius-04);
    cursor: pointer;
  }
  .mark.on {
    position: relative;
    border-color: var(--app-color);
    background: var(--app-color);
  }
  .mark.on::after {
    content: '';
    position: absolute;
    inset: 2px 5px 4px;
    border: solid var(--light);
    border-width: 0 1.5px 1.5px 0;
    transform: rotate(45deg);
  }
  .mark.some {
    border-color: var(--app-color);
    background: linear-gradient(var(--app-color) 0 0) center / 0.5rem 2px no-repeat;
  }
  .picture {
    width: 2rem;
    height: 2rem;
    border-radius: var(--border-radius-04);
    object-fit: cover;
  }
  .state {
    padding: 0.125rem var(--spacing-08);
    border-radius: var(--border-radius-04);
    background: rgb(from var(--color) r g b / var(--tint));
    color: ${legible('var(--color)')};
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-700);
    line-height: 1.2;
  }
  .coloured {
    line-height: 1.75;
    padding: 0 var(--spacing-08);
    border-radius: var(--border-radius-04);
  }
  .success {
    color: var(--success-text, var(--success));
  }
  .danger {
    color: var(--danger);
  }
  .arrow {
    flex: none;
    color: var(--ink-soft);
    cursor: pointer;
  }
  .ag-cell-auto-height .cell {
    height: auto;
    min-height: 2.75rem;
    white-space: normal;
  }
  .title {
    overflow: hidden;
    text-overflow: ellipsis;
  }
  .both {
    display: grid;
    min-width: 0;
    line-height: 1.25;
  }
  .both small {
    overflow: hidden;
    color: var(--ink-soft);
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-400);
    text-overflow: ellipsis;
  }
  .lines {
    display: -webkit-box;
    overflow: hidden;
    line-height: 1.25;
    white-space: pre-line;
    -webkit-box-orient: vertical;
    -webkit-line-clamp: 2;
  }
  .count {
    flex: none;
    color: var(--ink-soft);
    font-weight: var(--font-weight-400);
  }
  .opens {
    all: unset;
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-04);
    padding: 0 var(--spacing-08);
    margin-inline-end: calc(-1 * var(--spacing-08));
    border-radius: var(--border-radius-04);
    line-height: 1.75rem;
    cursor: pointer;
  }
  :is(.opens:hover, .ag-cell-focus .opens) {
    background: var(--app-color-10);
  }
  .ag-row.group {
    background: var(--page);
    font-weight: var(--font-weight-700);
  }
  .ag-row.takes {
    outline: 2px solid var(--accent);
    outline-offset: -2px;
  }
  .ag-row:is(.chosen, .shown) {
    background: var(--app-color-10);
  }
  /* The editor lies over the cell that it changes */
  .ag-popup-editor {
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--shadow-03);
  }
  .cell-editor {
    display: grid;
    gap: var(--spacing-08);
    width: 20rem;
    max-width: 90vw;
    padding: var(--spacing-12-deprecated);
    white-space: normal;
  }
  .cell-editor .buttons {
    display: flex;
    gap: var(--spacing-08);
  }
  aside {
    flex: none;
    display: grid;
    align-content: start;
    grid-auto-rows: max-content;
    gap: var(--spacing-04);
    width: 16rem;
    padding: var(--spacing-12-deprecated) var(--spacing-16);
    overflow: auto;
    border-inline-start: var(--border-width-01) solid var(--line);
  }
  h3,
  h4 {
    display: flex;
    align-items: center;
    justify-content: space-between;
    margin: 0;
    font-size: var(--font-size-16);
    font-weight: var(--font-weight-900);
  }
  h4 {
    margin-top: var(--spacing-12-deprecated);
    color: var(--ink-soft);
    font-size: var(--font-size-14);
    font-weight: var(--font-weight-700);
  }
  .chip {
    display: flex;
    align-items: center;
    justify-content: space-between;
    margin: 0;
    padding: var(--spacing-08) var(--spacing-12-deprecated);
    border-radius: var(--border-radius-04);
    background: var(--sunken);
  }
  label {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-height: 2rem;
    cursor: pointer;
  }
  label span {
    flex: 1;
    min-width: 0;
  }
  .icon {
    all: unset;
    display: flex;
    color: var(--ink-soft);
    cursor: pointer;
  }
  .pin {
    color: var(--stable);
  }
  .pin.on {
    color: var(--app-color);
  }
  input[type='checkbox'] {
    accent-color: var(--app-color);
    width: 1rem;
    height: 1rem;
  }
  select {
    max-width: 8rem;
    height: 2rem;
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-04);
    background: var(--surface);
    color: inherit;
    font: inherit;
  }
  footer {
    flex: none;
    display: flex;
    align-items: center;
    gap: var(--spacing-24);
    min-height: 2.5rem;
    padding-inline: var(--spacing-16);
    /* The line below the table leaves room for buttons in the corner of the page. */
    padding-inline-end: calc(var(--spacing-16) + min(var(--corner-width, 0px), 100 * var(--page-edge, 0px)));
    border-top: var(--border-width-01) solid var(--line);
    color: var(--ink-soft);
    font-variant-numeric: tabular-nums;
  }
  footer b {
    color: var(--ink);
  }
  footer [role='status'] {
    white-space: nowrap;
  }
  footer button {
    all: unset;
    margin-inline-start: auto;
    color: ${legible('var(--app-color)')};
    font-weight: var(--font-weight-700);
    cursor: pointer;
  }
  :is(button, input, select):focus-visible {
    outline: 2px solid var(--accent);
    outline-offset: 2px;
  }
`;

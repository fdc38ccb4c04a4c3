/*
 * Draws the section list as cards with rows, and folds them by classes that the element sets.
 * Headers and rows share their gap, padding and `--column-width`, which keeps the titles above
 * their columns; the wider end of the headers leaves room for the buttons that follow the columns
 * in a row. The class `mobile` on the host, not a width measured here, chooses the layout for
 * phones.
 */
import { css } from '../../foundation/theme/css';

/**
 * `.hidden` needs `!important`, as `.item` comes later and would set `display: flex` again.
 * Folding shrinks the grid row from `1fr` to `0fr`, which works only while `.items` has no minimum
 * height and clips its content; the minimum for dropping therefore applies to open sections only.
 * `all: unset` also removes the focus outline, so the `:focus-visible` rule has to bring it back.
 * On a phone the body counts as half the width when lines are broken; with a basis of 0 the values
 * could still fit beside it.
 */
export const sectionListStyles = css`
  :host {
    --column-width: 8rem;
    display: block;
    color: var(--ink);
  }
  .hidden {
    display: none !important;
  }
  .headers,
  .item {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    padding: 0 var(--spacing-16);
  }
  .search {
    display: block;
    margin-bottom: var(--spacing-16);
  }
  .nothing {
    color: var(--ink-soft);
    text-align: center;
  }
  .headers {
    padding-inline-end: 6.5rem;
    padding-bottom: var(--spacing-08);
    color: var(--ink-soft);
    font-size: var(--font-size-12);
  }
  .headers > :first-child {
    flex: 1;
  }
  .headers > :not(:first-child),
  .column {
    flex: none;
    width: var(--column-width);
  }

  .section {
    margin-bottom: var(--spacing-16);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--card-shadow);
  }
  .title-row {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-height: 3rem;
    padding: 0 var(--spacing-16);
  }
  h3 {
    overflow: hidden;
    margin: 0;
    font-size: var(--font-size-16);
    font-weight: var(--font-weight-700);
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  .count {
    flex: 1;
    color: var(--ink-soft);
    font-size: var(--font-size-14);
    white-space: nowrap;
  }
  .title-row button,
  .draggable {
    all: unset;
    display: flex;
    flex: none;
    align-items: center;
    justify-content: center;
    min-width: var(--spacing-24);
    min-height: var(--spacing-32);
    cursor: pointer;
  }
  :host(.mobile) :is(.title-row button, .draggable) {
    min-width: var(--spacing-32);
    min-height: var(--spacing-40);
  }
  .title-row button:focus-visible,
  .draggable:focus-visible {
    outline: 2px solid var(--accent);
    border-radius: var(--border-radius-04);
  }
  .draggable {
    cursor: grab;
    /* A finger here sorts instead of scrolling. */
    touch-action: none;
  }
  .fold zux-icon {
    transition: rotate calc(var(--motion) * 0.2s);
  }
  .closed .fold zux-icon {
    rotate: 180deg;
  }

  .fold-frame {
    display: grid;
    grid-template-rows: 1fr;
    transition: grid-template-rows calc(var(--motion) * 0.2s);
  }
  .closed .fold-frame {
    grid-template-rows: 0fr;
  }
  .items {
    min-height: 0;
    overflow: hidden;
  }
  /* Room to drop the first item. */
  .section:not(.closed) .items {
    min-height: 3.5rem;
  }
  .item {
    min-height: 3.5rem;
    border-top: var(--border-width-01) solid var(--line);
    background: var(--surface);
  }
  .item.selected {
    background: var(--app-color-10);
  }
  .sortable-ghost {
    opacity: 0.4;
  }
  .sortable-fallback {
    border-radius: var(--border-radius-08);
    box-shadow: var(--shadow-03);
  }
  .body {
    flex: 1;
    min-width: 0;
    padding: var(--spacing-08) 0;
    cursor: pointer;
  }
  .title {
    font-weight: var(--font-weight-700);
  }
  .text {
    display: block;
    color: var(--ink-soft);
    font-size: var(--font-size-14);
  }
  .column {
    display: flex;
    align-items: center;
    align-self: stretch;
    cursor: pointer;
    gap: var(--spacing-04);
    font-size: var(--font-size-14);
    font-variant-numeric: tabular-nums;
  }

  /* On a phone the values stand below the title. */
  :host(.mobile) .headers {
    display: none;
  }
  :host(.mobile) .item:has(.column) {
    flex-wrap: wrap;
    padding-bottom: var(--spacing-08);
  }
  :host(.mobile) .column {
    order: 1;
    width: auto;
    margin-inline-end: var(--spacing-08);
    color: var(--ink-soft);
    font-size: var(--font-size-12);
  }
  :host(.mobile) .item:has(.column) > .body {
    flex-basis: 50%;
    padding-bottom: 0;
  }
`;

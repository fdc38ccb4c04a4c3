/*
 * Styles both forms of the grid: `.plain` with its `.item` cells for the plain layout, and the
 * `.grid-stack` rules for the library's widgets. In both, the slotted content stretches to fill
 * its cell.
 */
import { css } from '../../foundation/theme/css';

/**
 * The component sets `--columns`, `--cell-height` and `--item-margin` on its host at each render.
 * The edit button moves aside only when it directly follows the delete button, so their order in
 * the template matters.
 */
export const gridstackStyles = css`
  :host {
    display: block;
    position: relative;
    min-height: 8rem;
  }
  .plain {
    display: grid;
    grid-template-columns: repeat(var(--columns), minmax(0, 1fr));
    grid-auto-rows: var(--cell-height);
  }
  .item {
    display: flex;
    min-width: 0;
    min-height: 0;
    padding: var(--item-margin);
  }
  .item ::slotted(*) {
    flex: 1;
  }
  :host(.waiting) .grid-stack {
    visibility: hidden;
  }
  .grid-stack > .grid-stack-item > .grid-stack-item-content {
    display: flex;
    overflow: visible;
  }
  .grid-stack-item-content ::slotted(*) {
    flex: 1;
  }
  .grid-stack > .grid-stack-placeholder > .placeholder-content {
    border-radius: var(--border-radius-08);
    background: var(--app-color-10);
  }
  :host(.grid-lines) .grid-stack {
    background-image:
      linear-gradient(to right, var(--line) 1px, transparent 1px), linear-gradient(to bottom, var(--line) 1px, transparent 1px);
    background-size: calc(100% / var(--columns)) var(--cell-height);
  }
  .shield {
    position: absolute;
    /* Above the widget that is being dragged. */
    z-index: 10001;
    inset: 0;
  }
  .hidden {
    display: none;
  }
  .itemRemoved,
  .itemEdited {
    position: absolute;
    z-index: 1;
    inset-block-start: var(--spacing-08);
    inset-inline-end: var(--spacing-08);
    cursor: pointer;
  }
  .itemRemoved + .itemEdited {
    inset-inline-end: var(--spacing-40);
  }
`;

/*
 * Lays out the rows and cells of the multi input as wrapping flex boxes inside a size container.
 * Cells stand side by side while there is room and fall below each other when the container gets
 * narrow, however wide the page is. Within a cell the field takes the space that the buttons and
 * the photo capture leave.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * Two cells with a basis of 10rem need 20rem plus the gap, so around the container limit of
 * 20.4rem they wrap, and the repeated labels appear.
 */
export const multiInputStyles = css`
  .outer-container {
    container-type: inline-size;
  }
  .rows {
    display: grid;
    grid-template-columns: minmax(0, 1fr);
    gap: var(--spacing-08);
  }
  .row {
    display: flex;
    flex-wrap: wrap;
    align-items: flex-start;
    gap: var(--spacing-08);
  }
  .row > :is(.cell, div) {
    flex: 1 1 10rem;
    min-width: 0;
  }
  .row.linked {
    padding-bottom: var(--spacing-08);
    border-bottom: var(--border-width-01) solid var(--line);
  }
  .row.linked > .cell {
    flex-basis: 17rem;
  }
  .row.read {
    padding: var(--spacing-04) 0;
  }
  .label,
  .translation {
    margin-bottom: var(--spacing-04);
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  /* Where columns have no place beside each other, each cell says to which it belongs. */
  .label.again {
    display: none;
  }
  @container (max-width: 20.4rem) {
    .cell:not(:only-of-type) > .label.again {
      display: block;
    }
  }
  .translation {
    display: flex;
    gap: var(--spacing-04);
    margin: var(--spacing-04) 0 0;
  }
  .input {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
  }
  .input > :not(button) {
    flex: 1;
    min-width: 0;
  }
  .input > zux-form-capture {
    flex: none;
  }
  .drag-drop-btn {
    touch-action: none;
    cursor: grab;
  }
  .add,
  .remove {
    margin-top: var(--spacing-04);
  }
  .remove {
    margin-inline-start: auto;
  }
`;

/*
 * Lays the columns out as one row that scrolls sideways, and styles the cards inside them. Most
 * class names are set by the templates of the board, so a rename has to be made in both places.
 * The sortable classes mark what is being dragged and are not in those templates. On a phone, the
 * mobile class on the host makes columns wider and lets them snap into place.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * The told text is clipped and not hidden, so that screen readers still read it. Columns neither
 * grow nor shrink, which is what makes the row overflow and scroll. The minimum height of .cards
 * leaves an empty column some room to drop a card on. Tools fade out only where a pointer can
 * hover, and by opacity, so that they can still take the focus, which shows them again. On a phone
 * the negative margin of the host and the padding of the board cancel out, so the first column
 * stays aligned while cards scroll to the screen's edge.
 */
export const kanbanStyles = css`
  :host {
    display: block;
    min-width: 0;
  }
  .told {
    position: absolute;
    clip-path: inset(50%);
  }
  .board {
    display: flex;
    align-items: flex-start;
    gap: var(--spacing-16);
    overflow-x: auto;
    /* Room for shadows; the first column stays aligned with the page. */
    margin-inline: calc(var(--spacing-04) * -1);
    padding: var(--spacing-04) var(--spacing-04) var(--spacing-16);
  }
  .kanban-board {
    flex: 0 0 15.5rem;
    min-width: 0;
  }
  /* From edge to edge of the screen. */
  :host(.mobile) {
    margin-inline: calc(var(--spacing-16) * -1);
  }
  :host(.mobile) .board {
    scroll-snap-type: x proximity;
    scroll-padding-inline: var(--spacing-16);
    margin-inline: 0;
    padding-inline: var(--spacing-16);
  }
  :host(.mobile) .kanban-board {
    flex-basis: min(82%, 20rem);
    scroll-snap-align: start;
  }

  header {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-height: var(--spacing-40);
    font-size: var(--font-size-14);
  }
  header.grip {
    cursor: grab;
    /* A finger on the heading drags the column; between the cards it scrolls. */
    touch-action: none;
  }
  .dot {
    flex: none;
    width: 0.5rem;
    height: 0.5rem;
    border-radius: 50%;
    background: var(--color, var(--stable));
  }
  h2 {
    min-width: 0;
    margin: 0;
    overflow: hidden;
    font-size: inherit;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  .count {
    flex: 1;
    color: var(--ink-soft);
    font-variant-numeric: tabular-nums;
  }
  button {
    flex: none;
    display: inline-flex;
    align-items: center;
    justify-content: center;
    min-width: var(--spacing-32);
    min-height: var(--spacing-32);
    padding: 0;
    border: 0;
    border-radius: var(--border-radius-08);
    background: none;
    color: var(--ink-soft);
    font: inherit;
    cursor: pointer;
  }
  button:hover {
    background: var(--sunken);
  }

  .cards {
    display: grid;
    grid-template-columns: minmax(0, 1fr);
    align-content: start;
    gap: var(--spacing-08);
    min-height: var(--spacing-80);
  }
  .item-container {
    /* Cards are drawn for the width of their column, not for that of the page. */
    container-type: inline-size;
    position: relative;
    padding: var(--spacing-12-deprecated);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--card-shadow);
    cursor: pointer;
  }
  .item-container.sortable-ghost,
  .kanban-board.sortable-ghost {
    opacity: 0.4;
  }
  .sortable-drag {
    opacity: 0.95 !important;
  }
  .item-container.sortable-drag,
  .sortable-drag .item-container {
    box-shadow: var(--toast-shadow);
  }
  /* A dragged card at the edge must scroll the board. */
  :host(.mobile) .board:has(.sortable-chosen) {
    scroll-snap-type: none;
  }
  .item-container.locked {
    box-shadow: 0 0 0 2px var(--app-color);
  }
  .lock {
    position: absolute;
    inset-block-start: -0.625rem;
    inset-inline-end: var(--spacing-08);
  }
  .tools {
    position: absolute;
    inset-block-start: var(--spacing-04);
    inset-inline-end: var(--spacing-04);
    display: flex;
    border-radius: var(--border-radius-08);
    background: var(--surface);
  }
  @media (hover: hover) {
    .item-container:not(:hover, :focus-within) .tools {
      opacity: 0;
    }
  }
  .fields {
    margin-top: var(--spacing-08);
  }
  .add-column {
    gap: var(--spacing-04);
    min-height: var(--spacing-40);
    padding: 0;
    font-size: var(--font-size-14);
    white-space: nowrap;
  }
`;

import { css } from '@design-system/foundation/theme/css';

/** Styles for the small cards of pages and scorings. */
export const cardStyles = css`
  .card {
    position: relative;
    flex: none;
    display: grid;
    grid-template-columns: minmax(0, 1fr);
    gap: var(--spacing-04);
    width: 9.5rem;
    padding: var(--spacing-08) var(--spacing-12-deprecated);
    border: 2px solid transparent;
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--card-shadow);
    font-size: var(--font-size-12);
    color: var(--ink-soft);
    cursor: pointer;
  }
  .card.selected {
    border-color: var(--app-color);
  }
  .card.sortable-ghost {
    border: 2px dashed var(--app-color);
    opacity: 0.4;
  }
  .heading,
  .facts {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-height: 1.25rem;
  }
  .heading > :first-child,
  .facts > .end {
    margin-inline-end: auto;
  }
  .facts > .end {
    margin-inline: auto 0;
  }
  .name {
    all: unset;
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
    color: var(--ink);
    font-size: var(--font-size-14);
    font-weight: var(--font-weight-700);
  }
  .name:focus-visible {
    outline: 2px solid var(--accent);
    outline-offset: 2px;
  }
  /* The whole card is the button. */
  .name::after {
    content: '';
    position: absolute;
    inset: 0;
  }
  .facts button {
    z-index: 1;
  }
  .fact {
    white-space: nowrap;
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-04);
  }
`;

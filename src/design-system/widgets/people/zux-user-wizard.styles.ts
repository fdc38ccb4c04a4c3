/*
 * Lays out the title row and the tiles of people, on top of the shared strip styles. Two custom
 * properties hold the sizes of tile and picture, and classes on the host switch between layouts,
 * so the markup stays the same in each.
 */
import { legible } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';

/**
 * The selector '.strip .tile' must stay that specific: '.strip button' resets everything with
 * 'all: unset' and would win over '.tile' alone. On mobile the header button gets block padding
 * and an equal negative margin, which enlarges the area to press without making the header taller.
 */
export const wizardStyles = css`
  :host {
    display: block;
    min-width: 0;
    color: var(--ink);
    font-size: var(--font-size-12);
    --tile: 4.5rem;
    --avatar: var(--spacing-56);
  }
  :host(.mobile) {
    --tile: 5.75rem;
    --avatar: var(--spacing-80);
  }
  :host(.empty) {
    display: none;
  }
  header {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    margin-bottom: var(--spacing-08);
  }
  h2 {
    margin: 0;
    font-size: var(--font-size-16);
    font-weight: var(--font-weight-700);
  }
  header button {
    all: unset;
    margin-inline-start: auto;
    font-size: var(--font-size-14);
    font-weight: var(--font-weight-700);
    color: ${legible('var(--app-color)')};
    cursor: pointer;
  }
  :host(.mobile) header button {
    padding: 0.625rem 0 0.625rem var(--spacing-08);
    margin-block: -0.625rem;
  }
  header button:focus-visible {
    outline: 2px solid var(--accent);
    outline-offset: 2px;
  }
  /* Without a button for all, people take several lines. */
  :host(.web:not(.one-line)) .strip {
    flex-wrap: wrap;
  }
  .strip .tile {
    display: grid;
    justify-items: center;
    gap: var(--spacing-08);
    width: var(--tile);
    padding: var(--spacing-04);
  }
  .add {
    display: grid;
    place-items: center;
    width: var(--avatar);
    height: var(--avatar);
    border-radius: 50%;
  }
  .add:not(.bg-app-color-40) {
    background: var(--app-color-20);
  }
  .name {
    max-width: 100%;
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
    color: var(--ink-soft);
  }
`;

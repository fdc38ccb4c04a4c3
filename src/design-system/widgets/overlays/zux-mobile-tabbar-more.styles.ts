/*
 * Styles a search line that stays at the top while sections of tiles scroll beneath it. The tiles
 * of a section have two layouts: by default two rows that fill column by column and scroll
 * sideways, and with the class "all" two columns that grow downwards. The element's renderCategory
 * chooses between them.
 */
import { legible } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';

/**
 * The search line needs its z-index because the tiles are positioned too and come later, so they
 * would be painted over it; its background covers what passes beneath. Columns of 45% leave room
 * for the edge of a third one beside the first two. The input's width of 0 lets flex alone decide
 * its size. On .see-all, padding and negative margin cancel out, which widens the tap area without
 * making the heading taller.
 */
export const tabbarMoreStyles = css`
  :host {
    display: block;
    color: var(--ink);
    font-size: var(--font-size-14);
  }
  .search {
    position: sticky;
    top: 0;
    z-index: 1;
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    padding: var(--spacing-08) var(--spacing-16);
    background: var(--page);
  }
  .search > label {
    flex: 1;
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    height: var(--spacing-40);
    padding-inline: 0.75rem;
    border-radius: var(--border-radius-08);
    background: var(--sunken);
    color: var(--ink-faint);
  }
  .search input {
    all: unset;
    flex: 1;
    width: 0;
    color: var(--ink);
    font-size: var(--font-size-16);
  }
  .search > label:focus-within {
    outline: 2px solid var(--app-color);
  }
  section {
    padding-bottom: var(--spacing-16);
  }
  h2 {
    display: flex;
    justify-content: space-between;
    margin: 0;
    padding: var(--spacing-08) var(--spacing-16);
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-700);
    color: var(--ink-soft);
  }
  .title {
    text-transform: uppercase;
  }
  button {
    all: unset;
    cursor: pointer;
    -webkit-tap-highlight-color: transparent;
  }
  .see-all {
    padding: var(--spacing-08);
    margin: calc(var(--spacing-08) * -1);
    color: ${legible('var(--app-color)')};
  }

  .tiles {
    display: grid;
    grid-auto-flow: column;
    grid-template-rows: repeat(2, 5rem);
    grid-auto-columns: 45%;
    gap: var(--spacing-08);
    padding: var(--spacing-04) var(--spacing-16);
    overflow: auto hidden;
    scrollbar-width: none;
  }
  .tiles.all {
    grid-auto-flow: row;
    grid-template: none / 1fr 1fr;
    grid-auto-rows: 5rem;
    overflow: visible;
  }
  .tile {
    position: relative;
    display: grid;
    align-content: center;
    justify-items: center;
    gap: var(--spacing-04);
    padding: var(--spacing-08);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--card-shadow);
    text-align: center;
    transition: scale calc(var(--motion) * 0.15s);
  }
  .tile:active {
    scale: 0.97;
  }
  .tile > zux-icon {
    color: var(--app-color);
  }
  .label {
    max-width: 100%;
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  zux-badge {
    position: absolute;
    top: var(--spacing-08);
    inset-inline-start: var(--spacing-08);
  }
  .nothing {
    padding: var(--spacing-16);
    color: var(--ink-soft);
    text-align: center;
  }
`;

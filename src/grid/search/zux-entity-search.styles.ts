/*
 * Lays out the search as a column: the header keeps its height, and the slides take the rest. The
 * `min-height: 0` lets the slides become smaller than their content, and `min-width: 0` does the
 * same for the text field beside its button. The `waiting` class dims old results while new ones
 * load.
 */
import { css } from '@design-system/foundation/theme/css';

export const entitySearchStyles = css`
  :host {
    display: flex;
    flex-direction: column;
    height: 100%;
    background: var(--page);
    color: var(--ink);
  }
  header {
    flex: none;
    padding: calc(var(--safe-area-inset-top) + var(--spacing-08)) var(--spacing-16) 0;
    background: var(--surface);
    border-bottom: var(--border-width-01) solid var(--line);
  }
  .line {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
  }
  zux-form-input {
    flex: 1;
    min-width: 0;
  }
  .cancel {
    flex: none;
  }
  zux-ion-slides {
    flex: 1;
    min-height: 0;
    user-select: auto;
  }
  zux-ion-slide {
    text-align: start;
  }
  zux-entity-search-tags {
    margin-block-end: var(--spacing-16);
  }
  .general {
    margin-block-end: var(--spacing-24);
  }
  .waiting {
    opacity: 0.5;
  }
  .nothing {
    margin: 0;
    padding: var(--spacing-16) 0;
    color: var(--ink-soft);
  }
`;

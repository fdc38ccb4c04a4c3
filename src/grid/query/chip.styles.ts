/** Small buttons in a line, for example for a tag, a filter or a sort order. */
import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';

/**
 * Unsetting everything also removes the button's focus outline and its box sizing, so both are set
 * again here. Chips grow with their text up to 16rem; from there .name cuts it off with an
 * ellipsis. Several state classes can apply at once, and .open comes last, so its tinted
 * background wins.
 */
export const chipStyles = css`
  .chip {
    all: unset;
    box-sizing: border-box;
    display: inline-flex;
    flex: none;
    align-items: center;
    gap: var(--spacing-04);
    max-width: 16rem;
    min-height: var(--spacing-32);
    padding: 0 var(--spacing-12-deprecated);
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--spacing-24);
    background: var(--surface);
    font-size: var(--font-size-14);
    white-space: nowrap;
    cursor: pointer;
  }
  .chip:focus-visible {
    outline: 2px solid var(--accent);
    outline-offset: 2px;
  }
  .chip.on {
    border-color: var(--app-color);
    color: ${legible('var(--app-color)')};
  }
  .chip.active zux-icon {
    color: var(--app-color);
  }
  .chip.open {
    border-color: var(--app-color);
    background: var(--app-color-10);
  }
  .name {
    overflow: hidden;
    text-overflow: ellipsis;
  }
`;

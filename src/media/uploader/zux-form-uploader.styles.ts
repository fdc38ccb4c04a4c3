/*
 * Lays out the drop area, the list of files under it and the message about refused files. The drop
 * area and the buttons in the list lose their native look first, so each gets its own focus
 * outline back.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * Long names end in an ellipsis only because the grid column and .name may shrink below their
 * content, through minmax(0, 1fr) and min-width: 0. In .drop, all: unset has to stay first, or it
 * would undo the declarations before it.
 */
export const uploaderStyles = css`
  .input-container {
    display: block;
    height: auto;
    padding: 0;
  }
  .drop {
    all: unset;
    box-sizing: border-box;
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    justify-content: center;
    gap: var(--spacing-08);
    width: 100%;
    min-height: 56px;
    padding: var(--spacing-08) var(--spacing-16);
    border-radius: var(--border-radius-08);
    cursor: pointer;
  }
  .drop:is(.over, :focus-visible) {
    outline: 2px solid var(--accent);
  }
  .drop[disabled] {
    opacity: 0.5;
    cursor: default;
  }
  small {
    color: var(--ink-soft);
  }
  ul {
    display: grid;
    grid-template-columns: minmax(0, 1fr);
    margin: 0;
    padding: 0;
    list-style: none;
  }
  li {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-height: 40px;
    padding-inline-start: var(--spacing-16);
    border-top: 1px solid var(--line);
  }
  .name {
    flex: 1;
    min-width: 0;
  }
  bdi {
    display: block;
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  li button {
    all: unset;
    cursor: pointer;
  }
  li button:not(.name) {
    display: grid;
    place-items: center;
    width: 40px;
    height: 40px;
  }
  li button:focus-visible {
    outline: 2px solid var(--accent);
  }
  .refusal {
    margin: var(--spacing-04) 0 0;
    color: var(--danger);
    font-size: var(--font-size-12);
  }
`;

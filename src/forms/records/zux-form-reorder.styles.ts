/*
 * Styles the lists of the reorder field and the movement that uncovers an item's remove button.
 * The button lies at the inline end of the item, covered by the content, until the class `open`
 * shifts the content aside. Further rules cover the drag cursor and the look of an item while it
 * is moved.
 */
import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';

/**
 * `--to-start` sets the direction of the shift: -1 moves the content 80px to the left, and 1 in
 * right-to-left pages moves it to the right. The 80px must match the width of the remove button.
 */
export const reorderStyles = css`
  .input-container {
    display: block;
    padding: var(--spacing-08) var(--spacing-16);
  }
  h3 {
    margin: var(--spacing-08) 0 var(--spacing-04);
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  ul {
    min-height: 2.8125rem;
    margin: 0;
    padding: 0;
    list-style: none;
  }
  .list-item {
    position: relative;
    overflow: hidden;
    border-bottom: var(--border-width-01) solid var(--line);
  }
  .content {
    position: relative;
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-height: 2.8125rem;
    background: var(--surface);
    font-size: var(--font-size-14);
    transition: transform calc(var(--motion) * 0.3s);
  }
  .open .content {
    transform: translateX(calc(var(--to-start, -1) * 80px));
  }
  :host(.rtl) {
    --to-start: 1;
  }
  .title {
    flex: 1;
    min-width: 0;
    overflow-wrap: anywhere;
  }
  button.remove {
    position: absolute;
    inset-block: 0;
    inset-inline-end: 0;
    justify-content: center;
    width: 80px;
    border-radius: 0;
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-700);
    color: var(--on-danger, white);
    background: var(--danger);
  }
  button.remove::after {
    content: none;
  }
  button.minus {
    color: var(--danger);
  }
  button.plus {
    color: ${legible('var(--app-color)')};
  }
  button.grip {
    touch-action: none;
  }
  button.grip,
  :host(.web:not(.readonly)) .list-item:not(.always-active) .title {
    cursor: grab;
  }
  .sortable-chosen {
    box-shadow: 0 8px 16px 0 rgb(40 47 54 / 0.07);
  }
  .sortable-fallback {
    scale: 1.05;
  }
  .sortable-fallback .remove {
    visibility: hidden;
  }
`;

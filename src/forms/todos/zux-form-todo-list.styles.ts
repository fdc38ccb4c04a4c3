/*
 * Lays out the to-do list field: a header whose title or title input takes the free width, and the
 * task rows under it. Rows without the editor class use content-visibility, so the browser can
 * skip rendering them off screen and assumes a height of spacing-40 until a row has been rendered
 * once.
 */
import { css } from '@design-system/foundation/theme/css';

export const todoListStyles = css`
  .input-container {
    display: block;
    padding: var(--spacing-08) var(--field-padding);
  }
  header {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-height: var(--spacing-40);
  }
  header zux-form-input {
    flex: 1;
    min-width: 0;
  }
  .heading {
    all: unset;
    flex: 1;
    min-width: 0;
    font-weight: var(--font-weight-700);
    overflow-wrap: anywhere;
  }
  .editable {
    cursor: text;
  }
  .editable:focus-visible {
    outline: 2px solid var(--accent);
    border-radius: var(--border-radius-04);
  }
  .allDone {
    padding: var(--spacing-08) 0;
    color: var(--ink-soft);
  }
  zux-form-todo-list-task:not(.editor) {
    content-visibility: auto;
    contain-intrinsic-height: auto var(--spacing-40);
    border-top: var(--border-width-01) solid var(--line);
  }
  zux-form-todo-list-task.editor {
    margin: var(--spacing-08) 0;
  }
  .row {
    background: var(--surface);
  }
  .add {
    margin-top: var(--spacing-04);
  }
`;

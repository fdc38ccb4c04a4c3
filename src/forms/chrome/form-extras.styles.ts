/*
 * Holds the styles of the toolbar, side panel, folds and detail that some forms draw beside their
 * questions. It is a single constant sheet: the load method of formExtras adds it to the form's
 * shadow root, so :host stands for the form element and its classes, such as record, switch rules
 * on. The class names are the link to the templates in form-extras and form-folds, so a name
 * changed here has to change there too.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * The side panel is taken out of the flow, so the page beside it is moved by the same 15rem; both
 * widths have to change together, and the panel must come before the page among its siblings. The
 * rule for hidden fields keeps a closed fold closed even where a plain .fields rule sets a
 * display. In narrow blocks, order: 1 puts the values after the arrow on a full line, which is
 * dropped when it is empty.
 */
export const extrasStyles = css`
  .toolbar {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-04);
    padding: var(--spacing-08) var(--spacing-16);
    border-top: var(--border-width-01) solid var(--line);
  }
  .tool {
    display: grid;
    justify-items: center;
    min-width: 5rem;
    cursor: pointer;
  }
  .tool > small {
    color: var(--ink-soft);
    font-size: var(--font-size-12);
    white-space: nowrap;
  }
  .spacer {
    flex: 1;
  }
  .extra-button-container,
  .secondary-actions {
    display: flex;
    flex-wrap: wrap;
    gap: var(--spacing-08);
  }
  .left-panel-secondary {
    position: absolute;
    inset-block: 0;
    inset-inline-start: 0;
    width: 15rem;
    padding: var(--spacing-16);
    overflow: auto;
    border-inline-end: var(--border-width-01) solid var(--line);
  }
  .left-panel-secondary ~ .page {
    inset-inline-start: 15rem;
  }
  .left-panel-secondary > h3 {
    margin: var(--spacing-16) 0 var(--spacing-08);
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  .left-panel-secondary > button {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    width: 100%;
    padding: var(--spacing-08);
    border: 0;
    border-radius: var(--border-radius-08);
    background: none;
    color: inherit;
    font: inherit;
    text-align: start;
    cursor: pointer;
  }
  .left-panel-secondary > button:hover {
    background: var(--page);
  }
  .secondary-actions {
    flex-direction: column;
    align-items: stretch;
  }
  .secondary-actions zux-button {
    width: 100%;
  }
  .detail-component {
    display: block;
    padding: var(--spacing-24) var(--spacing-24) 0;
  }
  .fold {
    max-width: 52.5rem;
    margin-inline: auto;
    border-top: var(--border-width-01) solid var(--line);
  }
  .fields + .fold {
    margin-top: var(--spacing-16);
  }
  .fold > .fields {
    padding-block: var(--spacing-08) var(--spacing-24);
  }
  .fold > .fields[hidden] {
    display: none;
  }
  :host(.record) .fold {
    max-width: none;
  }
  .fold > button {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    width: 100%;
    min-height: var(--spacing-48);
    padding: var(--spacing-08) 0;
    border: 0;
    background: none;
    color: inherit;
    font: inherit;
    text-align: start;
    cursor: pointer;
  }
  .fold > button > b {
    flex: none;
  }
  .fold > button > span {
    flex: 1;
    min-width: 0;
    color: var(--ink-soft);
    overflow-wrap: anywhere;
  }
  /* Question blocks are narrow: the values have a line of their own. */
  :host(.form-creator-block) .fold > button {
    flex-wrap: wrap;
  }
  :host(.form-creator-block) .fold > button > b {
    flex: 1;
  }
  :host(.form-creator-block) .fold > button > span {
    flex: 1 0 100%;
    order: 1;
    font-size: var(--font-size-12);
  }
  :host(.form-creator-block) .fold > button > span:empty {
    display: none;
  }
  .right-side {
    display: flex;
    justify-content: flex-end;
    margin-top: var(--spacing-04);
  }
`;

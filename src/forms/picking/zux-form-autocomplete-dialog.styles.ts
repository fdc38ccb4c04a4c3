/*
 * Lays out the picker as a column: header, footer, typed entry and state line keep their height,
 * while the records take the remaining room. The host classes web, mobile and expanded adapt it to
 * the panel, the sheet and the whole page. The dialog lists these styles after the base and option
 * list styles, so at equal specificity these rules win.
 */
import { dialogTitleStyles } from '@design-system/foundation/overlays/dialog.styles';
import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';

/**
 * The zero min-height lets the host and the records shrink below their content, so that a long
 * list can scroll inside the limit. Inline styles from showPicker win over the 25rem here: with
 * 300 pixels of room the limit is 284. That is why showExpanded removes them before the expanded
 * rule can lift the limit. The --keyboard length comes from setScrollSpacerHeight and counts as 0
 * until it is set.
 */
export const pickerDialogStyles = css`
  :host {
    display: flex;
    flex-direction: column;
    min-height: 0;
    color: var(--ink);
  }
  /* On the desktop a panel under its field. */
  :host(.web) {
    max-height: 25rem;
    overflow: hidden;
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow:
      0 0 0 1px var(--line),
      0 0.25rem 1.5rem rgb(26 26 46 / 0.18);
    font-size: var(--font-size-14);
  }
  :host(.web.expanded) {
    width: 100%;
    height: 100%;
    max-height: none;
    border-radius: 0;
    box-shadow: none;
    font-size: inherit;
  }
  header {
    flex: none;
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
    min-height: 3rem;
    padding-inline: var(--spacing-04) var(--spacing-08);
  }
  ${dialogTitleStyles}
  footer {
    flex: none;
    display: flex;
    justify-content: flex-end;
    padding: var(--spacing-08) var(--spacing-24);
    border-top: var(--border-width-01) solid var(--line);
  }
  .search {
    margin: var(--spacing-08);
  }
  .form-radio-container {
    padding: var(--spacing-08) var(--spacing-16) 0;
  }
  :host(.mobile) .search {
    margin: 0 var(--spacing-16) var(--spacing-08);
  }
  :host(.mobile) .options {
    padding-bottom: calc(var(--spacing-16) + var(--safe-area-inset-bottom));
  }
  /* Records scroll in their list, under its search. */
  .records {
    display: flex;
    flex: 1 1 25rem;
    flex-direction: column;
    min-height: 0;
    padding: var(--spacing-08) var(--spacing-08) 0;
    background: var(--page);
  }
  :host(.mobile) .records {
    margin-bottom: var(--keyboard, 0);
    padding-inline: var(--spacing-16);
  }
  :host(.expanded) .records {
    padding: var(--spacing-16) var(--spacing-24) 0;
  }
  .list .option > zux-icon {
    color: var(--ink-soft);
  }
  .title + .mark {
    margin-inline-start: auto;
  }
  .typed {
    all: unset;
    flex: none;
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-height: 2.5rem;
    padding-inline: var(--spacing-16);
    color: ${legible('var(--app-color)')};
    font-weight: var(--font-weight-700);
    cursor: pointer;
  }
  .typed:focus-visible {
    outline: 2px solid var(--accent);
    outline-offset: -2px;
  }
  .state {
    flex: none;
    margin: var(--spacing-16) auto;
    color: var(--ink-soft);
    text-align: center;
  }
`;

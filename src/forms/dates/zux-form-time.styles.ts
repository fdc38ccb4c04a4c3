/*
 * Styles the time field: a heading, a panel with the boxes for hours and minutes, the AM and PM
 * buttons, and the confirm button. The panel wraps, and the confirm button asks for its full
 * width, which puts it on a line of its own.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * The inputs lose all browser styles, the focus outline included, so the focus-visible rule is
 * what shows keyboard users where they are. Digits of equal width keep the numbers from shifting
 * as they change. The pressed look of a period hangs on aria-pressed, so the markup has to keep
 * that attribute.
 */
export const timeStyles = css`
  .heading {
    display: flex;
    align-items: center;
    justify-content: space-between;
    margin-bottom: var(--spacing-04);
    font-size: var(--font-size-14);
    font-weight: var(--font-weight-700);
  }
  .row {
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-16);
    font-weight: var(--font-weight-400);
  }
  .panel {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-08);
  }
  .input-container {
    flex: 1;
    justify-content: center;
    min-height: 2.5rem;
    padding: 0 var(--spacing-08);
  }
  input {
    all: unset;
    width: 1.75rem;
    padding-block: var(--spacing-04);
    border-radius: var(--border-radius-04);
    text-align: center;
    font-weight: var(--font-weight-700);
    font-variant-numeric: tabular-nums;
    cursor: default;
  }
  input:focus-visible {
    color: var(--ink);
    background: var(--app-color-20);
  }
  /* Times run from left to right in every language. */
  .input-container,
  .periods {
    direction: ltr;
  }
  .input-container button {
    padding: var(--spacing-04);
  }
  .periods {
    display: flex;
    padding: 0.125rem;
    border-radius: var(--border-radius-08);
    background: var(--sunken);
  }
  .periods button {
    padding: 0 var(--spacing-08);
    line-height: 2.25rem;
    font-size: var(--font-size-14);
  }
  .periods [aria-pressed='true'] {
    font-weight: var(--font-weight-700);
    color: var(--ink);
    background: var(--surface);
    box-shadow: var(--shadow-01);
  }
  zux-button {
    flex: 1 1 100%;
    margin-top: var(--spacing-08);
    --button-width-container: 100%;
  }
  :host(.mobile) zux-button {
    --button-height: 2.5rem;
  }
`;

/*
 * Styles what the phone field adds to the shared field styles: the country button, the input and
 * the list with its search. The component names them last, so they win over shared rules of equal
 * weight.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * Digits run from left to right in right-to-left languages too, but a placeholder keeps the
 * direction of its language. Countries out of sight are not drawn, and their intrinsic height
 * equals the minimum height of a row, so the scrollbar stays steady. Their focus outline lies
 * inside, where the list can't cut it off.
 */
export const phoneStyles = css`
  .country {
    gap: var(--spacing-04);
    padding-inline-end: var(--spacing-08);
    border-inline-end: var(--border-width-01) solid var(--line);
    color: var(--ink);
    white-space: nowrap;
  }
  input {
    flex: 1;
    min-width: 0;
    padding: 0;
    border: 0;
    background: transparent;
    color: inherit;
    font: inherit;
  }
  input:focus-visible {
    outline: none;
  }
  :host(.rtl) input:not(:placeholder-shown) {
    direction: ltr;
    text-align: right;
  }
  .clear {
    display: flex;
  }
  .dialog {
    margin-top: var(--spacing-04);
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    overflow: hidden;
  }
  .search {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-height: var(--field-height);
    padding: 0 var(--field-padding);
    border-bottom: var(--border-width-01) solid var(--line);
  }
  .list {
    max-height: 14rem;
    overflow: auto;
    overscroll-behavior: contain;
  }
  .list button {
    display: flex;
    gap: var(--spacing-08);
    box-sizing: border-box;
    width: 100%;
    min-height: var(--spacing-40);
    padding: 0 var(--field-padding);
    border-radius: 0;
    color: var(--ink);
    content-visibility: auto;
    contain-intrinsic-height: var(--spacing-40);
  }
  .list button::after {
    content: none;
  }
  .list button:focus-visible {
    outline-offset: -2px;
  }
  .list button[aria-selected='true'] {
    font-weight: var(--font-weight-700);
  }
  .list span {
    margin-inline-start: auto;
    color: var(--ink-soft);
  }
  a {
    color: inherit;
  }
`;

/*
 * Styles the one-line field of the filter and the box of options below it. The host's size
 * attribute sets two custom properties, which give the field and the footer button their heights;
 * medium has no rule of its own and takes the defaults of 2rem and 2.5rem. The color and expanded
 * attributes restyle the field.
 */
import { legible } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';

/**
 * With an icon the field has three children, so .with-icon adds a column; otherwise the arrow
 * would wrap into a second row. The input gives up its own outline, and the field draws one around
 * the whole line through :has. In the box, min-height: 0 lets the options shrink and scroll while
 * header and footer keep their height. On mobile, .clear::after widens the tap area by 8px on each
 * side.
 */
export const formFilterStyles = css`
  :host {
    --field-height: 2rem;
    --footer-height: 2.5rem;
    position: relative;
    display: block;
    font-size: var(--font-size-14);
    color: var(--ink);
  }
  :host([size='small']) {
    --field-height: 1.5rem;
    --footer-height: 2rem;
    font-size: var(--font-size-12);
  }
  :host([size='large']) {
    --field-height: 3rem;
    --footer-height: 3rem;
    font-size: var(--font-size-16);
  }
  .field {
    display: grid;
    grid-template-columns: minmax(0, 1fr) auto;
    align-items: center;
    gap: var(--spacing-08);
    height: var(--field-height);
    padding-inline: var(--spacing-08);
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    cursor: pointer;
  }
  .field.with-icon {
    grid-template-columns: auto minmax(0, 1fr) auto;
  }
  :host([color='stable-light']) .field {
    background: var(--sunken);
  }
  :host([color='stable-alt']) .field {
    background: var(--stable-alt-40);
  }
  :host([expanded]) .field {
    border-color: var(--app-color);
    box-shadow: 0 0 0 3px var(--app-color-20);
  }
  input {
    all: unset;
    min-width: 0;
    text-overflow: ellipsis;
  }
  input:focus-visible {
    outline: none;
  }
  .field zux-icon {
    color: var(--ink-soft);
  }
  .field:has(:focus-visible) {
    outline: 2px solid var(--accent);
    outline-offset: 2px;
  }

  zux-context-dialog {
    min-width: 15rem;
  }
  zux-context-dialog.at-end {
    inset-inline: auto 0;
  }
  header {
    flex: none;
    display: flex;
    justify-content: space-between;
    gap: var(--spacing-16);
    padding: var(--spacing-08) var(--spacing-16);
    font-weight: var(--font-weight-700);
  }
  .options {
    flex: 1;
    min-height: 0;
    overflow: auto;
    padding: 0 var(--spacing-16) var(--spacing-08);
  }
  button {
    all: unset;
    color: ${legible('var(--app-color)')};
    font-weight: var(--font-weight-700);
    cursor: pointer;
  }
  .clear {
    position: relative;
  }
  :host(.mobile) .clear::after {
    content: '';
    position: absolute;
    inset: -8px;
  }
  button:focus-visible {
    outline-offset: -2px;
  }
  .done {
    flex: none;
    height: var(--footer-height);
    border-top: var(--border-width-01) solid var(--line);
    text-align: center;
  }
`;

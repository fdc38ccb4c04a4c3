/*
 * Lays out an alert over the whole page and styles its parts. The host makes no box of its own; a
 * fixed container centres the question box, and the overlay behind it darkens the page. The box
 * scrolls once it is taller than the space left by the padding, which includes the insets of the
 * device. Classes on the host change only the size and shape of the picture.
 */
import { legible } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';

/**
 * Title and message disappear through `:empty`, which ignores the comments Lit leaves around an
 * expression but not spaces, so their elements must be written without whitespace inside. The
 * column is `minmax(0, 1fr)` so that long content can't widen the box. Buttons share a row evenly
 * and wrap when there is less than 8rem for each.
 */
export const alertStyles = css`
  :host {
    display: contents;
  }
  .overlay {
    position: absolute;
    inset: 0;
    background: rgb(0 0 0 / var(--overlay-opacity));
  }
  .container {
    position: fixed;
    inset: 0;
    display: flex;
    align-items: center;
    justify-content: center;
    padding: calc(var(--spacing-16) + var(--safe-area-inset-top)) var(--spacing-16)
      calc(var(--spacing-16) + var(--safe-area-inset-bottom));
  }
  .box {
    position: relative;
    display: grid;
    grid-template-columns: minmax(0, 1fr);
    justify-items: center;
    gap: var(--spacing-08);
    width: 25rem;
    max-width: 100%;
    max-height: 100%;
    padding: var(--spacing-24);
    overflow: auto;
    border-radius: var(--border-radius-08);
    background: var(--surface);
    color: var(--ink);
    text-align: center;
    box-shadow: 0 0.75rem 1.5rem rgb(26 26 46 / 0.18);
  }
  .box > zux-icon,
  .box > .badge-icon {
    margin-bottom: var(--spacing-08);
  }
  .image {
    width: 6rem;
    max-height: 6rem;
    margin-bottom: var(--spacing-08);
    border-radius: var(--border-radius-08);
    object-fit: cover;
  }
  /* Large enough to be scanned. */
  :host(.with-code) .image {
    width: 12.5rem;
    max-height: none;
  }
  /* The picture of a colleague. */
  :host(.battle-alert) .image {
    width: 5rem;
    height: 5rem;
    border-radius: 50%;
    overflow: hidden;
  }
  .title {
    font-size: var(--font-size-18);
    font-weight: var(--font-weight-900);
    line-height: 1.35;
    overflow-wrap: anywhere;
  }
  .message {
    color: var(--ink-soft);
    font-size: var(--font-size-16);
    overflow-wrap: anywhere;
    text-wrap: pretty;
  }
  .title:empty,
  .message:empty {
    display: none;
  }
  a {
    color: ${legible('var(--app-color)')};
    font-weight: var(--font-weight-700);
  }
  .rename {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    width: 100%;
    margin-top: var(--spacing-08);
  }
  input {
    flex: 1;
    min-width: 0;
    height: var(--spacing-48);
    padding: 0 var(--spacing-16);
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    color: inherit;
    font: inherit;
    font-size: var(--font-size-16);
  }
  input:focus {
    border-color: var(--app-color);
    outline: none;
    box-shadow: 0 0 0 3px var(--app-color-20);
  }
  .buttons {
    display: flex;
    flex-wrap: wrap;
    gap: var(--spacing-08);
    width: 100%;
    margin-top: var(--spacing-16);
  }
  .buttons > * {
    flex: 1 1 8rem;
  }
  .close {
    position: absolute;
    z-index: 1;
    inset-block-start: calc(var(--spacing-16) + var(--safe-area-inset-top));
    inset-inline-end: var(--spacing-16);
  }
`;

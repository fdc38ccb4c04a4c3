/*
 * Styles the inside of the text input: the native element loses its own look, and the container
 * around it shows the focus instead. Classes on the host, such as `mobile`, `rtl` and `search`,
 * adapt spacing, direction and background.
 */
import { css } from '../theme/css';

/**
 * `all: unset` strips every `input`, so the checkbox in `.not-applicable` needs `all: revert` to
 * look like one again. Its focus outline stands before that rule but survives, as `:focus-visible`
 * makes its selector more specific. The cross is hidden by opacity, not `display`, so its place
 * stays reserved and the text doesn't jump when it appears; `pointer-events` keeps it from being
 * hit meanwhile. In right-to-left languages a visible placeholder keeps their direction, and only
 * a filled number, email or telephone field turns.
 */
export const inputStyles = css`
  .outer-container {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
  }
  .input-container {
    flex: 1;
    min-width: 0;
  }
  input {
    all: unset;
    flex: 1;
    min-width: 0;
    align-self: stretch;
    cursor: text;
    caret-color: var(--app-color);
  }
  /* The frame shows the focus. */
  input:focus-visible {
    outline: none;
  }
  input[type='number'] {
    appearance: textfield;
  }
  input::-webkit-inner-spin-button,
  input::-webkit-outer-spin-button,
  input::-webkit-search-cancel-button {
    appearance: none;
    display: none;
  }
  /* Alone: browsers that don't know it skip the whole rule. */
  input::-ms-reveal {
    display: none;
  }
  /* Numbers and email addresses run from left to right in every language. */
  :host(.rtl) input:is([type='number'], [type='email'], [type='tel']):not(:placeholder-shown) {
    direction: ltr;
    text-align: var(--number-align, right);
  }

  .prefix,
  .unit {
    color: var(--ink-soft);
  }
  .icon-suffix-focus {
    display: contents;
  }
  .remaining {
    font-size: var(--font-size-12);
    color: var(--ink-soft);
    font-variant-numeric: tabular-nums;
  }
  .remaining:empty {
    display: none;
  }
  /* The cross appears with the pointer or the focus, so that no finger hits it before. */
  .clear {
    opacity: 0;
    pointer-events: none;
  }
  .input-container:focus-within .clear,
  :host(:not(.mobile)) .input-container:hover .clear {
    opacity: 1;
    pointer-events: auto;
  }
  /* Leaves room for the arrow that opens the field. */
  :host(.mobile) .clear::after {
    inset-inline: -20px -4px;
  }
  /* Keeps two icons so far apart that a finger can hit each. */
  :host(.mobile) .clear ~ button {
    margin-inline-start: var(--spacing-16);
  }
  .valid-icon {
    display: none;
    color: var(--success);
  }
  .valid-icon.valid {
    display: inline-flex;
  }

  .not-applicable {
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-08);
    min-height: var(--spacing-32);
    color: var(--ink);
    cursor: pointer;
  }
  :host(.mobile) .not-applicable {
    min-height: 2.5rem;
  }
  .not-applicable input:focus-visible {
    outline: 2px solid var(--accent);
  }
  .not-applicable input {
    all: revert;
    width: 1rem;
    height: 1rem;
    margin: 0;
    accent-color: var(--app-color);
  }

  /* Search fields have no line around them. */
  :host(.search) .input-container:not(.focused) {
    background: var(--input-background-color, var(--sunken));
    border-color: transparent;
  }
  .inline-left {
    margin-inline-start: var(--spacing-04);
  }
`;

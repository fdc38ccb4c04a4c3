/*
 * Holds the look of a tag, driven by attributes and classes on its host. The size attribute sets
 * --height and the font size, and without a matching rule the small measures apply. The text
 * colour and the pale background are both derived from --color, which the tag sets as an inline
 * style on .outer-container.
 */
import { legible } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';

/**
 * The order of the rules matters where selectors weigh the same. The rule for warning colours has
 * to follow the one for [color] to replace its text colour, and so does [no-background] to remove
 * the tint. The rule for the two large sizes comes last, so these keep their side padding even
 * without a background.
 */
export const tagStyles = css`
  :host {
    --height: 1.25rem;
    display: inline-flex;
    max-width: 100%;
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-700);
    line-height: 1.2;
    vertical-align: middle;
  }
  :host([size='medium']) {
    --height: var(--spacing-24);
  }
  :host([size='large']) {
    --height: var(--spacing-32);
    font-size: var(--font-size-14);
  }
  :host([size='extra-large']) {
    --height: var(--spacing-40);
    font-size: var(--font-size-16);
  }
  :host(.always-light) {
    --legible-from: 0;
    --legible-to: 0.5;
  }

  .outer-container {
    display: inline-flex;
    align-items: center;
    justify-content: center;
    flex: 1;
    min-width: 0;
    min-height: var(--height);
    gap: var(--spacing-04);
    padding: 0.125rem var(--spacing-08);
    border-radius: var(--border-radius-04);
    color: var(--ink-soft);
    background: var(--sunken);
  }
  :host([color]) .outer-container {
    color: ${legible('var(--color)')};
    background: rgb(from var(--color) r g b / var(--tint));
  }
  /* Orange would look red if it were darkened. */
  :host([color^='warning']) .outer-container {
    color: var(--warning-ink);
  }
  :host([no-background]) .outer-container {
    background: transparent;
    padding: 0;
  }
  :host(:is([size='large'], [size='extra-large'])) .outer-container {
    gap: var(--spacing-08);
    padding: 0 var(--spacing-12-deprecated);
    border-radius: var(--border-radius-08);
  }
  #main-content {
    min-width: 0;
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: var(--tag-wrap, nowrap);
    text-wrap-style: balance;
  }
  button {
    all: unset;
    position: relative;
    display: inline-flex;
    border-radius: var(--border-radius-04);
    cursor: pointer;
  }
  /* Fingers need a larger area than the cross. */
  :host(.mobile) button::after {
    content: '';
    position: absolute;
    inset: -12px;
  }
`;

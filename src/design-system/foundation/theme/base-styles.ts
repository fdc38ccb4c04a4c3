/** The styles with which every element begins. */
import { css } from './css';

/**
 * `css` writes the light value behind tokens it finds in `lightTokens`: `var(--ink-soft)` becomes
 * `var(--ink-soft,#6d6c70)`. The rule for `hidden` needs `!important`, because a `display` that
 * the surrounding page sets on the element would beat a normal `:host` rule.
 */
export const baseStyles = css`
  *,
  *::before,
  *::after {
    box-sizing: border-box;
  }
  :host {
    box-sizing: border-box;
    touch-action: manipulation;
  }
  :host([hidden]) {
    display: none !important;
  }
  /* Latin names keep their direction, but are aligned like other text. */
  bdi,
  [dir='auto']:not(input, textarea) {
    text-align: match-parent;
    text-align: -webkit-match-parent;
  }
  .phone-link {
    /* A larger area for fingers, between the same lines. */
    margin-block: calc(-1 * var(--spacing-12-deprecated));
    padding-block: var(--spacing-12-deprecated);
    color: var(--app-color-ink);
    text-decoration: none;
  }
  ::placeholder {
    color: var(--ink-soft);
    opacity: 1;
  }
  :focus-visible {
    outline: 2px solid var(--accent);
    outline-offset: 2px;
  }
`;

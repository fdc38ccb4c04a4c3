/** What every element's style sheet starts from. */
import { css } from './css';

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
  /* A name in Latin letters runs its own way, and stands where the others stand. */
  bdi,
  [dir='auto']:not(input, textarea) {
    text-align: match-parent;
    text-align: -webkit-match-parent;
  }
  .phone-link {
    /* A finger finds it, and the lines stay where they are. */
    margin-block: calc(-1 * var(--spacing-12-deprecated));
    padding-block: var(--spacing-12-deprecated);
    color: var(--app-color-ink);
    text-decoration: none;
  }
  :focus-visible {
    outline: 2px solid var(--accent);
    outline-offset: 2px;
  }
`;

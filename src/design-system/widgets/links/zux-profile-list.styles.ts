/*
 * Styles for the account page: a grid of sections with cards of rows, a strip of companies that
 * scrolls sideways, and a centred footer. The class names match the markup that `ZuxProfileList`
 * renders, so both have to change together.
 */
import { legible } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';

/**
 * The column of a section is `minmax(0, 1fr)` so that it may become narrower than its content;
 * with a plain `1fr` a long strip would widen the page instead of scrolling within itself. `flex:
 * none` keeps the buttons of the strip at 7rem for the same reason. `all: unset` clears the
 * browser's look from each button, and the class rules, being more specific, then give back the
 * layout that a kind of button needs.
 */
export const profileListStyles = css`
  :host {
    display: grid;
    gap: var(--spacing-24);
    color: var(--ink);
  }
  section {
    display: grid;
    grid-template-columns: minmax(0, 1fr);
    gap: var(--spacing-08);
  }
  h2 {
    margin: 0;
    font-size: var(--font-size-16);
    font-weight: var(--font-weight-700);
  }
  h2 {
    font-size: var(--font-size-20);
    font-weight: var(--font-weight-900);
  }
  header {
    display: flex;
    align-items: center;
    justify-content: space-between;
  }
  button {
    all: unset;
    cursor: pointer;
  }
  button:focus-visible {
    border-radius: var(--border-radius-04);
  }

  .card {
    border-radius: var(--border-radius-08);
    background: var(--surface);
  }
  .row {
    display: flex;
    align-items: center;
    gap: var(--spacing-16);
    min-height: 3rem;
    padding: var(--spacing-04) var(--spacing-16);
  }
  .value {
    flex: 1;
    min-width: 0;
    overflow-wrap: anywhere;
  }
  .copy {
    display: flex;
    align-items: center;
    justify-content: center;
    width: 2.5rem;
    height: 2.5rem;
    border-radius: 50%;
    color: var(--ink-soft);
  }
  .tags {
    display: flex;
    flex-wrap: wrap;
    gap: var(--spacing-04);
    padding-block: var(--spacing-08);
  }
  .others {
    padding: 0 var(--spacing-16) var(--spacing-08);
  }

  .strip {
    display: flex;
    gap: var(--spacing-08);
    overflow: auto hidden;
    scrollbar-width: none;
  }
  .strip button {
    display: grid;
    flex: none;
    justify-items: center;
    gap: var(--spacing-04);
    width: 7rem;
    padding: var(--spacing-16) var(--spacing-08);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    font-size: var(--font-size-14);
    text-align: center;
  }
  .all,
  .logout {
    color: ${legible('var(--app-color)')};
    font-weight: var(--font-weight-700);
  }
  .logout {
    margin-top: var(--spacing-16);
    padding: var(--spacing-08) var(--spacing-16);
    justify-self: center;
  }

  footer {
    display: grid;
    justify-items: center;
    gap: var(--spacing-08);
    color: var(--ink-soft);
    font-size: var(--font-size-12);
  }
  .terms {
    text-decoration: underline;
  }
  .pages {
    display: flex;
    gap: var(--spacing-16);
  }
`;

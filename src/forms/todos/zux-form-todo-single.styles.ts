/*
 * Lays out each task as a grid of rows under a top border, with title, person and due date as flex
 * rows. Long titles wrap within the free width instead of pushing the buttons out. Browser styles
 * are removed from buttons, and the class rules for choices and comments add their own look; they
 * outrank the element selector whatever the order.
 */
import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';

/**
 * The accent goes through legible() before it is used as text colour, while the other colours are
 * used as they are.
 */
export const todoStyles = css`
  :host {
    display: block;
  }
  h3 {
    margin: 0 0 var(--spacing-08);
    font-size: var(--font-size-16);
    font-weight: var(--font-weight-700);
  }
  section {
    display: grid;
    gap: var(--spacing-08);
    padding: var(--spacing-08) 0;
    border-top: var(--border-width-01) solid var(--line);
  }
  .title,
  .who,
  .due {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
  }
  .text {
    flex: 1;
    min-width: 0;
    font-weight: var(--font-weight-700);
    overflow-wrap: anywhere;
  }
  .break-line {
    color: var(--ink-soft);
    text-decoration: line-through;
  }
  .note,
  .who,
  .due {
    color: var(--ink-soft);
    font-size: var(--font-size-14);
  }
  button {
    all: unset;
    display: inline-flex;
    align-items: center;
    justify-self: start;
    gap: var(--spacing-08);
    cursor: pointer;
  }
  .choice {
    justify-content: center;
    width: var(--spacing-40);
    height: var(--spacing-40);
    border: var(--border-width-01) solid var(--line);
    border-radius: 50%;
    background: var(--surface);
  }
  .comment {
    min-height: var(--spacing-32);
    color: ${legible('var(--accent)')};
    font-size: var(--font-size-14);
  }
`;

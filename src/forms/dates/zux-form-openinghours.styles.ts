/*
 * Styles a week as one row per day, with the name in a fixed column and the state and periods
 * beside it, each period on a line of its own. The layout follows the width of the field, not of
 * the window: at 26rem or less the name goes above the hours.
 */
import { css } from '@design-system/foundation/theme/css';

export const openingHoursStyles = css`
  :host {
    container-type: inline-size;
  }
  .input-container {
    display: block;
    padding: var(--spacing-08) var(--spacing-16);
  }
  section {
    display: grid;
    grid-template-columns: 6.5rem minmax(0, 1fr);
    gap: var(--spacing-16);
    align-items: start;
    padding: var(--spacing-08) 0;
    content-visibility: auto;
    contain-intrinsic-height: auto 3rem;
  }
  section + section {
    border-top: var(--border-width-01) solid var(--line);
  }
  .day {
    line-height: var(--spacing-32);
    font-weight: var(--font-weight-700);
  }
  .content {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-08) var(--spacing-16);
    min-height: var(--spacing-32);
    font-variant-numeric: tabular-nums;
  }
  .state {
    flex: 0 1 9rem;
  }
  .closed {
    color: var(--ink-soft);
  }
  .period {
    display: flex;
    flex: 0 0 100%;
    align-items: center;
    gap: var(--spacing-08);
  }
  /* "all: unset" takes long for a hundred buttons. */
  button {
    position: relative;
    flex: none;
    padding: 0;
    border: 0;
    background: none;
    color: var(--ink-soft);
    font: inherit;
    cursor: pointer;
  }
  button.time {
    width: 5.5rem;
    min-height: var(--spacing-32);
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
    color: var(--ink);
  }
  :host(.mobile) button.time {
    min-height: 2.5rem;
  }
  .sign {
    width: 2.5rem;
    height: 2.5rem;
    margin: 0 -0.5rem;
    background:
      linear-gradient(currentColor 0 0) center / 0.75rem 1.5px no-repeat,
      linear-gradient(currentColor 0 0) center / 1.5px 0.75rem no-repeat;
  }
  .remove {
    rotate: 45deg;
  }
  button:disabled {
    opacity: 0.5;
    cursor: default;
  }
  small {
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  footer {
    display: flex;
    justify-content: flex-end;
    gap: var(--spacing-08);
    padding-top: var(--spacing-08);
    border-top: var(--border-width-01) solid var(--line);
  }
  @container (max-width: 26rem) {
    section {
      grid-template-columns: 1fr;
      gap: var(--spacing-04);
    }
    .day {
      line-height: 1.5;
    }
  }
`;

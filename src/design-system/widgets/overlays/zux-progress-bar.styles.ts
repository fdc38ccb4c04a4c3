/*
 * Lays out the bar, its number and its extra texts. The x- and y- classes stand on the wrapper
 * only for a line with a visible number. The drawing comes first in the markup, so reversing the
 * row puts the number on the left, and reversing the column puts it on top.
 */
import { css } from '../../foundation/theme/css';

/**
 * The curves run along the very edge of their svg, so half of the stroke lies outside and overflow
 * has to stay visible. A line is clipped instead, which rounds its ends. Mirroring it in
 * right-to-left hosts lets it fill from the right.
 */
export const progressBarStyles = css`
  :host {
    display: block;
    color: var(--ink);
    font-size: var(--font-size-14);
  }
  .progress-wrapper {
    display: flex;
    align-items: center;
    justify-content: center;
    gap: var(--spacing-08);
    width: 100%;
    height: 100%;
  }
  :host(.top-content) {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
  }
  .y-top {
    align-items: flex-end;
    flex-direction: column-reverse;
  }
  .y-bottom {
    align-items: flex-end;
    flex-direction: column;
  }
  .x-left:not(.y-middle) {
    align-items: flex-start;
  }
  .x-center:not(.y-middle) {
    align-items: center;
  }
  .x-left.y-middle {
    flex-direction: row-reverse;
  }

  svg {
    display: block;
    width: 100%;
    height: 100%;
    overflow: visible;
  }
  svg.line {
    flex: 1;
    min-width: 2rem;
    height: var(--stroke-width-line, 0.25rem);
    overflow: hidden;
    border-radius: var(--border-radius-04);
  }
  :host(.rtl) svg.line {
    scale: -1 1;
  }
  line {
    stroke-width: 100%;
  }
  path {
    fill: none;
    stroke-width: var(--stroke-width-circle, 8);
    stroke-linecap: round;
  }
  .hidden {
    display: none;
  }
  text {
    dominant-baseline: middle;
    text-anchor: middle;
  }
  #primaryValue,
  :host(.top-content) .extras {
    white-space: nowrap;
  }
`;

/*
 * Lays out the graph inside the shadow root: blocks at absolute places, dots on their edges, lines
 * behind them and the zoom bar on top. Class names such as `.drawflow-node`, `.inputs` and
 * `.main-path` come from the graph library, while `.open`, `.words` and `.zoom` come from the
 * templates of `ZuxDrawFlow`. The layers are 0 for lines, 2 for blocks, 3 for the selected block
 * and 4 for the zoom bar.
 */
import { css } from '../../foundation/theme/css';

/**
 * `.inputs` and `.outputs` have no height, and the dots move up by half of their 0.75rem, so they
 * sit on the block's edge. `GraphKit` finds the dots by adding offsets through positioned parents,
 * so the `position` rules also decide where lines end. `fit` counts on the origin `0 0`. A line's
 * svg is 1px large and shows only through `overflow: visible`; it lets presses through, and just
 * the stroke takes them. The delete button is hidden by opacity, so that the keyboard can still
 * reach it, which then shows it.
 */
export const drawFlowStyles = css`
  :host {
    display: block;
    position: relative;
    min-width: 0;
    overflow: hidden;
    background: var(--page);
    color: var(--ink);
  }
  .parent-drawflow,
  .drawflow {
    width: 100%;
    height: 100%;
    outline: 0;
    user-select: none;
    touch-action: none;
    transform-origin: 0 0;
    /* Places are counted from the left. */
    direction: ltr;
  }
  .parent-drawflow {
    cursor: grab;
  }
  .drawflow,
  .parent-node {
    position: relative;
  }
  .drawflow-node {
    position: absolute;
    z-index: 2;
    width: 14.5rem;
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--card-shadow);
    cursor: move;
  }
  .drawflow-node.selected {
    z-index: 3;
    box-shadow: 0 0 0 2px var(--app-color);
  }
  .drawflow_content_node {
    display: flex;
    align-items: center;
    height: 3.875rem;
    padding-inline: var(--spacing-12-deprecated);
  }
  .open {
    flex: 1;
    gap: var(--spacing-12-deprecated);
    min-width: 0;
    height: 100%;
    color: inherit;
    cursor: inherit;
  }
  .open img {
    width: 2.25rem;
    height: 2.25rem;
    border-radius: var(--border-radius-04);
    object-fit: cover;
    pointer-events: none;
  }
  .words {
    display: flex;
    flex-direction: column;
    min-width: 0;
    line-height: 1.3;
  }
  .words > * {
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  strong {
    font-size: var(--font-size-14);
  }
  small {
    color: var(--ink-soft);
    font-size: var(--font-size-12);
  }
  .drawflow-node:not(.selected, :focus-within, :hover) .delete {
    opacity: 0;
  }
  .inputs,
  .outputs {
    position: absolute;
    inset-inline: 0;
    display: flex;
    justify-content: space-evenly;
    height: 0;
  }
  .outputs {
    bottom: 0;
  }
  .input,
  .output {
    position: relative;
    flex: none;
    width: 0.75rem;
    height: 0.75rem;
    margin-top: -0.375rem;
    border: 2px solid var(--ink-soft);
    border-radius: 50%;
    background: var(--surface);
    cursor: crosshair;
  }
  /* Fingers need a larger area than a dot. */
  .input::before,
  .output::before {
    content: '';
    position: absolute;
    inset: -0.75rem;
  }
  .selected .output,
  .input:hover,
  .output:hover {
    border-color: var(--app-color);
  }
  .output[data-label]::after {
    content: attr(data-label);
    position: absolute;
    top: 0.75rem;
    left: 50%;
    translate: -50%;
    padding: 0.125rem var(--spacing-08);
    border-radius: var(--border-radius-16);
    background: var(--surface);
    box-shadow: var(--card-shadow);
    color: var(--ink);
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-700);
    pointer-events: none;
  }
  svg.connection {
    position: absolute;
    z-index: 0;
    width: 1px;
    height: 1px;
    overflow: visible;
    pointer-events: none;
  }
  .main-path {
    fill: none;
    stroke: var(--stable);
    stroke-width: 2px;
    pointer-events: stroke;
    cursor: pointer;
  }
  .main-path:hover,
  .main-path.selected {
    stroke: var(--app-color);
    stroke-width: 4px;
  }
  .zoom {
    position: absolute;
    z-index: 4;
    inset-block-end: var(--spacing-16);
    inset-inline-end: var(--spacing-16);
    display: flex;
    align-items: center;
    gap: var(--spacing-16);
    padding: var(--spacing-08) var(--spacing-16);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--card-shadow);
    font-size: var(--font-size-14);
  }
`;

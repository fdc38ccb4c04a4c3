/*
 * Styles the workflow editor as a column with a head of tabs on top and one view filling the rest.
 * The views are a centred start screen, a scrolling diagram of steps with branches, and a list of
 * steps beside the fields. The step cards are shared by the diagram and the list, which makes them
 * full width and flat. Colour passes down through the custom property --branch: plus buttons and
 * the leading edge of a step take it from their surroundings, and without it fall back to the app
 * colour and to transparent.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * The stage needs min-height 0 to become smaller than its contents; otherwise the diagram would
 * stretch the host instead of scrolling. The diagram is as wide as its contents but at least the
 * full width, so small ones are centred and large ones can be scrolled to both edges. The zoom
 * control is positioned against the host and therefore stays put while the stage scrolls. A
 * sub-step gives up 1.5rem of width for its equal margin, so its far edge lines up with the other
 * steps. The 56rem limit matches that of the form creator.
 */
export const workflowStyles = css`
  :host {
    display: flex;
    flex-direction: column;
    position: relative;
    height: 100%;
    min-width: 0;
    color: var(--ink);
    font-size: var(--font-size-14);
  }
  .head {
    display: flex;
    align-items: center;
    justify-content: center;
    gap: var(--spacing-24);
    min-height: 3rem;
    border-bottom: var(--border-width-01) solid var(--line);
    background: var(--surface);
  }
  .head button {
    min-height: 3rem;
    border-radius: 0;
    border-bottom: 2px solid transparent;
  }
  .head [aria-selected='true'] {
    border-color: var(--app-color);
    color: var(--ink);
    font-weight: var(--font-weight-700);
  }
  zux-form-toggle {
    position: absolute;
    inset-inline-end: var(--spacing-24);
  }
  @media (max-width: 56rem) {
    .head {
      flex-wrap: wrap;
      column-gap: var(--spacing-16);
      padding-inline: var(--spacing-12-deprecated);
    }
    zux-form-toggle {
      position: static;
    }
  }
  .start {
    flex: 1;
    display: grid;
    place-content: center;
    justify-items: center;
    gap: var(--spacing-16);
    padding: var(--spacing-24);
    text-align: center;
  }
  .start :is(h2, p) {
    max-width: 32rem;
    margin: 0;
  }
  .start p {
    color: var(--ink-soft);
  }

  .stage {
    flex: 1;
    min-height: 0;
    overflow: auto;
  }
  .diagram {
    display: flex;
    flex-direction: column;
    align-items: center;
    width: max-content;
    min-width: 100%;
    padding: var(--spacing-32) var(--spacing-32) var(--spacing-80);
  }
  .end {
    padding: var(--spacing-04) var(--spacing-16);
    border-radius: 2rem;
    background: var(--app-color);
    color: var(--light);
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-700);
  }
  .end.done {
    background: var(--success);
  }
  .line {
    width: 2px;
    height: 1.25rem;
    background: var(--stable-alt);
  }
  .plus {
    justify-content: center;
    width: 1.75rem;
    height: 1.75rem;
    border-radius: 50%;
    background: var(--branch, var(--app-color));
    color: var(--light);
  }
  @media (hover: hover) {
    .plus:hover {
      color: var(--light);
    }
  }
  .step {
    position: relative;
    display: flex;
    align-items: center;
    gap: var(--spacing-12-deprecated);
    width: 17rem;
    min-height: 3.5rem;
    padding: var(--spacing-08) var(--spacing-12-deprecated);
    border: 2px solid transparent;
    border-inline-start: 4px solid var(--branch, transparent);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--card-shadow);
  }
  .step.active {
    border-color: var(--app-color);
  }
  .step.quiet {
    width: auto;
    min-height: 2.5rem;
    background: var(--sunken);
    box-shadow: none;
  }
  .step .name {
    flex: 1;
    flex-direction: column;
    align-items: flex-start;
    min-width: 0;
    color: var(--ink);
    font-weight: var(--font-weight-700);
  }
  .who {
    color: var(--ink-soft);
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-400);
  }
  .branches {
    display: flex;
    gap: var(--spacing-24);
    padding: var(--spacing-16);
    border: var(--border-width-01) dashed var(--stable);
    border-radius: var(--border-radius-08);
  }
  .branch {
    display: flex;
    flex-direction: column;
    align-items: center;
  }
  .zoom {
    position: absolute;
    inset-block-end: var(--spacing-24);
    inset-inline-end: var(--spacing-24);
    display: flex;
    align-items: center;
    gap: var(--spacing-16);
    padding: var(--spacing-08) var(--spacing-16);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--card-shadow);
  }
  .zoom output {
    min-width: 3rem;
    text-align: center;
    font-variant-numeric: tabular-nums;
  }

  .visibility {
    flex: 1;
    display: grid;
    grid-template-columns: 18rem minmax(0, 48rem);
    min-height: 0;
  }
  .visibility > * {
    overflow: auto;
    padding: var(--spacing-24);
  }
  .steps {
    border-inline-end: var(--border-width-01) solid var(--line);
    background: var(--surface);
  }
  .steps > .step {
    width: 100%;
    margin-top: var(--spacing-08);
    background: var(--sunken);
    box-shadow: none;
  }
  .steps > .sub {
    width: calc(100% - 1.5rem);
    margin-inline-start: 1.5rem;
  }
  h3 {
    display: flex;
    align-items: center;
    justify-content: space-between;
    margin: var(--spacing-24) 0 var(--spacing-08);
    font-size: inherit;
  }
  h3:first-child {
    margin-top: 0;
  }
  .field {
    display: flex;
    align-items: center;
    gap: var(--spacing-12-deprecated);
    min-height: 2.75rem;
    padding-inline: var(--spacing-16);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--card-shadow);
  }
  .field + .field {
    margin-top: var(--spacing-08);
  }
  .field .title {
    flex: 1;
    min-width: 0;
  }
`;

/*
 * Holds the colours of a step's state and the layout of the row of steps. The colours are a sheet
 * of their own, which the layout includes at its end. Completed steps and joined lines take their
 * colour from --step-color and fall back to --app-color, so the success class on the host
 * recolours them by setting one property. The size, alignleft and iscompleted attributes of the
 * host choose the spacing, so they have to be reflected from the component's properties.
 */
import { css } from '@design-system/foundation/theme/css';

/** The colours of a step's state, used in the row of steps above a form and on the cards of its recap. */
export const stepColors = css`
  .completed {
    border-color: var(--step-color, var(--app-color));
    background: var(--step-color, var(--app-color));
    color: var(--light);
  }
  .invalid {
    border-color: var(--danger);
    background: var(--danger);
    color: var(--light);
  }
  .locked {
    background: var(--page);
    color: var(--ink-soft);
  }
  .fill {
    position: absolute;
    inset: auto 0 0;
    background: var(--app-color-20);
  }
`;

/**
 * A line spans the distance between two centres, gap plus target, less one circle and two small
 * spaces, so its width must change with the gap. For three steps, --needed is three targets and
 * two gaps. If that fits, the difference times 999 is negative and the padding is 0; otherwise it
 * is huge and stops at half the width less half a target. The component sets --steps on the list.
 * The state colours come last to beat .circle at equal specificity; .current .circle is stronger,
 * so a refused current step needs its own rule.
 */
export const progressIndicatorStyles = css`
  :host {
    --circle: var(--spacing-24);
    --target: 2.75rem;
    display: block;
    font-size: var(--font-size-14);
    color: var(--ink);
  }
  :host(.success) {
    --step-color: var(--success);
  }
  .scroller {
    overflow-x: auto;
    scrollbar-width: none;
  }
  ol {
    display: flex;
    width: max-content;
    margin: 0 auto;
    padding: 0;
    list-style: none;
  }
  /* Room at the ends, so that the first and last of many steps can be in the middle. */
  :host([size='medium']:not([alignleft], [iscompleted])) ol {
    --needed: calc(var(--steps) * (var(--target) + var(--spacing-56)) - var(--spacing-56));
    padding-inline: clamp(0px, (var(--needed) - 100%) * 999, 50% - var(--target) / 2);
  }
  li {
    position: relative;
    display: flex;
    flex-direction: column;
    align-items: center;
    justify-content: flex-end;
    width: var(--target);
  }
  li:not(:last-child) {
    margin-inline-end: var(--spacing-56);
  }
  :host([size='small']) li:not(:last-child) {
    margin-inline-end: var(--spacing-24);
  }
  :host([iscompleted]) li {
    width: 7rem;
    margin: 0;
  }
  /* The line to the next step. */
  li:not(:last-child)::after {
    content: '';
    position: absolute;
    inset-block-end: calc(var(--target) / 2 - 1px);
    inset-inline-start: calc(50% + var(--circle) / 2 + var(--spacing-08));
    width: calc(var(--spacing-56) + var(--target) - var(--circle) - var(--spacing-16));
    height: 2px;
    background: var(--line);
  }
  :host([size='small']) li:not(:last-child)::after {
    width: calc(var(--spacing-24) + var(--target) - var(--circle) - var(--spacing-16));
  }
  :host([iscompleted]) li:not(:last-child)::after {
    width: calc(7rem - var(--circle) - var(--spacing-16));
  }
  li.joined::after {
    background: var(--step-color, var(--app-color));
  }

  button {
    all: unset;
    display: grid;
    place-items: center;
    width: var(--target);
    height: var(--target);
    border-radius: 50%;
    cursor: pointer;
  }
  button:focus-visible {
    outline: 2px solid var(--app-color);
    outline-offset: -4px;
  }
  .circle {
    position: relative;
    display: grid;
    place-items: center;
    box-sizing: border-box;
    width: var(--circle);
    height: var(--circle);
    border: 2px solid var(--stable-alt-to-text-color);
    border-radius: 50%;
    overflow: hidden;
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-700);
    font-variant-numeric: tabular-nums;
    color: var(--ink-soft);
  }
  .current .circle {
    border-color: var(--step-color, var(--app-color));
    box-shadow: 0 0 0 4px var(--app-color-20);
  }
  .current .circle.invalid {
    border-color: var(--danger);
  }
  .title {
    padding: 0 var(--spacing-04);
    font-size: var(--font-size-12);
    text-align: center;
  }
  .name {
    max-width: 18.75rem;
    margin: 0 auto;
    text-align: center;
  }
  p {
    margin: 0;
    overflow: hidden;
    font-weight: var(--font-weight-700);
    color: var(--ink);
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  ${stepColors}
`;

/*
 * Lays out the frame of a form field: titles, content, hint, footer and comments, and the
 * animations that let a question slide or pop in. Classes on the host choose between titles above
 * and titles beside the value. Custom properties such as `--question-size` and `--title-width`
 * reach in from outside, as they inherit through the shadow root, and each of these two has a
 * fallback.
 */
import { legible } from '../theme/color-value';
import { css } from '../theme/css';

/**
 * The columns use `minmax(0, 1fr)` so that long content can't push the frame wider than its place.
 * The label leaves 0.375rem below it; the -0.25rem of the text that follows reduces this to
 * 0.125rem. Side by side, the label spans three rows, so that description, instructions and
 * content can stack in the second column. The hint stands outside that grid and therefore needs
 * its own margin, the title width plus the column gap, to line up with the value. Durations are
 * multiplied by `--motion`: at 0.5 a slide takes 0.15s, at 0 there is no movement.
 */
export const frameStyles = css`
  :host {
    display: block;
    min-width: 0;
    font-size: var(--font-size-14);
    line-height: 1.5;
    color: var(--ink);
  }
  .top-container {
    display: grid;
    color: var(--ink);
    grid-template-columns: minmax(0, 1fr);
    /* In print, a question stays with its answer. */
    break-inside: avoid;
  }

  .label,
  .description,
  .media-description {
    display: flex;
    align-items: baseline;
    gap: var(--spacing-04);
    margin-bottom: 0.375rem;
    font-weight: var(--font-weight-700);
    overflow-wrap: anywhere;
  }
  /* Lessons ask in larger letters. */
  .label {
    font-size: var(--question-size, inherit);
    font-weight: var(--question-weight, var(--font-weight-700));
  }
  .label.readonly {
    margin-bottom: var(--spacing-02);
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-400);
    color: var(--ink-soft);
  }
  .required {
    color: var(--danger);
  }
  .text {
    min-width: 0;
  }
  /* Rich text: the first paragraph is the question. */
  .text > :first-child {
    margin-top: 0;
  }
  .text > :last-child {
    margin-bottom: 0;
  }
  .text > :not(:first-child),
  .sub-description,
  .instructions,
  .hint {
    font-weight: var(--font-weight-400);
  }
  .text img {
    max-width: 100%;
    height: auto;
    border-radius: var(--border-radius-08);
  }
  .sub-description,
  .instructions,
  .hint {
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  .label + .sub-description,
  :is(.label, .description, .media-description) + .instructions {
    margin-top: -0.25rem;
  }
  .instructions {
    margin-bottom: var(--spacing-08);
  }
  .instructions.success {
    color: var(--success-ink);
  }
  .instructions.app-color {
    color: ${legible('var(--app-color)')};
  }
  .instructions.danger-light {
    color: var(--danger-ink);
  }
  .hint {
    margin-top: var(--spacing-04);
  }
  /* Switches are high, so the hint moves closer. */
  .top-container:has(> .full-width) + .hint {
    margin-top: -0.625rem;
  }

  .right-side {
    display: inline-flex;
    align-items: center;
    align-self: center;
    gap: var(--spacing-08);
    margin-inline-start: auto;
    font-weight: var(--font-weight-400);
  }

  .content-container {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-width: 0;
  }
  ::slotted(*) {
    flex: 1;
    min-width: 0;
  }
  /* Readonly: title and value side by side; pictures take both columns. */
  :host(.side-by-side:not(.media)) .top-container {
    grid-template-columns: var(--title-width, minmax(0, 1fr)) minmax(0, 1fr);
    column-gap: var(--spacing-08);
    font-weight: var(--font-weight-700);
  }
  :host(.side-by-side:not(.media)) .label {
    grid-row: 1 / span 3;
  }
  /* Switches show their titles themselves. */
  :host(.side-by-side:not(.media)) :is(.content-container, .sub-description, .instructions) {
    grid-column: 2;
  }
  :host(.side-by-side:not(.media)) .hint {
    margin-inline-start: calc(var(--title-width, 50%) + var(--spacing-08));
  }
  :host(.side-by-side:not(.media)) .label.readonly {
    font-size: var(--font-size-14);
  }
  :host(.line:not(.side-by-side)) .top-container {
    border-bottom: var(--border-width-01) solid var(--line);
  }

  .footer {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-08) var(--spacing-16);
    margin-top: var(--spacing-08);
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  .comments {
    margin-top: var(--spacing-08);
  }
  .comments[readonly] {
    font-style: italic;
  }

  .sliding-from-left {
    animation: from-left calc(var(--motion) * 0.3s) var(--ease-out-cubic);
  }
  .sliding-from-right {
    animation: from-right calc(var(--motion) * 0.3s) var(--ease-out-cubic);
  }
  .popping-in {
    animation: pop calc(var(--motion) * 0.3s) var(--ease-out-cubic);
  }
  @keyframes from-left {
    from {
      transform: translateX(var(--container-width-reverse));
    }
  }
  @keyframes from-right {
    from {
      transform: translateX(var(--container-width));
    }
  }
  @keyframes pop {
    from {
      transform: scale(0.9);
      opacity: 0;
    }
  }
`;

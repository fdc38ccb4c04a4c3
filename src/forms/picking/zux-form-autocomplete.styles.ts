/*
 * Styles the picker's clickable row, the map and preview cards below it, and the tags of the
 * readonly view. The picker lists this sheet last, so at equal specificity its rules win over the
 * base and field styles.
 */
import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';

/**
 * A tag has a `style` attribute only if its value has a colour, passed as `--chosen`; any other
 * inline style would also match `.tag[style]`. That rule must stay last: it ties in specificity
 * with `.tag:not(:only-child)`, whose background it replaces. A lone tag without a colour stays
 * plain text.
 */
export const pickerStyles = css`
  .input-container {
    cursor: pointer;
  }
  :host([disabled]) .input-container {
    cursor: default;
  }
  .prefix,
  .arrow {
    flex: none;
    color: var(--ink-soft);
  }
  .choice {
    color: var(--accent);
    font-weight: var(--font-weight-700);
  }
  .entity-content {
    flex: 1;
    display: block;
    min-width: 0;
    overflow: hidden;
    color: inherit;
    text-align: start;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  .entity-content::after {
    content: none;
  }
  .entity-content:focus-visible {
    outline: none;
  }
  .entity-content.unselected {
    color: var(--ink-soft);
  }
  .map {
    position: relative;
    height: 11.25rem;
    margin-top: var(--spacing-08);
    overflow: hidden;
    border-radius: var(--border-radius-08);
  }
  .map > * {
    position: absolute;
    inset: 0;
  }
  .preview {
    display: flex;
    align-items: center;
    margin-top: var(--spacing-08);
    padding: var(--spacing-04) var(--spacing-08);
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
  }
  .preview > :first-child {
    flex: 1;
    min-width: 0;
  }
  :host([inline]) {
    display: inline-block;
  }
  p {
    display: flex;
    flex-wrap: wrap;
    gap: var(--spacing-04);
  }
  .tag {
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-04);
    min-width: 0;
    overflow-wrap: anywhere;
  }
  .tag:not(:only-child),
  .tag[style] {
    padding: 0 var(--spacing-08);
    border-radius: var(--border-radius-04);
    background: var(--sunken);
  }
  .tag[style] {
    background: color-mix(in srgb, var(--chosen) var(--tint), transparent);
    color: ${legible('var(--chosen)')};
  }
`;

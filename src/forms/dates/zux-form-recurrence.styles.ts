/*
 * Lays out the rows of the recurrence field as a label above its content, or beside it when the
 * field itself is wide enough. The host is a size container, so the width of the field decides and
 * not that of the window.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * A fieldset is by default at least as wide as its content, so without min-width 0 the read-only
 * rows could not shrink with the host.
 */
export const recurrenceStyles = css`
  :host {
    container-type: inline-size;
  }
  fieldset {
    min-width: 0;
    margin: 0;
    padding: 0;
    border: 0;
  }
  .input-container {
    display: block;
    padding: var(--spacing-08) var(--spacing-16);
  }
  .row {
    display: grid;
    align-items: start;
    gap: var(--spacing-04) var(--spacing-16);
    padding: var(--spacing-08) 0;
  }
  .row + .row {
    border-top: var(--border-width-01) solid var(--line);
  }
  .label {
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
    min-height: var(--spacing-32);
    font-size: var(--font-size-14);
    color: var(--ink-soft);
  }
  .missing .label {
    color: var(--danger-ink);
  }
  .required {
    color: var(--danger-ink);
  }
  .content {
    min-width: 0;
  }
  .thirds {
    display: grid;
    grid-template-columns: repeat(auto-fit, minmax(7rem, 1fr));
    gap: var(--spacing-08);
  }
  .wide {
    grid-column: 1 / -1;
  }
  p {
    margin: var(--spacing-08) 0 0;
    font-size: var(--font-size-14);
    color: var(--ink-soft);
  }
  .end {
    max-width: 16rem;
    margin-top: var(--spacing-08);
  }
  @container (min-width: 32rem) {
    .row {
      grid-template-columns: 9rem minmax(0, 1fr);
    }
  }
`;

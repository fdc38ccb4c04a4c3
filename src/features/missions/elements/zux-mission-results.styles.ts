/*
 * Arranges the facts in as many columns as fit and colours the audit counts. Columns are at least
 * 18rem wide, but min() lowers that to the full width on a narrower host, so that nothing sticks
 * out. The warning, danger and success classes come from renderCounts and tint just the number.
 */
import { css } from '@design-system/foundation/theme/css';

export const missionResultsStyles = css`
  :host {
    display: block;
  }
  .facts {
    display: grid;
    grid-template-columns: repeat(auto-fit, minmax(min(18rem, 100%), 1fr));
    gap: var(--spacing-16);
    margin: var(--spacing-24) 0;
  }
  .soft {
    color: var(--ink-soft);
  }
  .warning b {
    color: var(--warning-ink);
  }
  .danger b {
    color: var(--danger-ink);
  }
  .success b {
    color: var(--success-ink);
  }
  .tags {
    display: flex;
    flex-wrap: wrap;
    gap: var(--spacing-08);
  }
  .header-photo {
    width: 6rem;
    height: 6rem;
    margin-bottom: var(--spacing-16);
  }
  h1 {
    margin: 0;
    font-size: var(--font-size-28);
    font-weight: var(--font-weight-900);
  }
  .pdf p {
    margin: var(--spacing-04) 0 var(--spacing-08);
  }
  zux-workflow-state,
  zux-mission-score {
    margin-bottom: var(--spacing-24);
  }
`;

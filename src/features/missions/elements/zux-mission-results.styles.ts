import { css } from '@design-system/foundation/theme/css';

export const missionResultsStyles = css`
  :host {
    display: block;
  }
  dl {
    display: grid;
    grid-template-columns: repeat(auto-fit, minmax(min(18rem, 100%), 1fr));
    gap: var(--spacing-16);
    margin: var(--spacing-24) 0;
  }
  .row {
    display: grid;
    grid-template-columns: auto minmax(0, 1fr);
    column-gap: var(--spacing-16);
    align-content: start;
    border-radius: var(--border-radius-08);
  }
  .row[role='button'] {
    cursor: pointer;
  }
  .row:focus-visible {
    outline: 2px solid var(--accent);
    outline-offset: 4px;
  }
  .sign {
    display: flex;
    align-items: center;
    justify-content: center;
    grid-row: span 2;
    width: var(--spacing-32);
    height: var(--spacing-32);
    border-radius: var(--border-radius-08);
    background: color-mix(in srgb, var(--app-color) 12%, transparent);
  }
  dt,
  .soft {
    color: var(--ink-soft);
  }
  dt {
    font-size: var(--font-size-14);
  }
  dd {
    grid-column: 2;
    margin: 0;
    overflow-wrap: anywhere;
    unicode-bidi: plaintext;
    text-align: match-parent;
    text-align: -webkit-match-parent;
  }
  .who {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-08);
    min-height: var(--spacing-24);
  }
  .who zux-icon {
    cursor: pointer;
  }
  .warning b {
    color: var(--warning);
  }
  .danger b {
    color: var(--danger);
  }
  .success b {
    color: var(--success);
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

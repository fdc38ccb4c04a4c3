import { css } from '@design-system/foundation/theme/css';

/**
 * Both min-height rules are needed: a flex item does not shrink below its content by default, and
 * .scroll would grow instead of scrolling.
 */
export const missionDetailStyles = css`
  :host {
    display: flex;
    flex-direction: column;
    height: 100%;
    min-height: 0;
  }
  .scroll {
    flex: 1;
    min-height: 0;
    padding: var(--spacing-16);
    overflow-y: auto;
  }
  :host(.web) .scroll {
    padding: var(--spacing-24);
  }
  :host(.todo) .scroll {
    padding: 0;
    overflow: visible;
  }
  .facts {
    display: grid;
    gap: var(--spacing-16);
    margin: var(--spacing-24) 0;
  }
  zux-mission-score {
    margin: var(--spacing-16) 0;
  }
  footer {
    display: flex;
    flex: none;
    gap: var(--spacing-08);
    padding: var(--spacing-12-deprecated) var(--spacing-16) calc(var(--spacing-12-deprecated) + var(--safe-area-inset-bottom));
    border-top: var(--border-width-01) solid var(--line);
    background: var(--surface);
  }
  footer zux-button {
    flex: 1;
  }
  :host(.web) footer {
    justify-content: flex-end;
  }
  :host(.web) footer zux-button {
    flex: none;
  }
`;

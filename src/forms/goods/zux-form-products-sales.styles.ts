import { css } from '@design-system/foundation/theme/css';

export const productsSalesStyles = css`
  .outer-container {
    font-size: var(--font-size-14);
  }
  .label {
    font-weight: var(--font-weight-700);
  }
  zux-form-catalog + .label {
    margin-top: var(--spacing-16);
  }
  .count {
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  section {
    display: flex;
    gap: var(--spacing-16);
    padding: var(--spacing-16) 0;
    border-bottom: var(--border-width-01) solid var(--line);
  }
  zux-img {
    flex: none;
    width: 6rem;
    height: 6rem;
    border-radius: var(--border-radius-08);
    overflow: hidden;
    background: var(--sunken);
  }
  .details {
    display: grid;
    flex: 1;
    align-content: start;
    gap: var(--spacing-04);
    min-width: 0;
    overflow-wrap: anywhere;
  }
  .details > span {
    color: var(--ink-soft);
  }
  .tags {
    display: flex;
    flex-wrap: wrap;
    gap: var(--spacing-04);
  }
  .tags > span {
    padding: 0 var(--spacing-08);
    border-radius: var(--border-radius-04);
    background: var(--sunken);
  }
  .sale {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-08) var(--spacing-16);
    font-variant-numeric: tabular-nums;
  }
  .sale .label {
    flex: 0 0 100%;
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-400);
    text-transform: uppercase;
    color: var(--ink-soft);
  }
  .sale zux-form-input {
    width: 5rem;
  }
  .hidden {
    visibility: hidden;
  }
  .total {
    display: flex;
    justify-content: space-between;
    padding: var(--spacing-16) 0;
    font-variant-numeric: tabular-nums;
  }
  .readonly .total {
    padding: var(--spacing-08) 0;
  }
`;

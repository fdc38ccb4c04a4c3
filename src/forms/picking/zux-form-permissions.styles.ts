/*
 * Lays out the permissions element as a column whose middle part takes the height left between
 * header and footer. The heading and the people use the same grid, so their columns line up, and a
 * narrow element gets a grid with fewer columns.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * The host is a size container, so the query at the end reacts to the width of the element and not
 * of the window. Up to 44rem the role button moves to a second line below the person. The zero
 * min-height lets the main part become smaller than its content, which then scrolls inside it.
 */
export const permissionsStyles = css`
  :host {
    display: flex;
    flex-direction: column;
    height: 100%;
    container-type: inline-size;
    background: var(--surface);
    color: var(--ink);
  }
  header,
  footer {
    display: flex;
    justify-content: space-between;
    align-items: center;
    gap: var(--spacing-08);
    padding: var(--spacing-16);
  }
  footer {
    border-top: var(--border-width-01) solid var(--line);
  }
  h2 {
    margin: 0;
    font-size: var(--font-size-18);
  }
  main {
    flex: 1;
    position: relative;
    min-height: 0;
  }
  .row {
    display: grid;
    grid-template-columns: minmax(0, 1fr) 13.25rem 2.5rem;
    align-items: center;
    padding: var(--spacing-08) var(--spacing-16);
    border-bottom: var(--border-width-01) solid var(--line);
  }
  .head {
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  .role {
    margin-inline-start: var(--spacing-08);
    padding-inline-start: var(--spacing-16);
  }
  button.role {
    display: flex;
    justify-content: space-between;
    box-sizing: border-box;
    width: 12.75rem;
    min-height: 2.5rem;
    padding-inline: var(--spacing-16) var(--spacing-08);
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
    color: var(--ink);
  }
  button.role:disabled {
    border-color: transparent;
    color: var(--ink-soft);
    cursor: default;
  }
  button.missing {
    border-color: var(--danger);
  }
  .last {
    text-align: end;
  }
  @container (max-width: 44rem) {
    .row {
      grid-template-columns: minmax(0, 1fr) 2.5rem;
    }
    .head .role {
      display: none;
    }
    button.role {
      grid-row: 2;
      margin: var(--spacing-08) 0 0;
    }
  }
`;

/** Styles for pages of the web with a list on the left (`.list`) and the opened record beside it (`.detail`). */
export const splitLeftStyles = `
  :host {
    display: grid !important;
    grid-template-columns: minmax(22rem, 5fr) 7fr;
  }
  .list {
    display: flex;
    flex-direction: column;
    min-width: 0;
    min-height: 0;
    border-inline-end: var(--border-width-01) solid var(--line);
  }
  .detail {
    display: grid;
    position: relative;
    align-content: center;
    justify-items: center;
    gap: var(--spacing-24);
    padding: var(--spacing-24);
    overflow: hidden;
  }
  .detail zux-welcome-banner {
    text-align: center;
  }
  /* Without room for both, the record covers the list. */
  @media (max-width: 960px) {
    :host {
      grid-template-columns: minmax(0, 1fr);
    }
    .list,
    .detail {
      grid-area: 1 / 1;
      border: none;
    }
    .detail {
      z-index: 11;
    }
    .detail:not(:has(zux-ion-modal)) {
      display: none;
    }
  }
`;

/*
 * Lays out the score in two forms from one sheet. By default the host is a block and the content
 * stacks in one column: gauge, numbers, cards and, last, the button for details. With the class
 * `compact`, the host becomes a grid of two columns and `.content` dissolves through `display:
 * contents`, so that the overview and the cards are placed directly in the host's grid next to the
 * header.
 */
import { css } from '../foundation/theme/css';

/**
 * `.details` comes before the cards in the markup; `order: 1` moves it behind them, which works
 * only while its parent is a grid or flex box. `.cards-progress:empty` needs a template without
 * blanks between the tags, as even a space would keep the empty row and its gap. The gauge spans
 * all three columns of `.progress-overview`, which pushes the two ends and the change into the row
 * below it.
 */
export const healthscoreStyles = css`
  :host {
    display: block;
    min-width: 0;
    color: var(--ink);
    font-size: var(--font-size-14);
  }
  p,
  h2 {
    margin: 0;
  }
  .content {
    display: grid;
    grid-template-columns: minmax(0, 1fr);
    gap: var(--spacing-16);
  }
  .overview {
    display: grid;
    gap: var(--spacing-08);
    text-align: center;
  }
  .overview p {
    font-size: var(--font-size-12);
  }
  .progress-overview {
    display: grid;
    grid-template-columns: 1fr auto 1fr;
    align-items: center;
    width: 100%;
    max-width: 16rem;
    margin: auto;
  }
  .progress-overview zux-progress-bar {
    --stroke-width-circle: 14;
    grid-column: 1 / -1;
    width: calc(100% - 1rem);
    height: 7.5rem;
    margin: 0.75rem auto var(--spacing-08);
  }
  .end {
    color: var(--ink-soft);
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-700);
  }
  .low {
    text-align: start;
  }
  .high {
    text-align: end;
  }
  .danger {
    color: var(--danger-ink);
  }
  .success {
    color: var(--success-ink);
  }
  .change {
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
  }
  zux-display-increment {
    float: none;
  }
  zux-numbers-display {
    padding-top: var(--spacing-16);
    border-top: var(--border-width-01) solid var(--line);
  }
  .cards-progress {
    display: grid;
    grid-template-columns: repeat(auto-fit, minmax(6rem, 1fr));
    /* Keeps the circles in one row below names of one line or two. */
    align-items: end;
    gap: var(--spacing-16) var(--spacing-08);
  }
  .cards-progress:empty {
    display: none;
  }
  /* The button for details stands last, near the thumb. */
  .details {
    order: 1;
    --button-width-container: 100%;
  }
  [role='button'] {
    cursor: pointer;
  }

  /* Name and parts stand beside the circle. */
  :host(.compact) {
    display: grid;
    grid-template-columns: 8rem minmax(0, 1fr);
    grid-template-rows: auto 1fr;
    gap: var(--spacing-08) var(--spacing-24);
  }
  .header-container {
    grid-column: 2;
  }
  h2 {
    font-size: var(--font-size-16);
  }
  .header-container p {
    color: var(--ink-soft);
  }
  :host(.compact) .content {
    display: contents;
  }
  :host(.compact) .overview {
    grid-area: 1 / 1 / span 2;
    align-self: center;
  }
  :host(.compact) .progress-overview {
    display: block;
  }
  :host(.compact) .progress-overview zux-progress-bar {
    --stroke-width-circle: 9;
    width: 7.25rem;
    height: 7.25rem;
    margin: 0.375rem;
  }
  :host(.compact) .cards-progress {
    grid-column: 2;
    grid-template-columns: repeat(auto-fit, minmax(8rem, 1fr));
    align-items: center;
  }
  @container (max-width: 24rem) {
    :host(.compact) .cards-progress {
      grid-column: 1 / -1;
    }
  }
`;

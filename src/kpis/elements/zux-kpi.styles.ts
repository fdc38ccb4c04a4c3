/*
 * Lays out the content of a card for each kind of display. The host is a flexible column, in which
 * charts and maps take the free space while days and photos scroll. The class names match the
 * templates of zux-kpi, and the rules for maps and photos need its type as an attribute.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * A flex item is normally at least as large as its content. The minimum of 0 lets the content
 * shrink with the card instead of overflowing it.
 */
export const kpiStyles = css`
  :host {
    display: flex;
    flex: 1;
    flex-direction: column;
    position: relative;
    min-width: 0;
    min-height: 0;
  }
  zux-chart,
  zux-map {
    flex: 1;
    width: 100%;
    height: auto;
    min-height: 0;
  }
  :host(:is([type='map'], [type='carousel'])) {
    overflow: hidden;
  }
  /* Shows the latest days; the others can be scrolled to. */
  .days {
    display: flex;
    flex: 1;
    min-height: 11rem;
    overflow-x: auto;
  }
  .days zux-chart {
    flex: none;
    height: 11rem;
    min-width: 100%;
  }
  .photos {
    display: grid;
    grid-template-columns: repeat(auto-fill, minmax(7rem, 1fr));
    grid-auto-rows: max-content;
    gap: var(--spacing-08);
    flex: 1;
    overflow-y: auto;
  }
  .photos button {
    all: unset;
    aspect-ratio: 1;
    overflow: hidden;
    border-radius: var(--border-radius-04);
    cursor: pointer;
  }
  .photos button:focus-visible {
    outline: 2px solid var(--accent);
  }
  .photos zux-button {
    grid-column: 1 / -1;
    justify-self: center;
  }
  .photos zux-img {
    width: 100%;
    height: 100%;
  }
  .empty {
    display: flex;
    flex: 1;
    flex-direction: column;
    align-items: center;
    justify-content: center;
    color: var(--ink-soft);
  }
  .empty zux-empty-state {
    height: 6.25rem;
  }
  .empty p {
    margin: var(--spacing-08) 0 0;
  }
`;

/*
 * Styles one component for two settings: a card over a map, whose figures fold away, and a plain
 * row in a list. The classes on the host choose between them, and the rules for `.web:not(.map)`
 * come late so that they override the general ones. While the figures move, the component sets an
 * inline height that wins over these rules; at rest it removes it, and `.collapsed` alone keeps
 * them shut.
 */
import { css } from '../../foundation/theme/css';

/**
 * Long words are cut with an ellipsis only because the flex items around them have `min-width: 0`;
 * without it they would not shrink below their content. `.control` needs `position: relative` for
 * its enlarged touch area, which reaches 8px beyond it on each side. The container query measures
 * the surrounding container, not the window, and stacks the figures below the row when that is
 * 52rem wide or less.
 */
export const collapsibleStyles = css`
  :host {
    display: block;
    min-width: 0;
    color: var(--ink-soft);
    font-size: var(--font-size-12);
    line-height: 1.4;
  }
  :host(.web) {
    font-size: var(--font-size-14);
  }
  :host(.map) {
    width: var(--map-card-width, 90vw);
    padding: var(--spacing-12-deprecated);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--card-shadow);
  }
  :host(.map.web) {
    width: 350px;
  }
  :host(.collapsed) .kpis {
    height: 0;
  }

  .outer-container {
    display: flex;
    align-items: center;
    gap: var(--spacing-12-deprecated);
  }
  zux-card-list-image,
  zux-icon {
    flex: none;
  }
  .content {
    flex: 1;
    min-width: 0;
  }
  .heading-row {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
  }
  .heading {
    flex: 1;
    min-width: 0;
    color: var(--ink);
    font-size: var(--font-size-16);
    font-weight: var(--font-weight-700);
    line-height: 1.3;
    overflow-wrap: anywhere;
  }
  :host(.lessons) .heading {
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  .distance,
  .line {
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-04);
    min-width: 0;
    max-width: 100%;
  }
  .distance {
    flex: none;
    font-variant-numeric: tabular-nums;
  }
  .due {
    color: var(--danger-ink);
  }
  .lines,
  .tags {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-04) var(--spacing-08);
  }
  .lines:not(:empty) {
    margin-top: var(--spacing-04);
  }
  .words {
    min-width: 0;
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  .control {
    all: unset;
    position: relative;
    display: flex;
    padding: var(--spacing-04);
    border-radius: 50%;
    cursor: pointer;
  }
  .control:hover {
    background: var(--sunken);
  }
  .control:focus-visible {
    outline: 2px solid var(--accent);
  }
  /* A larger area for fingers. */
  .control::after {
    content: '';
    position: absolute;
    inset: -8px;
  }
  .media {
    all: unset;
    display: block;
    width: 100%;
    height: 8rem;
    border-radius: var(--border-radius-08);
    overflow: hidden;
    cursor: pointer;
  }
  .media zux-img {
    display: block;
    width: 100%;
    height: 100%;
  }

  /* On the desktop a store is one line, and its figures stand below those of the others: there is nothing to fold. */
  :host(.web:not(.map)) {
    display: flex;
    align-items: center;
    gap: var(--spacing-24);
  }
  :host(.web:not(.map)) .outer-container {
    flex: 1;
    min-width: 0;
  }
  :host(.web:not(.map)) .kpis {
    display: flex;
    flex: none;
  }
  :host(.web:not(.map)) .kpi {
    width: 6rem;
    padding-top: 0;
  }
  :host(.web:not(.map)) :is(.separator, .control) {
    display: none;
  }
  @container (max-width: 52rem) {
    :host(.web:not(.map)) {
      display: block;
    }
    :host(.web:not(.map)) .kpis {
      margin-top: var(--spacing-08);
    }
  }
`;

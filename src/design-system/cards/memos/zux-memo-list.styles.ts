/*
 * Lays out the rows, heading and swipe buttons of zux-memo-list, which adds these rules after the
 * base styles and those shared with the dialog. The body of a row is a wrapping flex box: title
 * and right side share a line, while picture, description and `.done-by` take a full line each.
 */
import { css } from '../../foundation/theme/css';

/**
 * Order matters in two places. `all: unset` has to stay first in its rule, or it would wipe the
 * declarations before it; it also removes the focus outline, which `:focus-visible` gives back.
 * `.unselected .title` must follow `.closed .title`: both weigh the same, and a task just reopened
 * loses its line only because the later rule wins.
 */
export const memoListStyles = css`
  :host {
    display: block;
    color: var(--ink);
  }
  .heading {
    all: unset;
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    box-sizing: border-box;
    width: 100%;
    min-height: 2.5rem;
    cursor: pointer;
  }
  .heading:focus-visible,
  .body:focus-visible {
    outline: 2px solid var(--accent);
    border-radius: var(--border-radius-08);
  }
  h2 {
    margin: 0;
    font-size: var(--font-size-18);
    font-weight: var(--font-weight-900);
  }
  .heading zux-icon {
    margin-inline-start: auto;
  }
  .memo {
    margin-bottom: var(--spacing-08);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--card-shadow);
    overflow: clip;
  }
  zux-ion-item {
    background: var(--surface);
  }
  .row {
    display: flex;
    gap: 0.75rem;
  }
  .check {
    display: grid;
    flex: none;
    place-items: center;
    width: 2.5rem;
    height: 2.5rem;
    margin-inline-start: calc(var(--spacing-08) * -1);
  }
  .readonly .check {
    opacity: 0.5;
  }
  .body {
    all: unset;
    display: flex;
    flex: 1;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-04) 0.75rem;
    min-width: 0;
    min-height: 2.5rem;
    cursor: pointer;
  }
  .title {
    flex: 1 1 8rem;
    min-width: 0;
    font-weight: var(--font-weight-700);
    overflow-wrap: anywhere;
  }
  .closed .title,
  .selected .title {
    color: var(--ink-soft);
    text-decoration: line-through;
  }
  .unselected .title {
    color: inherit;
    text-decoration: none;
  }
  .right {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
  }
  zux-img,
  .description,
  .done-by {
    flex: 1 0 100%;
  }
  zux-img {
    height: 8rem;
    border-radius: var(--border-radius-08);
  }
  .description {
    color: var(--ink-soft);
    font-size: var(--font-size-14);
    overflow-wrap: anywhere;
  }
  zux-ion-item-options .stable {
    color: var(--ink);
    background: var(--stable);
  }
  zux-ion-item-options .danger {
    background: var(--danger);
  }
`;

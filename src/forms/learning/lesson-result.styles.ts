/*
 * Lays out a screen of full height in which only the middle scrolls, between a close button fixed
 * to the corner and a footer at the bottom. Classes on the host choose the variant: .question
 * changes the background and drops the centering of h1 and p, .right turns the tint of the mark
 * from danger to success, and .web moves the footer buttons to the end at their natural width.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * The host needs a parent with a set height, or its 100% has no effect and .body grows instead of
 * scrolling. Of two footer buttons the last takes two shares of the width and the first takes one;
 * a single button fills the row. That rule and the one for buttons under .web have equal
 * specificity, so the .web rule has to stay below it.
 */
export const lessonResultStyles = css`
  :host {
    display: flex;
    position: relative;
    flex-direction: column;
    height: 100%;
    min-height: 0;
    background: var(--page);
  }
  :host(.question) {
    background: var(--surface);
  }
  .close {
    position: absolute;
    z-index: 1;
    inset-block-start: calc(var(--spacing-08) + var(--safe-area-inset-top));
    inset-inline-start: var(--spacing-08);
    border-radius: 50%;
    background: var(--page);
  }
  .body {
    flex: 1;
    display: flex;
    flex-direction: column;
    gap: var(--spacing-16);
    min-height: 0;
    padding: var(--spacing-24) var(--spacing-16);
    overflow-y: auto;
    overscroll-behavior: contain;
  }
  .body > * {
    flex: none;
    width: 100%;
    max-width: 37.5rem;
    margin-inline: auto;
  }
  h1,
  h2,
  p {
    margin: 0;
  }
  h1 {
    font-size: var(--font-size-24);
    font-weight: var(--font-weight-900);
    line-height: 1.2;
  }
  h2 {
    display: flex;
    align-items: center;
    justify-content: space-between;
    margin-bottom: var(--spacing-08);
    font-size: var(--font-size-16);
    font-weight: var(--font-weight-900);
  }
  :host(:not(.question)) :is(h1, p) {
    text-align: center;
  }
  p {
    color: var(--ink-soft);
    overflow-wrap: anywhere;
  }
  section + section,
  .verdict + section {
    padding-top: var(--spacing-16);
    border-top: var(--border-width-01) solid var(--line);
  }
  .verdict {
    display: flex;
    align-items: center;
    gap: var(--spacing-16);
  }
  .mark {
    display: grid;
    flex: none;
    place-items: center;
    width: 3.5rem;
    height: 3.5rem;
    border-radius: 50%;
    background: color-mix(in srgb, var(--danger) 12%, var(--surface));
  }
  :host(.right) .mark {
    background: color-mix(in srgb, var(--success) 12%, var(--surface));
  }
  .earned {
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-04);
    color: var(--ink-soft);
  }
  .animation {
    width: 11rem;
    height: 11rem;
  }
  .badges {
    display: flex;
    justify-content: space-around;
    gap: var(--spacing-16);
  }
  .badge {
    display: grid;
    justify-items: center;
    gap: var(--spacing-04);
    color: var(--ink-soft);
    text-align: center;
  }
  .badge b {
    color: var(--ink);
  }
  footer {
    display: flex;
    flex: none;
    flex-wrap: wrap;
    gap: var(--spacing-08);
    padding: var(--spacing-12-deprecated) var(--spacing-16) calc(var(--spacing-12-deprecated) + var(--safe-area-inset-bottom));
    border-top: var(--border-width-01) solid var(--line);
    background: var(--surface);
  }
  footer zux-button {
    flex: 1;
  }
  footer zux-button:last-child:not(:first-child) {
    flex: 2;
  }
  :host(.web) footer {
    justify-content: flex-end;
    padding-inline: var(--spacing-24);
  }
  :host(.web) footer zux-button {
    flex: none;
  }
`;

/*
 * Styles the rows of an accordion, the content that folds out below them, and a denser look for
 * menus. The base rules read custom properties such as --row-height and --row-gap with a fallback,
 * and the menu classes on the host mostly set those properties instead of repeating the rules.
 * State arrives as classes from the template: closed and animated on a body, active-title,
 * selected-handler-item or holds-selected on a row. Durations are multiplied by --motion, so a
 * value of 0 makes them 0s.
 */
import { css } from '../../foundation/theme/css';
import { currentColor } from './current-color';

export const accordionStyles = css`
  :host {
    display: block;
    color: var(--ink);
    background: var(--accordion-background, transparent);
    font-size: var(--title-font-size, var(--font-size-14));
  }
  .told {
    position: absolute;
    clip-path: inset(50%);
  }
  hr {
    height: 1px;
    margin: var(--spacing-08) 0;
    border: 0;
    background: var(--line);
  }
  .relative {
    position: relative;
  }
  .bordered {
    border-bottom: 1px solid var(--line);
  }

  .title-container {
    position: relative;
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-height: var(--row-height, 2.75rem);
    padding-inline: var(--row-start, 0.75rem) 0.75rem;
    border-radius: var(--border-radius-08);
    color: var(--title-font-color, var(--ink));
    font-weight: var(--title-font-weight, var(--font-weight-700));
    transition: background-color calc(var(--motion) * 0.15s);
  }
  .title {
    all: unset;
    flex: 1;
    display: flex;
    align-items: center;
    gap: var(--row-gap, 0.5rem);
    min-width: 0;
    cursor: pointer;
    -webkit-tap-highlight-color: transparent;
  }
  :host([disabled]) .title {
    cursor: default;
  }
  /* The whole row can be pressed, except for the buttons in it. */
  .title::after {
    content: '';
    position: absolute;
    inset: 0;
    border-radius: inherit;
  }
  .title:focus-visible::after {
    outline: 2px solid var(--accent);
    outline-offset: -2px;
  }
  .title > zux-tooltip,
  .end {
    position: relative;
    z-index: 1;
  }
  .text {
    min-width: 0;
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  /* Only wrapped text gets an ellipsis. */
  zux-truncate.text {
    --max-lines: 1;
    white-space: normal;
  }
  .count {
    color: var(--ink-soft);
    font-weight: var(--font-weight-400);
  }
  .state-icon {
    --size: 1rem;
    color: var(--ink-soft);
    transition: rotate calc(var(--motion) * 0.2s);
  }
  .icon {
    position: relative;
    display: flex;
  }
  .icon > zux-icon {
    --size: var(--row-icon, 1.25rem);
  }
  .icon > zux-badge {
    position: absolute;
    top: -0.25rem;
    inset-inline-end: -0.25rem;
  }
  .end {
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
  }
  .sub-title {
    padding: 0 0.75rem var(--spacing-08);
    color: var(--ink-soft);
    font-size: var(--font-size-12);
  }
  .search {
    padding: var(--spacing-08) 0;
  }
  @media (hover: hover) {
    :host(:not([disabled])) .title-container:hover {
      background-color: var(--row-hover, var(--sunken));
    }
  }

  /* Opens and closes with an animation; open content may reach over its edge. */
  .body {
    display: grid;
    grid-template-rows: 1fr;
  }
  .body > div {
    min-width: 0;
    min-height: 0;
  }
  .body.closed {
    display: none;
    grid-template-rows: 0fr;
  }
  .body.closed > div {
    overflow: hidden;
  }
  .body.animated {
    transition:
      grid-template-rows calc(var(--motion) * 0.2s) var(--ease-out-quad),
      display calc(var(--motion) * 0.2s) allow-discrete;
  }
  .body.animated:not(.closed) > div {
    animation: clip calc(var(--motion) * 0.2s);
  }
  @starting-style {
    .body.animated:not(.closed) {
      grid-template-rows: 0fr;
    }
  }
  @keyframes clip {
    from,
    to {
      overflow: hidden;
    }
  }
  .blur-layer {
    position: absolute;
    inset: 0;
    z-index: 1;
    backdrop-filter: blur(4px);
  }

  /* In menus */
  :host(:is(.side-menu, .side-menu-sub)) {
    --row-height: 2.5rem;
    --row-gap: 0.75rem;
    --title-font-weight: var(--font-weight-400);
    --title-font-color: var(--ink-soft);
  }
  :host(:is(.side-menu, .side-menu-sub)) .title-container {
    box-sizing: border-box;
    margin-bottom: 2px;
    padding-block: var(--spacing-04);
  }
  /* Long titles wrap instead of being cut, for example with larger text or in French. */
  :host(:is(.side-menu, .side-menu-sub)) .text {
    line-height: 1.2;
    white-space: normal;
  }
  /* No line after the last entry of a menu. */
  :host(:is(.side-menu, .side-menu-sub)) div:last-of-type > hr {
    display: none;
  }
  :host(:is(.side-menu, .side-menu-sub)) .active-title {
    color: var(--ink);
    font-weight: var(--font-weight-700);
  }
  :host(.side-menu-sub) {
    --row-height: 2rem;
    --row-start: 1.25rem;
    --row-gap: 0.5rem;
    --row-icon: 1rem;
  }
  /* Lower rows, so that the menu fits into a small window. */
  @media (max-height: 52rem) {
    :host(.side-menu) {
      --row-height: 2.25rem;
    }
    :host(.side-menu-sub) {
      --row-height: 1.875rem;
    }
  }
  :host(.side-menu-sub) .title-container {
    color: var(--ink-soft);
  }
  :host(.side-menu-sub) .active-title-sub {
    color: var(--ink);
  }
  /* Marks the current page, or the closed entry that contains it. */
  :host(:is(.side-menu, .side-menu-sub)) :is(.selected-handler-item, .holds-selected) {
    --row-hover: var(--app-color-20);
    color: ${currentColor};
    background-color: var(--app-color-10);
    font-weight: var(--font-weight-700);
  }
  :host(:is(.side-menu, .side-menu-sub).dark-mode) :is(.selected-handler-item, .holds-selected) {
    --row-hover: var(--app-color-40);
    background-color: var(--app-color-20);
  }
`;

/*
 * Styles the bar of equally wide tabs, each with an icon above its title, and keeps it clear of
 * the lower edge of the screen. The classes for the kind of screen and for hiding the bar stand on
 * the host; the current tab is marked by the class active.
 */
import { css } from '../../foundation/theme/css';
import { currentColor } from './current-color';

/**
 * On screens with a bar of their own, the row grows to 73px in place of the safe-area padding, and
 * the buttons stay 3rem high at its top. `min-width: 0` lets a tab become narrower than its title,
 * which the ellipsis needs.
 */
export const mobileTabbarStyles = css`
  :host {
    display: block;
    padding-bottom: var(--safe-area-inset-bottom);
    border-top: 1px solid var(--line);
    background: var(--surface);
  }
  :host(.hidden) {
    display: none;
  }
  .tabs {
    display: flex;
    height: 3rem;
  }
  /* These screens have a bar at their lower edge. */
  :host(:is(.iphone-x, .ipad-pro, .emulate-preview)) {
    padding-bottom: 0;
  }
  :host(:is(.iphone-x, .ipad-pro, .emulate-preview)) .tabs {
    height: 73px;
    align-items: flex-start;
    padding-top: 0.25rem;
  }

  button {
    all: unset;
    box-sizing: border-box;
    flex: 1;
    display: grid;
    align-content: center;
    justify-items: center;
    gap: 1px;
    min-width: 0;
    height: 3rem;
    color: var(--ink-soft);
    font-size: min(var(--font-size-12) - 1px, 0.8125rem);
    line-height: 1.2;
    cursor: pointer;
    user-select: none;
    -webkit-tap-highlight-color: transparent;
  }
  button:focus-visible {
    outline-offset: -2px;
    border-radius: var(--border-radius-08);
  }
  .active {
    color: ${currentColor};
    font-weight: var(--font-weight-700);
  }
  .icon {
    position: relative;
    display: flex;
    transition: scale calc(var(--motion) * 0.15s);
  }
  button:active > .icon {
    scale: 0.9;
  }
  .icon > zux-icon {
    --size: 1.5rem;
  }
  .icon > zux-badge {
    position: absolute;
    top: -0.125rem;
    inset-inline-end: -0.1875rem;
  }
  .title {
    max-width: 100%;
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
`;

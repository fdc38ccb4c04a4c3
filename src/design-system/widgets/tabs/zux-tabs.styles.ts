/*
 * Styles the tabs in two forms, switched by the `vertical` attribute on the host. Beside each
 * other, they stand over a border and a moving line marks the active one. Below each other, the
 * active tab gets a tinted background instead.
 */
import { css } from '../../foundation/theme/css';

/**
 * `.outer-container` is positioned and `.tab-container` isn't, so a tab's `offsetLeft` counts from
 * the same left edge at which the line starts. Positioning something between them would misplace
 * the line. Tabs don't shrink, so a long row grows wider than the host and can be scrolled.
 */
export const tabsStyles = css`
  :host {
    display: block;
    position: relative;
    font-size: var(--font-size-14);
  }
  :host(:not([vertical])) {
    border-bottom: var(--border-width-01) solid var(--line);
  }
  .outer-container {
    display: inline-flex;
    gap: var(--spacing-24);
    position: relative;
    min-width: 100%;
  }
  .outer-container-vertical {
    display: grid;
    gap: var(--spacing-04);
  }
  .tab-container {
    display: flex;
    align-items: center;
    flex: none;
    gap: var(--spacing-04);
  }
  button {
    all: unset;
    box-sizing: border-box;
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    position: relative;
    min-height: 2.5rem;
    color: var(--ink-soft);
    cursor: pointer;
    user-select: none;
  }
  :host(.mobile) button {
    min-height: 2.75rem;
    font-size: var(--font-size-16);
  }
  button:focus-visible {
    outline-offset: -2px;
    border-radius: var(--border-radius-04);
  }
  button[aria-disabled] {
    cursor: default;
  }
  .active button {
    color: var(--ink);
    font-weight: var(--font-weight-700);
  }
  @media (hover: hover) {
    button:hover:not([aria-disabled]) {
      color: var(--ink);
    }
  }
  .line-container {
    position: absolute;
    inset: auto auto 0 0;
    height: 2px;
    background: var(--app-color);
    transition:
      translate calc(var(--motion) * 0.2s),
      width calc(var(--motion) * 0.2s);
  }

  :host([vertical]) .tab-container {
    border-radius: var(--border-radius-08);
  }
  :host([vertical]) button {
    flex: 1;
    padding: 0 var(--spacing-16);
  }
  :host([vertical]) .active {
    background: var(--app-color-10);
  }
`;

/*
 * Styles the action sheet in two shapes from one template: a sheet at the bottom edge by default,
 * and a box near the top where the host has the class web. The phone rules come first and the
 * desktop rules further down override them, so a new phone rule of equal specificity belongs above
 * that block. The class solid, which the element derives from its first visible row, switches rows
 * from centred to left-aligned. Stacking is not set here, as the template writes each z-index
 * inline.
 */
import { legible } from '../theme/color-value';
import { css } from '../theme/css';

/**
 * The host has no box of its own, so backdrop and sheet are each fixed separately. With an
 * --overlay-opacity of 0.35 the backdrop colour gets an alpha of 0.5, and 0.5 times 0.7 is 0.35
 * again. The min-height of 0 lets the top container shrink below its content, so that a long list
 * scrolls while heading and cancel button stay in view. On the desktop, order moves the close
 * button behind the title and the first spacer is hidden, which leaves the title on the left and
 * the button on the right. The negative outline offset keeps focus rings from being clipped.
 */
export const actionSheetStyles = css`
  :host {
    display: contents;
  }
  .overlay {
    position: fixed;
    inset: 0;
    /* With the opacity of 0.7, as dark as behind other overlays. */
    background: rgb(0 0 0 / calc(var(--overlay-opacity) / 0.7));
    opacity: 0.7;
  }
  .outer-container {
    position: fixed;
    inset: auto 0 0;
    display: flex;
    flex-direction: column;
    gap: var(--spacing-08);
    max-width: 35rem;
    max-height: calc(100% - var(--spacing-56) - var(--safe-area-inset-top));
    margin-inline: auto;
    padding: 0 var(--spacing-08) calc(var(--spacing-08) + var(--safe-area-inset-bottom));
    outline: none;
    color: var(--ink);
  }
  .top-container,
  .cancel-container {
    border-radius: var(--border-radius-16);
    background: var(--surface);
    box-shadow: 0 0.75rem 1.5rem rgb(26 26 46 / 0.18);
  }
  .top-container {
    display: flex;
    flex-direction: column;
    min-height: 0;
    overflow: hidden;
  }

  .heading-container {
    flex: none;
    display: flex;
    align-items: center;
    padding: var(--spacing-16) var(--spacing-16) var(--spacing-08);
    font-size: var(--font-size-14);
    color: var(--ink-soft);
  }
  .title {
    flex: 1;
    text-align: center;
  }
  .list {
    overflow: auto;
    overscroll-behavior: contain;
    padding-block: var(--spacing-08);
  }

  .inner-container {
    position: relative;
    display: flex;
    align-items: center;
  }
  button {
    all: unset;
    box-sizing: border-box;
    cursor: pointer;
    -webkit-tap-highlight-color: transparent;
  }
  .action {
    flex: 1;
    min-width: 0;
    display: flex;
    align-items: center;
    gap: var(--spacing-16);
    min-height: var(--spacing-56);
    padding: var(--spacing-08) var(--spacing-16);
    font-size: var(--font-size-16);
    transition: background calc(var(--motion) * 0.15s);
  }
  .top-container:not(.solid) .action {
    justify-content: center;
    text-align: center;
  }
  .solid .text-container {
    flex: 1;
  }
  .solid .text-container + .spacer {
    display: none;
  }
  .action > zux-icon {
    flex: none;
    color: var(--ink-soft);
  }
  .text-container {
    min-width: 0;
    overflow-wrap: anywhere;
  }
  .label {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
  }
  .description-container {
    color: var(--ink-soft);
    font-size: var(--font-size-14);
  }
  .badge-container {
    display: flex;
    flex: none;
    align-items: center;
  }
  .spacer {
    flex: 1;
  }
  .right-aligned {
    display: grid;
    place-items: center;
    width: var(--spacing-48);
    height: var(--spacing-48);
    color: var(--ink-soft);
  }
  .cancel-container {
    flex: none;
    min-height: var(--spacing-56);
    text-align: center;
    font-weight: var(--font-weight-700);
    font-size: var(--font-size-16);
  }
  .action:active,
  .cancel-container:active {
    background: var(--sunken);
  }
  @media (hover: hover) {
    .action:hover,
    .cancel-container:hover {
      background: var(--sunken);
    }
  }
  button:focus-visible {
    outline-offset: -2px;
  }

  /* On the desktop, a box under the toolbar with a heading. */
  :host(.web) .outer-container {
    inset: 3.5rem 0 auto;
    max-width: 30rem;
    max-height: calc(100% - 7rem);
  }
  :host(.web) .top-container {
    border-radius: var(--border-radius-08);
  }
  .heading-container.web {
    min-height: var(--spacing-56);
    padding: 0 var(--spacing-08) 0 var(--spacing-24);
    border-bottom: var(--border-width-01) solid var(--line);
    color: inherit;
    font-size: var(--font-size-18);
  }
  .web .title {
    flex: none;
    font-weight: var(--font-weight-900);
  }
  .web .close {
    order: 1;
  }
  .web .close + .spacer {
    display: none;
  }
  :host(.web) .action {
    min-height: var(--spacing-48);
    padding-inline: var(--spacing-24);
  }
  .footer {
    padding: var(--spacing-16) var(--spacing-24);
    border-top: var(--border-width-01) solid var(--line);
    color: var(--ink-soft);
    font-size: var(--font-size-14);
  }
  .footer button {
    color: ${legible('var(--app-color)')};
    font-weight: var(--font-weight-700);
  }
`;

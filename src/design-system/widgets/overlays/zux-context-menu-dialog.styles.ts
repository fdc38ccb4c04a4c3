/*
 * Styles the list of the context menu as a column in which the titles keep their height while the
 * entries scroll. The rules read the state from attributes and classes on the host and its
 * entries, such as `placement`, `selected` and `on`. Near the end, a `mobile` class on the host
 * turns the same markup into a panel at the bottom edge with larger text and taller buttons.
 */
import { legible } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';
import { scrollShadows } from '../../foundation/theme/scroll-shadows';

/**
 * `:where` adds nothing to the specificity, so the state rules weigh no more than a plain `button`
 * rule and a class on an entry wins. The knob of the switch moves by a start margin of 100% of the
 * inner width less 0.875rem, the room for the knob itself, so that number has to change along with
 * the height and padding. In the mobile rules, `!important` is needed because styles set on the
 * element from outside, such as an inline position, otherwise beat `:host`. A `--motion` of 0
 * makes the switch change at once.
 */
export const contextMenuDialogStyles = css`
  :host {
    display: flex;
    flex-direction: column;
    box-sizing: border-box;
    min-width: 11.5rem;
    max-width: min(20rem, 100vw - var(--spacing-16));
    padding-block: var(--spacing-08);
    border-radius: var(--border-radius-08);
    outline: none;
    background: var(--surface);
    color: var(--ink);
    /* The line sets the menu apart from a page in the same colour. */
    box-shadow:
      0 0 0 1px var(--line),
      0 0.25rem 1.5rem rgb(26 26 46 / 0.18);
    font-size: var(--font-size-14);
    transform-origin: top;
  }
  :host([placement='above']) {
    transform-origin: bottom;
  }
  header {
    flex: none;
    padding: var(--spacing-04) var(--spacing-16) var(--spacing-08);
  }
  .title {
    font-weight: var(--font-weight-700);
  }
  .sub-title {
    color: var(--ink-soft);
    font-size: var(--font-size-12);
  }
  .list {
    min-height: 0;
    overflow: auto;
    overscroll-behavior: contain;
    ${scrollShadows}
  }
  hr {
    margin: var(--spacing-08) 0;
    border: 0;
    border-top: var(--border-width-01) solid var(--line);
  }

  button {
    all: unset;
    box-sizing: border-box;
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    width: 100%;
    min-height: var(--spacing-40);
    padding: var(--spacing-08) var(--spacing-16);
    cursor: pointer;
    -webkit-tap-highlight-color: transparent;
  }
  button > zux-icon {
    flex: none;
    color: var(--ink-soft);
  }
  button:disabled {
    opacity: 0.4;
    cursor: default;
  }
  /* :where lets entries have a colour of their own. */
  button:where(:not(:disabled):is(:focus, :active)) {
    background: var(--sunken);
  }
  @media (hover: hover) {
    button:where(:not(:disabled):hover) {
      background: var(--sunken);
    }
  }
  button:focus-visible {
    outline-offset: -2px;
  }
  .row {
    display: flex;
  }
  .aside {
    flex: none;
    width: var(--spacing-40);
    justify-content: center;
    padding-inline: 0;
  }
  .back {
    font-weight: var(--font-weight-700);
  }
  .text {
    flex: 1;
    min-width: 0;
    overflow-wrap: anywhere;
  }
  .selected {
    color: ${legible('var(--app-color)')};
    font-weight: var(--font-weight-700);
  }
  .selected > zux-icon {
    color: inherit;
  }

  .switch {
    flex: none;
    width: var(--spacing-32);
    height: 1.125rem;
    padding: var(--spacing-02);
    border-radius: 1rem;
    background: var(--stable-alt);
    transition: background calc(var(--motion) * 0.15s);
  }
  .switch::before {
    content: '';
    display: block;
    height: 100%;
    aspect-ratio: 1;
    border-radius: 50%;
    background: var(--light);
    transition: margin calc(var(--motion) * 0.15s);
  }
  .switch.on {
    background: var(--app-color);
  }
  .switch.on::before {
    margin-inline-start: calc(100% - 0.875rem);
  }

  /* On a phone, menus open at the bottom, near the thumb. */
  :host(.mobile) {
    inset: auto var(--spacing-08) calc(var(--spacing-08) + var(--safe-area-inset-bottom)) !important;
    max-width: none;
    transform: none !important;
    border-radius: var(--border-radius-16);
    font-size: var(--font-size-16);
  }
  :host(.mobile) .list {
    max-height: 60vh;
  }
  :host(.mobile) button {
    min-height: var(--spacing-48);
  }
  :host(.mobile) .aside {
    width: var(--spacing-48);
  }
`;

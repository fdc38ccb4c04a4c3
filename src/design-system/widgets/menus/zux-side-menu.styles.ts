/*
 * Lays out the side menu as a column of logo, scrolling entries and a fixed lower part, in a wide
 * form of 15rem and a narrow one of 4.5rem. Classes on the host choose the variant: `collapsed`
 * sets the width and centres the contents, `moving` adds the transition, and `dark-mode` and `rtl`
 * adjust tints and direction. The sheet is one constant that the component adds after the base
 * styles, so on equal specificity its rules win. Colours and distances come from custom properties
 * of the theme, apart from the few computed ones that are put into the text.
 */
import { readableOn } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';
import { scrollShadows } from '../../foundation/theme/scroll-shadows';
import { currentColor } from './current-color';

/**
 * `.top` needs `min-height: 0`; without it a flex child does not shrink below its content, and a
 * long list would push the lower part out instead of scrolling. A selected icon gets its own
 * `--app-color`, while the tint behind it comes from the entry, which finds it with `:has`. The
 * last line of an icon column is hidden because nothing follows it. The height limit is in rem,
 * which in a media query follows the browser's initial font size: 34rem are 544px at 16px but
 * 816px at 24px, so large text switches to the scrolling menu earlier.
 */
export const sideMenuStyles = css`
  :host {
    --current-color: ${currentColor};
    display: flex;
    flex-direction: column;
    flex: none;
    width: 15rem;
    height: 100%;
    padding: var(--spacing-16) var(--spacing-08) var(--spacing-08);
    overflow: hidden;
    border-inline-end: 1px solid var(--line);
    background: var(--surface);
    color: var(--ink);
    font-size: var(--font-size-14);
  }
  :host(.moving) {
    transition: width calc(var(--motion) * 0.2s) var(--ease-out-quad);
  }
  :host(.collapsed) {
    width: 4.5rem;
  }
  button {
    all: unset;
    box-sizing: border-box;
    cursor: pointer;
    -webkit-tap-highlight-color: transparent;
  }
  button:focus-visible {
    outline-offset: -2px;
  }
  hr {
    flex: none;
    height: 1px;
    margin: var(--spacing-08) 0;
    border: 0;
    background: var(--line);
  }

  .logo {
    --border-radius: 0;
    --image-position: left center;
    /* The colours of logos that stand on the menu itself. */
    --logo-mark: var(--app-color);
    --logo-sign: ${readableOn('var(--app-color)')};
    flex: none;
    height: var(--spacing-32);
    margin: 0 var(--spacing-08) var(--spacing-16);
    border-radius: var(--border-radius-08);
  }
  :host(.rtl) .logo {
    --image-position: right center;
  }
  :host(.collapsed) .logo {
    --image-position: center;
    width: var(--spacing-32);
    margin-inline: auto;
  }
  .logo > zux-img {
    pointer-events: none;
  }
  .logo.with-name {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
  }
  .sign {
    --border-radius: var(--border-radius-08);
  }
  .with-name > zux-img {
    flex: none;
    width: var(--spacing-32);
  }
  .with-name > span {
    overflow: hidden;
    font-size: var(--font-size-18);
    font-weight: var(--font-weight-900);
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  .top {
    flex: 1;
    min-height: 0;
    overflow: hidden auto;
    overscroll-behavior: contain;
    scrollbar-width: thin;
    scrollbar-color: var(--line) transparent;
    ${scrollShadows}
  }
  .bottom {
    flex: none;
    padding-top: var(--spacing-08);
  }

  /* Icons in a column or in a row. */
  .icon-list,
  .icon-row {
    display: flex;
    gap: 2px;
  }
  .icon-list {
    flex-direction: column;
    align-items: center;
  }
  .icon-list > hr {
    width: 100%;
  }
  .icon-list > hr:last-child {
    display: none;
  }
  .entry {
    position: relative;
    display: flex;
    align-items: center;
    justify-content: center;
    width: var(--spacing-40);
    height: var(--spacing-40);
    border-radius: var(--border-radius-08);
    color: var(--ink-soft);
    transition: background-color calc(var(--motion) * 0.15s);
  }
  .entry > zux-badge {
    position: absolute;
    top: 0.125rem;
    inset-inline-end: 0.125rem;
  }
  .entry > zux-badge[shape='dot'] {
    top: 0.375rem;
    inset-inline-end: 0.375rem;
  }
  .entry > .selected {
    --app-color: var(--current-color);
  }
  .entry:has(> .selected) {
    background: var(--app-color-10);
  }
  :host(.dark-mode) .entry:has(> .selected) {
    background: var(--app-color-20);
  }
  @media (hover: hover) {
    .entry:not(:has(> .selected)):hover,
    .account:hover {
      background: var(--sunken);
    }
  }
  .icon-row > .help {
    flex: 1;
    min-width: 0;
  }
  .icon-row > .help .entry {
    justify-content: flex-start;
    gap: 0.75rem;
    width: auto;
    padding-inline: 0.75rem;
  }
  .icon-row .entry > zux-icon {
    --size: 1.25rem;
  }
  .icon-row > :last-child {
    margin-inline-start: auto;
  }
  :host(.rtl) .toggle {
    scale: -1 1;
  }

  .account {
    display: flex;
    align-items: center;
    gap: 0.75rem;
    width: 100%;
    min-height: var(--spacing-48);
    padding-inline: var(--spacing-08);
    border-radius: var(--border-radius-08);
    transition: background-color calc(var(--motion) * 0.15s);
  }
  :host(.collapsed) .account {
    justify-content: center;
    width: var(--spacing-48);
    padding: 0;
    margin: auto;
  }
  .person {
    flex: 1;
    min-width: 0;
    display: grid;
    line-height: 1.3;
  }
  .person > * {
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  .person > .name {
    overflow-wrap: anywhere;
    font-weight: var(--font-weight-700);
    white-space: normal;
  }
  .role {
    color: var(--ink-soft);
    font-size: var(--font-size-12);
  }
  .arrow {
    --size: 1rem;
  }

  /* In a low window, or with very large text, the whole menu scrolls. */
  @media (max-height: 34rem) {
    :host {
      overflow-y: auto;
    }
    .top {
      flex: none;
      overflow: visible;
    }
  }
`;

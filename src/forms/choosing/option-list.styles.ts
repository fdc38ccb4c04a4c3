import { markStyles } from '@design-system/foundation/fields/mark.styles';
import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';

/** Styles for all elements that draw an `OptionList`. */
export const optionListStyles = css`
  ${markStyles}
  .options {
    --chosen: var(--app-color);
    outline: none;
    cursor: default;
    -webkit-tap-highlight-color: transparent;
  }
  .option {
    position: relative;
    cursor: pointer;
    user-select: none;
  }
  .options[aria-disabled='true'] .option {
    cursor: default;
    opacity: 0.6;
  }
  .options:focus-visible .option.active {
    outline: 2px solid var(--accent);
    outline-offset: 2px;
  }
  .title {
    min-width: 0;
    overflow-wrap: anywhere;
  }
  .option.selected {
    background: color-mix(in srgb, var(--chosen) var(--tint), transparent);
    color: ${legible('var(--chosen)')};
  }

  /* One below the other. */
  .options.list {
    overflow: hidden;
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
    background: var(--surface);
  }
  .list .option {
    display: flex;
    align-items: center;
    gap: 0.75rem;
    min-height: 2.5rem;
    padding: 0.375rem var(--spacing-16);
  }
  :host(.mobile) .list .option {
    min-height: var(--spacing-48);
  }
  .list .option + .option {
    border-top: var(--border-width-01) solid var(--line);
  }
  .list .option.selected .title {
    font-weight: var(--font-weight-700);
  }
  .options.list:focus-visible .option.active {
    outline-offset: -2px;
    border-radius: var(--border-radius-08);
  }
  @media (hover: hover) {
    .options:not([aria-disabled='true']) .option:not(.selected):hover {
      background: color-mix(in srgb, var(--ink) 4%, var(--surface));
    }
  }

  /* In a panel or a sheet, which frames it. */
  .options.scrolling {
    position: relative;
    flex: 1;
    min-height: 0;
    overflow: auto;
    overflow-anchor: none;
    overscroll-behavior: contain;
    border: 0;
    border-radius: 0;
  }
  .scrolling .option + .option {
    border-top: 0;
  }
  .search:focus-within ~ .scrolling .option.active:not(.selected) {
    background: var(--sunken);
  }

  .search {
    flex: none;
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-height: 2.5rem;
    padding-inline: 0.75rem;
    border-radius: var(--border-radius-08);
    background: var(--sunken);
    color: var(--ink-soft);
  }
  .search:focus-within {
    box-shadow: inset 0 0 0 2px var(--app-color);
  }
  .search input {
    all: unset;
    flex: 1;
    min-width: 0;
    align-self: stretch;
    color: var(--ink);
    cursor: text;
  }
  /* Phones zoom into fields with smaller text. */
  :host(.mobile) .search input {
    font-size: max(16px, 1em);
  }
  .search input::-webkit-search-cancel-button {
    cursor: pointer;
  }
  .more {
    all: unset;
    box-sizing: border-box;
    width: 100%;
    min-height: 2.5rem;
    margin-top: var(--spacing-04);
    border-radius: var(--border-radius-08);
    color: ${legible('var(--app-color)')};
    font-weight: var(--font-weight-700);
    text-align: center;
    cursor: pointer;
  }
  .more:focus-visible {
    outline: 2px solid var(--accent);
  }
`;

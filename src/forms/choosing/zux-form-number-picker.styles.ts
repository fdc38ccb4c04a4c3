/*
 * Styles the number picker in two looks: a plain field, and a stepper whose minus and plus fill
 * the ends of one frame. The stepper rules hang on the host attributes use-buttons, size, type and
 * disabled, so the component has to reflect those properties. The private variable --width carries
 * the chosen size from the host to the frame and to the message below it.
 */
import { underWords, wordsOn } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';

/**
 * On a host with the class mobile, the ::after layer of a button grows beyond a low field: at a
 * field height of 2rem the inset is (2 - 2.5) / 2 = -0.25rem above and below, which makes 2.5rem.
 * For fields of 2.5rem or higher, min() keeps it at 0.
 */
export const numberPickerStyles = css`
  zux-form-input {
    flex: 1;
    min-width: 0;
    --input-background-color: transparent;
    --input-font-size: inherit;
    color: inherit;
  }
  .tapped {
    flex: 1;
    min-height: var(--field-height);
    color: inherit;
    font-variant-numeric: tabular-nums;
  }
  .tapped::after {
    inset: 0 !important;
  }
  .placeholder {
    color: var(--ink-soft);
  }

  :host([use-buttons]) {
    --width: 12.5rem;
    width: fit-content;
    font-variant-numeric: tabular-nums;
  }
  :host([use-buttons][size='medium']) {
    --width: 7rem;
  }
  :host([use-buttons][size='small']) {
    --width: 6rem;
  }
  :host([use-buttons]) .input-container {
    align-items: stretch;
    gap: 0;
    width: var(--width);
    height: var(--field-height);
    padding: 0;
    overflow: hidden;
  }
  :host([use-buttons]) zux-form-input {
    align-self: center;
    text-align: center;
    --number-align: center;
  }
  :host([use-buttons]) button {
    justify-content: center;
    width: var(--field-height);
    border-radius: 0;
    background: var(--sunken);
    color: var(--ink);
  }
  :host([use-buttons]) button::after {
    inset: 0;
  }
  :host([use-buttons].mobile) button::after {
    inset: min(0px, (var(--field-height) - 2.5rem) / 2) 0;
  }
  :host([use-buttons]) button:focus-visible {
    outline-offset: -2px;
  }
  :host([use-buttons]) button:active {
    background: color-mix(in srgb, var(--ink) 16%, var(--surface));
  }
  :host([use-buttons][type='primary']:not([disabled])) :is(.input-container, button) {
    --ground: ${underWords('var(--app-color)')};
    border-color: var(--ground);
    background: var(--ground);
    color: ${wordsOn('var(--ground)')};
  }
  :host([use-buttons][disabled]) .input-container {
    background: none;
    border-color: var(--line);
  }
  :host([use-buttons]) .invalid-message {
    justify-content: flex-end;
    max-width: max(var(--width), 12.5rem);
    text-align: end;
  }
`;

/** Styles for the controls over the camera's picture: buttons in the upper corners, and a card at the bottom for the next step. */
import { css } from '@design-system/foundation/theme/css';

/**
 * `main` covers the whole screen with pointer events off, so touches between the controls reach
 * the view behind it; its direct children switch them on again. A `header` in `main` matches both
 * `main > *` and `header` with equal specificity, so the later rule has to switch them off again
 * for the full-width strip, and only its own children react. A single child of the header goes to
 * the inline end through its auto margin. The `:has()` rules stand after the general `.row` rules
 * but win by their higher specificity. Paddings add the safe-area insets, which keeps controls
 * clear of notches and system bars.
 */
export const pageStyles = css`
  *,
  *::before,
  *::after {
    box-sizing: border-box;
  }
  html,
  body {
    margin: 0;
    height: 100%;
    overflow: hidden;
  }
  body {
    font:
      400 var(--font-size-16) / 1.5 var(--font-family),
      'Lato',
      system-ui,
      sans-serif;
    color: var(--ink);
    -webkit-tap-highlight-color: transparent;
  }
  main {
    position: fixed;
    inset: 0;
    display: flex;
    flex-direction: column;
    justify-content: space-between;
    align-items: center;
    padding: calc(var(--spacing-16) + env(safe-area-inset-top)) var(--spacing-16)
      calc(var(--spacing-24) + env(safe-area-inset-bottom));
    pointer-events: none;
  }
  main > * {
    pointer-events: auto;
  }
  header {
    display: flex;
    justify-content: space-between;
    width: 100%;
    pointer-events: none;
  }
  header > * {
    --button-height: 2.5rem;
    pointer-events: auto;
  }
  header > :only-child {
    margin-inline-start: auto;
  }
  main > .drawer {
    width: min(85%, 26rem);
    padding: var(--spacing-12, 0.75rem) var(--spacing-16) var(--spacing-16);
    border-radius: var(--border-radius-16);
    background: var(--surface);
    box-shadow: var(--shadow-04);
  }
  .drawer .row {
    display: flex;
    align-items: baseline;
    gap: var(--spacing-16);
  }
  .drawer * + .row {
    margin-top: var(--spacing-12, 0.75rem);
    gap: var(--spacing-08);
  }
  .drawer h1 {
    flex: 1;
    min-width: 0;
    margin: 0;
    font-size: var(--font-size-18);
    font-weight: 700;
    line-height: 1.3;
    overflow-wrap: anywhere;
  }
  .drawer zux-button {
    --button-height: 2.75rem;
    --button-padding: var(--spacing-08);
    flex: 1 0 auto;
  }
  .drawer .row:has(> zux-button) {
    flex-wrap: wrap;
    align-items: stretch;
  }
  .drawer p {
    margin: 0;
    color: var(--ink-soft);
    font-size: var(--font-size-14);
  }
  .drawer .row > span {
    color: var(--ink-soft);
    font-size: var(--font-size-14);
  }
  .drawer .row > .dot {
    flex: none;
    width: 0.75rem;
    height: 0.75rem;
    border-radius: 50%;
  }
  .drawer .row:has(> .dot) {
    gap: var(--spacing-08);
  }
  .drawer .figure {
    font-size: 1.75rem;
    font-weight: 700;
    line-height: 1;
    font-variant-numeric: tabular-nums;
  }
  zux-button > svg {
    width: 1.25rem;
    fill: none;
    stroke: currentcolor;
    stroke-width: 2.5;
    stroke-linejoin: round;
  }
  .popup {
    width: min(85%, 22rem);
    margin: auto;
    padding: var(--spacing-24);
    border-radius: var(--border-radius-16);
    background: var(--surface);
    box-shadow: var(--shadow-04);
    text-align: center;
  }
  .popup svg {
    width: 6rem;
    fill: var(--line);
  }
  .popup .ruler {
    fill: none;
    stroke: var(--app-color);
    stroke-width: 2;
  }
  .popup h1 {
    margin: var(--spacing-16) 0 var(--spacing-08);
    font-size: var(--font-size-18);
    font-weight: 700;
  }
  .popup p {
    margin: 0 0 var(--spacing-24);
    color: var(--ink-soft);
  }
  .band {
    position: fixed;
    inset: auto 0 0;
    min-height: 15%;
    display: grid;
    justify-items: center;
    align-content: center;
    gap: var(--spacing-08);
    padding: var(--spacing-12-deprecated) var(--spacing-16) calc(var(--spacing-16) + env(safe-area-inset-bottom));
    background: rgba(0, 0, 0, 0.7);
    color: #fff;
    text-align: center;
  }
  .band p {
    margin: 0;
  }
  .chooser {
    position: fixed;
    inset: 20% 0 0;
  }
  .chooser[hidden] {
    display: none;
  }
  dialog.error {
    max-width: min(20rem, 85vw);
    padding: var(--spacing-24);
    border: 0;
    border-radius: var(--border-radius-08);
    background: var(--surface);
    color: var(--ink);
    text-align: center;
  }
  dialog.error::backdrop {
    background: rgba(0, 0, 0, 0.4);
  }
  dialog.error p {
    margin: 0 0 var(--spacing-16);
    overflow-wrap: anywhere;
  }
  dialog.error button {
    min-height: 2.5rem;
    padding: 0 var(--spacing-24);
    border: 0;
    border-radius: var(--border-radius-08);
    background: var(--app-color);
    color: #fff;
    font: inherit;
    font-weight: 700;
  }
`;

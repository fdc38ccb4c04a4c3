/*
 * Styles the swipe game: its instructions, the stack of cards, the buttons and the readonly
 * summary. The classes and attributes that the component sets switch between the states. Cards lie
 * on top of each other and are transparent by default; current, second and third make the top
 * three visible, and direction sends a card out sideways. The data-lean attribute, written during
 * a drag, colours the strip and picks one of its two names. The colours of the sides come from
 * --side-0 and --side-1, which the component passes on as --color.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * A thrown card loses its place class, so it fades out while it moves, and its z-index of 4 keeps
 * it above the next card, which has 3. Pointer events are off except on the current card, so a
 * transparent card cannot catch a touch. The 0.225 s of the transition is repeated as 225 ms in
 * the component's undo; change both together. .strip + .text matches only when no picture stands
 * between them, and then the text fills the card. --size is set during a drag and enlarges the
 * arrow of the nearer side.
 */
export const swipeCardsStyles = css`
  :host {
    --side-0: var(--danger-light);
    --side-1: var(--light-orange, #fcae49);
  }
  .input-container {
    display: grid;
    align-items: stretch;
    gap: var(--spacing-16);
    padding: 0;
    border: 0;
    background: none;
  }
  .input-container:focus-within {
    box-shadow: none;
  }
  .description {
    font-size: var(--question-size, var(--font-size-14));
    font-weight: var(--question-weight, var(--font-weight-700));
  }
  .explanation {
    display: grid;
    grid-template-columns: 1fr auto 1fr;
    align-items: center;
    gap: var(--spacing-16);
    padding: var(--spacing-24) var(--spacing-16);
    border-radius: var(--border-radius-08);
    background: var(--sunken);
    text-align: center;
  }
  .side {
    display: grid;
    justify-items: center;
    gap: var(--spacing-08);
    min-width: 0;
    overflow-wrap: anywhere;
  }
  .side strong {
    color: var(--ink);
  }
  .hint {
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  .arrow {
    display: grid;
    place-items: center;
    width: 2.5rem;
    height: 2.5rem;
    border-radius: 50%;
    background: var(--color);
    color: var(--dark);
  }
  .stack {
    position: relative;
    width: min(100%, 20rem);
    height: min(22rem, 42dvh);
    margin-inline: auto;
  }
  .all {
    display: grid;
    gap: var(--spacing-08);
    place-content: center;
    justify-items: center;
    height: 100%;
    margin: 0;
    color: var(--ink-soft);
  }
  .card-container {
    position: absolute;
    inset: 0;
    display: flex;
    flex-direction: column;
    overflow: hidden;
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-16, 1rem);
    background: var(--surface);
    box-shadow: 0 4px 16px 0 rgb(40 47 54 / 0.12);
    opacity: 0;
    user-select: none;
    pointer-events: none;
    transition:
      translate calc(var(--motion) * 0.225s) ease-in,
      rotate calc(var(--motion) * 0.225s) ease-in,
      scale calc(var(--motion) * 0.225s),
      opacity calc(var(--motion) * 0.225s);
  }
  .current,
  .second,
  .third {
    opacity: 1;
  }
  .current {
    z-index: 3;
    pointer-events: auto;
  }
  .second {
    z-index: 2;
    translate: 0 0.5rem;
    scale: 0.97;
  }
  .third {
    z-index: 1;
    translate: 0 1rem;
    scale: 0.94;
  }
  .card-container[direction] {
    z-index: 4;
  }
  .card-container[direction='left'] {
    translate: -150% 0;
    rotate: -20deg;
  }
  .card-container[direction='right'] {
    translate: 150% 0;
    rotate: 20deg;
  }
  .strip {
    min-height: 2.5rem;
    padding: var(--spacing-08) var(--spacing-16);
    font-weight: var(--font-weight-700);
    text-align: center;
    color: var(--dark);
    overflow-wrap: anywhere;
  }
  .card-container[data-lean='0'] .strip {
    background: var(--side-0);
  }
  .card-container[data-lean='1'] .strip {
    background: var(--side-1);
  }
  .strip span {
    display: none;
  }
  .card-container[data-lean='0'] .strip span:first-child,
  .card-container[data-lean='1'] .strip span:last-child {
    display: inline;
  }
  .card-container zux-img {
    flex: 1;
    width: 100%;
    min-height: 0;
  }
  .text {
    display: grid;
    place-items: center;
    padding: var(--spacing-16);
    overflow: auto;
    /* Without this, long texts could not be swiped sideways. */
    touch-action: pan-y;
    font-weight: var(--font-weight-700);
    text-align: center;
    overflow-wrap: anywhere;
  }
  .strip + .text {
    flex: 1;
    font-size: var(--font-size-18, 1.125rem);
  }
  .buttons {
    display: grid;
    grid-template-columns: 1fr auto 1fr;
    align-items: start;
    justify-items: center;
    gap: var(--spacing-16);
    text-align: center;
    font-size: var(--font-size-14);
    font-weight: var(--font-weight-700);
  }
  .throw,
  .undo {
    padding: 0;
    border: 0;
    background: none;
    cursor: pointer;
  }
  .throw {
    display: grid;
    justify-items: center;
    gap: var(--spacing-08);
    min-width: 0;
    color: inherit;
    font: inherit;
    overflow-wrap: anywhere;
  }
  .throw .arrow {
    width: 3.5rem;
    height: 3.5rem;
    scale: var(--size, 1);
  }
  .undo {
    display: grid;
    place-items: center;
    width: 2.75rem;
    height: 2.75rem;
    margin-top: 0.375rem;
    border-radius: 50%;
    background: var(--sunken);
  }
  button:disabled {
    opacity: 0.4;
  }
  .throw:focus-visible .arrow {
    outline: 2px solid var(--accent);
    outline-offset: 2px;
  }
  .summary {
    display: grid;
    gap: var(--spacing-16);
  }
  .summary h4 {
    margin: 0 0 var(--spacing-08);
    font-size: var(--font-size-14);
  }
  .summary ul {
    display: grid;
    gap: var(--spacing-08);
    margin: 0;
    padding: 0;
    list-style: none;
  }
  .summary li {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    padding: var(--spacing-08);
    border-radius: var(--border-radius-08);
    background: var(--sunken);
    overflow-wrap: anywhere;
  }
  .summary li zux-img {
    flex: none;
    width: 3rem;
    height: 3rem;
  }
  .summary li zux-icon {
    margin-inline-start: auto;
  }
`;

/*
 * Lays the viewer out in two rows: the pictures take the height that is left, and the part below
 * takes what it needs, up to 60vh, then scrolls. The header floats over the pictures and so takes
 * no room from them. The small picture of the slide in front is found by its aria-pressed
 * attribute, which ties its look to the state told to screen readers.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * The zero minimums let the pictures shrink with the host instead of pushing the lower part out of
 * it.
 */
export const feedDetailStyles = css`
  :host {
    position: relative;
    display: grid;
    grid-template: minmax(0, 1fr) auto / minmax(0, 1fr);
    height: 100%;
    min-height: 0;
    background: var(--dark);
    color: var(--light);
  }
  [hidden] {
    display: none !important;
  }
  zux-ion-slides,
  zux-ion-slide,
  zux-photo-view,
  zux-videoplayer-core {
    width: 100%;
    height: 100%;
    min-height: 0;
  }
  header {
    position: absolute;
    inset: 0 0 auto;
    z-index: 2;
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    padding: calc(var(--spacing-08) + var(--safe-area-inset-top)) var(--spacing-08) var(--spacing-24);
    background: linear-gradient(var(--dark-60), transparent);
    pointer-events: none;
  }
  .words {
    flex: 1;
    min-width: 0;
  }
  small {
    display: block;
    opacity: 0.8;
  }
  .place {
    font-variant-numeric: tabular-nums;
  }
  button {
    all: unset;
    display: grid;
    place-items: center;
    min-width: 44px;
    height: 44px;
    border-radius: 50%;
    cursor: pointer;
  }
  /* Only the buttons take taps; the gaps between them let these through. */
  header > * {
    pointer-events: auto;
  }
  .bottom {
    max-height: 60vh;
    overflow: auto;
  }
  .strip {
    display: flex;
    justify-content: safe center;
    gap: var(--spacing-08);
    padding: var(--spacing-08);
    overflow: auto;
  }
  .strip button {
    flex: none;
    width: 4rem;
    height: 4rem;
    border-radius: var(--border-radius-04);
    opacity: 0.6;
    overflow: clip;
  }
  .strip [aria-pressed='true'] {
    outline: 2px solid var(--light);
    opacity: 1;
  }
`;

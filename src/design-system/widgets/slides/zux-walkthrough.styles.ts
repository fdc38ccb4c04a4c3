/*
 * Puts the slides above a row of buttons: the slides take the height that is left, and the buttons
 * keep theirs. Within a slide, logo, picture and texts stand in a centred column of at most 26rem,
 * the same width as the buttons.
 */
import { readableOn } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';

/**
 * The picture starts from 20rem and may shrink to nothing, so on a low screen it gives way before
 * the texts do. The logo's full width holds until its size is known and a width is set on the
 * element. A button that stands alone fills the row.
 */
export const walkthroughStyles = css`
  :host {
    display: flex;
    flex-direction: column;
    width: 100%;
    height: 100%;
    min-height: 0;
    color: var(--ink);
  }
  zux-ion-slides {
    flex: 1;
    min-height: 0;
  }
  .slide {
    display: flex;
    flex-direction: column;
    align-items: center;
    justify-content: center;
    width: min(26rem, 100%);
    height: 100%;
    padding: var(--spacing-24) var(--spacing-24) var(--spacing-40);
  }
  .logo {
    --border-radius: var(--border-radius-08);
    --logo-mark: var(--app-color);
    --logo-sign: ${readableOn('var(--app-color)')};
    flex: none;
    width: 100%;
    max-width: 100%;
    height: var(--spacing-32);
  }
  .picture {
    --border-radius: 0;
    flex: 0 1 20rem;
    min-height: 0;
    width: 100%;
    margin-block: var(--spacing-24);
  }
  h2 {
    margin: 0;
    font-size: var(--font-size-24);
    font-weight: var(--font-weight-900);
    line-height: 1.25;
    text-wrap: balance;
  }
  p {
    /* Two lines, so that all pictures stand at the same height. */
    min-height: 3em;
    margin: var(--spacing-08) 0 0;
    color: var(--ink-soft);
    font-size: var(--font-size-16);
    line-height: 1.5;
    text-wrap: pretty;
  }
  .buttons {
    flex: none;
    display: flex;
    justify-content: space-between;
    width: min(26rem, 100%);
    min-height: 3rem;
    margin-inline: auto;
    padding: var(--spacing-16) var(--spacing-24) calc(var(--spacing-24) + var(--safe-area-inset-bottom));
  }
  .buttons > :only-child {
    flex: 1;
  }
`;

/*
 * Lays out the composer: a row of text and buttons, a line of indications above it, a panel that
 * opens by its height and a bar of quick reactions. Classes on the host choose the variant:
 * `footer`, `simple` and `small` for the place, `web` and `mobile` for the layout. Colours and
 * distances come from theme variables, so a theme can change them without touching these rules.
 * The host is positioned, because the reactions float above its upper edge and measure from it.
 */
import { legible } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';

/**
 * The order counts: `footer` and `small` weigh the same, so on a host with both the later padding
 * of `small` wins. The text asks for 5.5rem, and what doesn't fit beside that wraps below. `all:
 * unset` on icons also removes the browser's focus ring, so the `:focus-visible` rule has to draw
 * one. The gif icon lies over the end of the text, and `--button-width` equals its 2.5rem outside
 * the web layout.
 */
export const inputBarStyles = css`
  :host {
    display: block;
    position: relative;
    flex: none;
    background: var(--surface);
  }
  :host(.footer) {
    padding: var(--spacing-08) var(--spacing-16) calc(var(--spacing-08) + var(--safe-area-inset-bottom));
    border-top: var(--border-width-01) solid var(--line);
  }
  /* The composer over a picture. */
  :host(.simple) {
    background: none;
  }
  /* The composer in the corner of a page. */
  :host(.small) {
    padding: var(--spacing-04) var(--spacing-08);
  }
  :host(.small) .row {
    gap: var(--spacing-04);
  }
  /* Where the text would have no room, buttons go below it. */
  .row {
    display: flex;
    flex-wrap: wrap;
    align-items: flex-end;
    justify-content: flex-end;
    gap: var(--spacing-08);
  }
  /* The avatar stands level with a single line. */
  .row:has(zux-avatar) {
    align-items: center;
  }
  .text {
    position: relative;
    flex: 1 1 5.5rem;
    min-width: 0;
  }
  .with-gif {
    --button-width: 2.5rem;
  }
  .text > .awaited {
    height: 2.5rem;
  }
  .icon {
    all: unset;
    flex: none;
    display: grid;
    place-items: center;
    width: 2.5rem;
    height: 2.5rem;
    border-radius: 50%;
    color: var(--ink-soft);
    cursor: pointer;
  }
  /* As high as one line of text. */
  :host(.web) .icon {
    width: 2rem;
    height: 2rem;
  }
  .icon.gif-icon {
    position: absolute;
    inset-inline-end: 0;
    bottom: 0;
  }
  .icon:focus-visible {
    outline: 2px solid var(--accent);
    outline-offset: -2px;
  }
  .icon.on {
    color: ${legible('var(--app-color)')};
  }
  @media (hover: hover) {
    .icon:hover {
      background: var(--sunken);
      color: var(--ink);
    }
  }
  .send {
    flex: none;
  }
  :host(.mobile) .send {
    margin-bottom: var(--spacing-04);
  }
  zux-avatar {
    flex: none;
  }
  .indications-container {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    padding-bottom: var(--spacing-04);
    color: var(--ink-soft);
    font-size: var(--font-size-14);
  }
  .indications-container > span {
    flex: 1;
    min-width: 0;
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  .user-indication {
    color: var(--ink);
    font-weight: var(--font-weight-700);
  }
  .indications-container .icon {
    width: 2rem;
    height: 2rem;
  }
  .panel {
    height: 0;
    overflow: hidden;
    transition: height calc(var(--motion) * 0.25s);
  }
  .panel > div {
    display: flex;
    flex-direction: column;
    height: 100%;
    padding-top: var(--spacing-08);
  }
  .panel .tab {
    flex: 1;
    min-height: 0;
    overflow: auto;
  }
  .panel .tab[hidden] {
    display: none;
  }
  .reactions {
    position: absolute;
    z-index: 1;
    inset-inline: var(--spacing-16);
    bottom: calc(100% + var(--spacing-08));
    padding: var(--spacing-08);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--box-shadow-02, 0 4px 16px rgb(26 26 46 / 0.16));
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  .reactions > div {
    display: flex;
    justify-content: space-between;
  }
  .reactions .icon {
    font-size: var(--font-size-24);
  }
`;

/*
 * Lays out the inside of the media card and adapts it to the host: to the attributes mode, size
 * and overlaid, and to the class no-footer, which whoever places the card sets. A tile is a
 * column, with a 4:3 picture above a footer that does not wrap. In fullscreen mode the card fills
 * the height it is given and the picture takes what the footer leaves. From 840px on, and only at
 * size 'large', the footer becomes a scrolling column 17.5rem wide.
 */
import { css } from '../../foundation/theme/css';

/**
 * `isolation` makes .main a stacking context; without it the z-index of -1 would push .image
 * behind the backgrounds of elements around the card. .hover-container lets taps through to the
 * picture, and its buttons take them back with `pointer-events: auto`. The ::after of .more widens
 * the area to tap by 8px on each side, measured from the button, which is why `button` is
 * positioned. A surrounding list can hide the menu through --card-menu; unset, it is visible, and
 * the class open lifts the rule while the menu is shown.
 */
export const cardMediaStyles = css`
  :host {
    position: relative;
    display: flex;
    flex-direction: column;
    min-width: 0;
    color: var(--ink);
    font-size: var(--font-size-12);
    line-height: 1.4;
  }
  .main {
    position: relative;
    isolation: isolate;
    border-radius: var(--border-radius-08);
    /* Not "hidden": focusing the box would scroll the tile. */
    overflow: clip;
  }
  :host(:not([mode='fullscreen'])) .main {
    aspect-ratio: 4 / 3;
  }
  :host([mode='selection']) .main {
    box-shadow: 0 0 0 2px var(--app-color);
  }
  .image {
    position: absolute;
    inset: 0;
    z-index: -1;
    display: flex;
    align-items: center;
    justify-content: center;
    background-color: var(--sunken);
  }
  .checkbox {
    position: absolute;
    inset-block-start: 0;
    inset-inline-end: 0;
    padding: var(--spacing-04);
    border-end-start-radius: var(--border-radius-08);
    background: var(--surface);
  }
  .badges {
    position: absolute;
    inset-block-start: var(--spacing-08);
    inset-inline-start: var(--spacing-08);
  }
  /* At the bottom, below the tick box. */
  :host(:not([mode='fullscreen'], [overlaid])) .badges {
    inset-block: auto var(--spacing-08);
  }
  /* Tinted grounds would vanish on a picture. */
  .badges zux-tag {
    border-radius: var(--border-radius-04);
    background: var(--light);
  }
  .play {
    position: absolute;
    inset: 0;
    margin: auto;
    filter: drop-shadow(0 1px 3px var(--dark-60));
    pointer-events: none;
  }
  .sound {
    position: absolute;
    inset: auto var(--spacing-08) var(--spacing-08);
  }

  .description {
    flex: 1;
    min-width: 0;
  }
  .main .description {
    position: absolute;
    inset: auto 0 0;
    padding: var(--spacing-24) var(--spacing-08) var(--spacing-08);
    background: linear-gradient(transparent, var(--dark-80));
    color: var(--light);
  }
  .headline {
    font-size: var(--font-size-14);
    font-weight: var(--font-weight-700);
  }
  .quiet {
    color: var(--ink-soft);
  }
  .truncated {
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  .footer {
    display: flex;
    flex-wrap: wrap;
    align-items: flex-start;
    gap: var(--spacing-08);
  }
  :host(:not([mode='fullscreen'])) .footer {
    flex-wrap: nowrap;
    padding-top: var(--spacing-08);
  }

  button {
    all: unset;
    position: relative;
    display: flex;
    cursor: pointer;
  }
  button:focus-visible {
    border-radius: var(--border-radius-04);
  }
  .avatar {
    align-items: center;
    gap: var(--spacing-04);
    max-width: 100%;
  }
  .more {
    flex: none;
    margin-inline-start: auto;
    padding: var(--spacing-04);
  }
  /* Long lists show it only under the pointer or with the focus. */
  .more:not(.open) {
    visibility: var(--card-menu, visible);
  }
  .more::after {
    content: '';
    position: absolute;
    inset: -8px;
  }
  .place {
    display: flex;
    align-items: center;
    min-height: var(--spacing-32);
    font-size: var(--font-size-18);
    font-weight: var(--font-weight-900);
  }
  .hover-container {
    position: absolute;
    inset: var(--spacing-16) var(--spacing-16) auto;
    display: flex;
    justify-content: flex-end;
    gap: var(--spacing-08);
    pointer-events: none;
  }
  .hover-container button {
    padding: var(--spacing-08);
    border-radius: 50%;
    background: var(--dark-60);
    pointer-events: auto;
  }

  :host([mode='fullscreen']) {
    height: 100%;
    font-size: var(--font-size-14);
  }
  :host([mode='fullscreen']) .description {
    display: grid;
    gap: var(--spacing-08);
  }
  :host([mode='fullscreen']) .main {
    flex: 1;
    min-height: 0;
    border-radius: 0;
  }
  :host([mode='fullscreen']) .footer {
    align-items: center;
    gap: var(--spacing-08) var(--spacing-16);
    padding: var(--spacing-12-deprecated) var(--spacing-16);
    background: var(--surface);
  }
  /* On wide screens, details stand beside the picture. */
  @media (min-width: 840px) {
    :host([mode='fullscreen'][size='large']) {
      flex-direction: row;
    }
    :host([mode='fullscreen'][size='large']) .footer {
      flex: none;
      flex-flow: column;
      align-items: stretch;
      gap: var(--spacing-16);
      width: 17.5rem;
      padding: var(--spacing-16);
      overflow: auto;
    }
    :host([mode='fullscreen'][size='large']) .description {
      flex: none;
    }
  }
  :host(.no-footer) .footer {
    display: none;
  }
`;

/*
 * Draws the grey shapes in two ways. A pulsing block is visible itself and fades to half its
 * opacity and back. An animated background is a moving light instead, over which maskers in the
 * colour of the page are laid; what they leave open looks like the content. Maskers are placed
 * absolutely, so the areas that hold them need a position of their own. The class names must agree
 * with those that the shapes write, and many masks get their place and size inline from there.
 */
import { css } from '../../foundation/theme/css';

/**
 * The layer with the light is three times as wide as its box and starts two box widths to the
 * left. In a box of 300 pixels it measures 900 and moves from -600 to 0; its bright band, 360 to
 * 540 along the layer, begins and ends outside the box, so the loop shows no jump. Physical insets
 * need a mirrored rule under the rtl class: the avatar's centre at 1.125rem of 3.25rem becomes
 * 2.125rem. Where --placeholder-ground is not set, masks take --surface, and on a ground of
 * another colour they would show.
 */
export const placeholderStyles = css`
  :host {
    --block: var(--sunken);
    --picture: 3rem;
    --gap: var(--spacing-12-deprecated);
    display: block;
    min-width: 0;
  }
  :host(.web) {
    --picture: 3.5rem;
    --gap: var(--spacing-16);
  }

  .pulsing {
    flex: none;
    max-width: 100%;
    border-radius: var(--border-radius-04);
    background: var(--block);
    animation: pulse calc(var(--motion) * 1s) infinite alternate ease-in-out;
  }
  @keyframes pulse {
    to {
      opacity: 0.5;
    }
  }
  /* Light runs behind masks in the colour of the page. Moving a layer costs a phone little. */
  .animated-background {
    position: relative;
    overflow: hidden;
  }
  .animated-background::before {
    content: '';
    position: absolute;
    inset: 0 -200% 0 0;
    background: linear-gradient(90deg, var(--block) 40%, var(--line) 50%, var(--block) 60%);
    animation: shine calc(var(--motion) * 1.6s) infinite linear;
  }
  @keyframes shine {
    from {
      transform: translateX(calc(-200% / 3));
    }
  }
  .masker {
    position: absolute;
    background: var(--placeholder-ground, var(--surface));
  }

  .row {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-width: 0;
  }
  .column {
    display: flex;
    flex: 1;
    flex-direction: column;
    gap: var(--spacing-08);
    min-width: 0;
  }
  .rest {
    flex: 1;
  }
  .round {
    border-radius: 50%;
  }
  .separator {
    width: 100%;
    height: 1px;
    margin-top: var(--spacing-08);
    background: var(--line);
  }
  .tile {
    height: 10rem;
    border-radius: var(--border-radius-08);
  }

  .stripe {
    width: 100%;
    height: var(--picture);
    border-radius: var(--border-radius-08);
  }
  /* One block in the shape of a row: a picture and two lines. */
  .stripe:not(.search) {
    --words: calc(var(--picture) + var(--gap));
    --solid: linear-gradient(#000 0 0) no-repeat;
    mask:
      var(--solid) 0 0 / var(--picture) 100%,
      var(--solid) var(--words) 25% / min(16rem, 50%) 0.875rem,
      var(--solid) var(--words) 75% / min(9rem, 30%) 0.75rem;
  }
  :host(.rtl) .stripe:not(.search) {
    mask-position:
      100% 0,
      right var(--words) top 25%,
      right var(--words) top 75%;
  }
  .stripe.search {
    height: 2.5rem;
  }
  :host(.web) .stripe.search {
    max-width: 17.5rem;
    height: 2rem;
  }

  .card-list > .animated-background {
    display: flex;
    height: var(--picture);
  }
  .image-area {
    position: relative;
    flex: none;
    width: calc(var(--picture) + var(--gap));
    overflow: hidden;
  }
  /* Covers what lies around the rounded picture. */
  .container-image {
    inset: 0 var(--gap) 0 0;
    border-radius: var(--border-radius-08);
    background: none;
    box-shadow: 0 0 0 2rem var(--placeholder-ground, var(--surface));
  }
  :host(.rtl) .container-image {
    inset: 0 0 0 var(--gap);
  }
  .feedsComments .container-image,
  .users .container-image,
  .notifications .container-image {
    border-radius: 50%;
  }
  /* Covers what lies below the picture. */
  .container-image-2 {
    inset: var(--picture) 0 0;
  }
  .content-area {
    position: relative;
    flex: 1;
    max-width: 24rem;
  }
  .content-area::after {
    content: '';
    position: absolute;
    inset: 0 auto 0 100%;
    width: 100vw;
    background: var(--placeholder-ground, var(--surface));
  }
  :host(.rtl) .content-area::after {
    inset: 0 100% 0 auto;
  }

  .feed-heading,
  .feed-under-img,
  .feed-icon,
  .feed-like,
  .feed-description {
    position: relative;
    height: 1.5rem;
  }
  .feed-heading {
    height: 3.25rem;
  }
  /* Leaves out the round avatar of the author. */
  .feed-heading-left {
    --middle: 1.125rem;
    inset: 0 auto auto 0;
    width: 3.25rem;
    height: 2.25rem;
    background: radial-gradient(
      circle at var(--middle) 50%,
      transparent 1.0625rem,
      var(--placeholder-ground, var(--surface)) 1.125rem
    );
  }
  :host(.rtl) .feed-heading-left {
    --middle: 2.125rem;
    inset: 0 0 auto auto;
  }
  .feed-image {
    height: 12rem;
  }
  .feed-under-img {
    height: 1rem;
  }
  .feed-icon {
    height: 2.25rem;
  }
  .feed-description {
    height: 0.75rem;
  }

  .badge,
  .points {
    display: flex;
    align-items: center;
    justify-content: center;
  }
  .badge,
  .card-battle .points {
    width: 3rem;
    height: 1.5rem;
  }
  .extra {
    width: 4rem;
    padding: 0 var(--spacing-08);
    color: var(--ink-faint);
    font-size: var(--font-size-12);
  }
  .game {
    justify-content: space-around;
    padding: var(--spacing-08) 0;
  }
  .participant,
  .score {
    align-items: center;
  }

  .gradient {
    position: absolute;
    inset: 0;
    display: flex;
    flex-direction: column;
    justify-content: flex-end;
    gap: var(--spacing-08);
    padding: var(--spacing-16);
  }
  .masker-line {
    position: relative;
    height: 0.75rem;
  }
  .masker-line .masker {
    height: 100%;
    border-radius: var(--border-radius-04);
  }
  .masker-line.button {
    height: 2rem;
  }
  .pulsing.tile {
    display: flex;
    flex-direction: column;
    justify-content: flex-end;
    gap: var(--spacing-08);
    padding: var(--spacing-16);
  }
  .title-line {
    width: 80%;
    height: 0.75rem;
    border-radius: var(--border-radius-04);
    background: var(--placeholder-ground, var(--surface));
  }
  .title-line.last {
    width: 50%;
  }

  .card-cell .animated-background {
    aspect-ratio: 1;
    border-radius: var(--border-radius-08);
  }
  .card-cell.header .animated-background {
    aspect-ratio: auto;
    height: 2.5rem;
  }
`;

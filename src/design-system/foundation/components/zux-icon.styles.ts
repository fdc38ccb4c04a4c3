/*
 * Sizes an icon through the single variable `--size`, draws its lines in the current text colour,
 * and animates the heart from a strip of pictures. The component chooses among these rules by the
 * reflected `size` attribute and by classes on the host and on the heart.
 */
import { css } from '../theme/css';

/**
 * The strip is 24 frames wide (2400%), so 23 steps lead from the first frame to the last, and
 * `liked` rests on that last one. The inset of -28.125% on each side makes the picture 156.25% as
 * wide as the icon: 50px for a heart of 32px. It ignores the pointer, so only the icon's own box
 * can be clicked.
 */
export const iconStyles = css`
  :host {
    --size: var(--icon-size-02);
    display: inline-flex;
    flex: none;
    width: var(--size);
    height: var(--size);
    vertical-align: middle;
  }
  :host([size='extra-small']) {
    --size: var(--icon-size-00);
  }
  :host([size='small']) {
    --size: var(--icon-size-01);
  }
  :host([size='large']) {
    --size: var(--icon-size-03);
  }
  :host([size='extra-large']) {
    --size: var(--icon-size-04);
  }
  :host([size='extra-extra-large']) {
    --size: var(--icon-size-05);
  }
  :host([size='extra-extra-extra-large']) {
    --size: var(--icon-size-06);
  }
  svg {
    width: 100%;
    height: 100%;
    fill: var(--icon-fill, none);
    stroke: currentColor;
    stroke-width: 1.5;
    stroke-linecap: round;
    stroke-linejoin: round;
    pointer-events: none;
  }
  /* Small icons need thicker lines. */
  :host(:is([size='extra-small'], [size='small'])) svg {
    stroke-width: 1.8;
  }
  :host(.bounce) svg {
    animation: bounce calc(var(--motion) * 0.5s) var(--ease-out-back);
  }
  @keyframes bounce {
    from {
      transform: scale(0.4);
    }
  }
  :host(.directed:is(.rtl, :dir(rtl))) svg {
    transform: scaleX(-1);
  }

  /* The picture leaves room for sparks around the heart. */
  .heart-container {
    position: relative;
    width: 100%;
    height: 100%;
    cursor: pointer;
  }
  .heart-container::before {
    content: '';
    position: absolute;
    inset: -28.125%;
    background: var(--sprite) 0 0 / 2400% 100%;
    pointer-events: none;
  }
  .heart-container.liked::before {
    background-position-x: 100%;
  }
  .heart-container.is-animating::before {
    animation: fill calc(var(--motion) * 0.8s) steps(23);
  }
  @keyframes fill {
    from {
      background-position-x: 0;
    }
  }
`;

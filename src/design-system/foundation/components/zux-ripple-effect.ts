/** The circle that spreads from where a button was pressed. */
import { customElement, property } from 'lit/decorators.js';
import { animationsDisabled } from '@helpers/timelines';
import { baseStyles } from '../theme/base-styles';
import { css } from '../theme/css';
import { ZuxElement } from '../zux-element';

/**
 * Lies over its positioned parent and lets presses through to it. Each circle is a span of its own
 * that is added by addRipple() and removed by a timer, so circles don't affect one another.
 */
@customElement('zux-ripple-effect')
export class ZuxRippleEffect extends ZuxElement {
  /**
   * `spread` has no duration here: addRipple() sets it on each circle, and without it the
   * animation would take no time.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        position: absolute;
        inset: 0;
        overflow: hidden;
        border-radius: inherit;
        pointer-events: none;
        contain: strict;
      }
      span {
        position: absolute;
        border-radius: 50%;
        background: var(--dark);
        opacity: 0;
        animation: spread linear;
      }
      @keyframes spread {
        from {
          opacity: var(--ripple-light-opacity);
          transform: scale(0);
        }
        to {
          opacity: 0;
          transform: scale(3);
        }
      }
    `,
  ];
  static override follows = [];

  @property({ type: Number }) duration = 1050;

  /** Starts a circle at a point of the page, or in the middle; several circles may spread at once. */
  addRipple(pageX?: number, pageY?: number): void {
    if (animationsDisabled()) return;
    requestAnimationFrame(() => {
      // This box is measured against the window, while the press is given in page coordinates;
      // that is why the scroll offsets are subtracted below.
      const box = this.getBoundingClientRect();
      // Scaled by 3, the circle reaches 1.5 times the longer side from its centre. That is more
      // than the diagonal of any box, so it covers the box even from a corner.
      const size = Math.max(box.width, box.height);
      // Half the size is taken off to put the centre on the point. In a box of 200 by 50 pressed
      // at 20, 10, the size is 200, so left is -80 and top is -90.
      const x = (pageX === undefined ? box.width / 2 : pageX - window.scrollX - box.left) - size / 2;
      const y = (pageY === undefined ? box.height / 2 : pageY - window.scrollY - box.top) - size / 2;
      const circle = document.createElement('span');
      Object.assign(circle.style, {
        left: `${x}px`,
        top: `${y}px`,
        width: `${size}px`,
        height: `${size}px`,
        animationDuration: `${this.duration}ms`,
      });
      this.renderRoot.append(circle);
      // The extra 100ms let the animation finish first: with the default duration the circle goes
      // after 1150ms, when it has already faded out.
      setTimeout(() => circle.remove(), this.duration + 100);
    });
  }
}

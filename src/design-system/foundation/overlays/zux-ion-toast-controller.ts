import { html } from 'lit';
import { customElement } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import type { ZuxToast } from '../../widgets/overlays/zux-toast';
import { css } from '../theme/css';
import { OverlayControllerElement } from './overlay-controller-element';

const HALF_WIDTH = 280;

/** Pixels at the lower edge that stay free, unless something covers what is there. What is marked asks for it wherever it stands. */
function takenBelow(): number {
  const middle = innerWidth / 2;
  const tops = [...document.querySelectorAll('zux-mobile-tabbar, zux-input-bar, [data-keep-clear]')].map((bar) => {
    const { top, bottom, left, right, height } = bar.getBoundingClientRect();
    const isLow = bottom > innerHeight - height || bar.matches('[data-keep-clear]');
    const isInTheWay = isLow && left < middle + HALF_WIDTH && right > middle - HALF_WIDTH;
    return height && isInTheWay && !bar.closest('[inert]') ? top : innerHeight;
  });
  return Math.max(0, innerHeight - Math.min(innerHeight, ...tops));
}

/** Opens toasts and reads them out: a screen reader only speaks what changes in a place that it already knows. */
@customElement('zux-ion-toast-controller')
export class ZuxIonToastController extends OverlayControllerElement<ZuxToast> {
  static override styles = css`
    div {
      position: absolute;
      width: 1px;
      height: 1px;
      overflow: hidden;
      clip-path: inset(50%);
    }
  `;

  protected readonly kind = 'Toast';
  protected readonly elementTag = 'zux-toast';
  protected readonly loadCode = () => import('../../widgets/overlays/zux-toast');
  readonly toasts = this.opened;

  /** One beside the other, the oldest at the edge; above the tabs of the phone, and above where somebody writes. */
  protected override updated(): void {
    // To look where the bars stand would lay out the whole page.
    if (!this.toasts.size) return;
    let [top, bottom] = [0, takenBelow()];
    for (const toast of this.toasts.values()) {
      if (toast.position === 'top') top = toast.keepClear(top);
      else bottom = toast.keepClear(bottom);
    }
  }

  protected override render() {
    const toasts = [...this.toasts.values()];
    return html`
      <div role="status">
        ${repeat(
          toasts,
          (toast) => toast,
          ({ message, subMessages = [] }) => html`
            <p>${[message, ...subMessages].join(' ')}</p>
          `,
        )}
      </div>
    `;
  }
}

import { html } from 'lit';
import { customElement } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import type { ZuxToast } from '../../widgets/overlays/zux-toast';
import { css } from '../theme/css';
import { overlayEvent } from './overlay';
import { OverlayControllerElement } from './overlay-controller-element';

const HALF_WIDTH = 280;
/** More toasts at once would cover the page. */
const MOST = 4;

/**
 * How many pixels toasts must leave free at the bottom: for bars that lie at the lower edge, such as the actions for the selected
 * rows of a list, and for elements marked `data-keep-clear` anywhere.
 */
function takenBelow(): number {
  const middle = innerWidth / 2;
  const lists = [...document.querySelectorAll('zux-grid:not([inert] *)')];
  const bars = [
    ...document.querySelectorAll('zux-mobile-tabbar, zux-input-bar, [data-keep-clear]'),
    ...lists.flatMap((list) => list.shadowRoot?.querySelector('.global-actions') ?? []),
  ];
  const tops = bars.map((bar) => {
    const { top, bottom, left, right, height } = bar.getBoundingClientRect();
    const isLow = bottom > innerHeight - height || bar.matches('[data-keep-clear]');
    const isInTheWay = isLow && left < middle + HALF_WIDTH && right > middle - HALF_WIDTH;
    return height && isInTheWay && !bar.closest('[inert]') ? top : innerHeight;
  });
  return Math.max(0, innerHeight - Math.min(innerHeight, ...tops));
}

/** Opens toasts and reads them out: screen readers speak only what changes within an element that was there before. */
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

  /** A dialog that opens below the toasts, such as a call, may have such bars, too. */
  private readonly placeAgain = () => this.requestUpdate();

  override connectedCallback(): void {
    super.connectedCallback();
    document.addEventListener(overlayEvent('Modal', 'didPresent'), this.placeAgain);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    document.removeEventListener(overlayEvent('Modal', 'didPresent'), this.placeAgain);
  }

  override async closeLastOpened(): Promise<void> {
    void this.top(({ asks, closable, showCloseButton }) => !asks && (closable || showCloseButton))?.dismiss();
  }

  /** Places toasts one after the other, the oldest at the edge. Tab bars and the composer of a chat stay free. */
  protected override updated(): void {
    // Measuring the bars makes the browser lay out the whole page, so it is done only when there are toasts.
    if (!this.toasts.size) return;
    const passing = [...this.toasts.values()].filter(({ duration, asks }) => duration && !asks);
    for (const toast of passing.slice(0, -MOST)) void toast.dismiss();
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

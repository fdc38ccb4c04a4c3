import { html } from 'lit';
import { customElement } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import type { ZuxToast } from '../../widgets/overlays/zux-toast';
import { css } from '../theme/css';
import { OverlayControllerElement } from './overlay-controller-element';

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

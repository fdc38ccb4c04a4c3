import { customElement } from 'lit/decorators.js';
import type { ZuxAlert } from '../../widgets/overlays/zux-alert';
import { OverlayControllerElement } from './overlay-controller-element';

/** Opens alerts, confirmations and prompts. */
@customElement('zux-ion-alert-controller')
export class ZuxIonAlertController extends OverlayControllerElement<ZuxAlert> {
  protected readonly kind = 'Alert';
  protected readonly elementTag = 'zux-alert';
  protected readonly loadCode = () => import('../../widgets/overlays/zux-alert');
  readonly alerts = this.opened;
}

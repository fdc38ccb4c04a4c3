import { customElement } from 'lit/decorators.js';
import type { ZuxAlert } from '../../widgets/overlays/zux-alert';
import { OverlayControllerElement } from './overlay-controller-element';
import { isOnTop } from './overlay-focus';

/** Opens alerts, confirmations and prompts. */
@customElement('zux-ion-alert-controller')
export class ZuxIonAlertController extends OverlayControllerElement<ZuxAlert> {
  protected readonly kind = 'Alert';
  protected readonly elementTag = 'zux-alert';
  protected readonly loadCode = () => import('../../widgets/overlays/zux-alert');
  readonly alerts = this.opened;

  override connectedCallback(): void {
    super.connectedCallback();
    document.addEventListener('backbutton', this.onBackButton, true);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    document.removeEventListener('backbutton', this.onBackButton, true);
  }

  /** The back button closes only an alert that is on top: nothing below it hears of the event. */
  private readonly onBackButton = (event: Event): void => {
    const alert = this.top();
    if (!alert || !isOnTop(alert)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    void alert.dismiss();
  };
}

import { customElement } from 'lit/decorators.js';
import { OverlayControllerElement } from './overlay-controller-element';
import { claimOverlayId } from './overlay';
import type { OverlayModalOptions } from './overlay-options';
import type { ZuxIonModal } from './zux-ion-modal';

/** Opens modals. */
@customElement('zux-ion-modal-controller')
export class ZuxIonModalController extends OverlayControllerElement<ZuxIonModal> {
  protected readonly kind = 'Modal';
  protected readonly elementTag = 'zux-ion-modal';
  /** Menus open in modals, so their code loads along. */
  protected readonly loadCode = () =>
    Promise.all([import('./zux-ion-modal'), import('../../widgets/overlays/zux-context-menu-dialog')]);
  readonly modals = this.opened;

  /** The greatest id of the open modals, or 0 without any. */
  get topOverlayID(): number {
    return this.top()?.overlayId ?? 0;
  }

  override create(options: OverlayModalOptions): Promise<ZuxIonModal> {
    const { host, ...others } = options;
    return this.attach({ ...others, inHost: Boolean(host) }, host);
  }

  override async closeLastOpened(): Promise<void> {
    void this.top()?.closeModal();
  }

  /** Moves an open modal to another place in the order. */
  async updateOverlayId(newId: number, oldId: number): Promise<void> {
    const modal = this.opened.get(oldId);
    if (!modal || newId < 0 || oldId < 0) return;
    this.opened.delete(oldId);
    this.opened.set(newId, modal);
    modal.overlayId = newId;
    claimOverlayId(newId);
  }

  protected override onEscape(): void {
    const top = this.top();
    if (top?.classList.contains('modal') && !top.classList.contains('no-esc-close')) void this.closeLastOpened();
  }
}

/** Access to one of the overlay controllers, elements in the root of the application. */
import { Injectable, inject } from '@angular/core';
import { Controller, ControllerTag, findController } from '@design-system/foundation/overlays/controllers';
import type { Overlay } from '@design-system/foundation/overlays/overlay';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import { ComponentDelegate } from './component-delegate';

export class OverlayController<T extends Overlay = Overlay> {
  constructor(private readonly tag: ControllerTag) {}

  async create(options: object): Promise<T> {
    return (await findController<T>(this.tag)).create(options);
  }

  async dismiss(data?: unknown, role?: string, overlayId = -1): Promise<void> {
    await this.loaded?.dismiss(data, role, overlayId);
  }

  async getTop(): Promise<T | undefined> {
    return this.loaded?.getTop();
  }

  async closeLastOpened(): Promise<void> {
    await this.loaded?.closeLastOpened();
  }

  async getOpened(): Promise<Map<number, T>> {
    return this.loaded?.getOpened() ?? new Map();
  }

  updateOverlayId(newId: number, oldId: number): void {
    void this.loaded?.updateOverlayId?.(newId, oldId);
  }

  /** The controller element; null as long as its code has not loaded, when nothing can be open. */
  private get loaded(): Controller<T> | null {
    return customElements.get(this.tag) ? (document.querySelector(this.tag) as Controller<T> | null) : null;
  }
}

/** The controller for modals, which may contain Angular components. */
@Injectable({ providedIn: 'root' })
export class ModalController extends OverlayController<ZuxIonModal> {
  private readonly delegate = inject(ComponentDelegate);

  constructor() {
    super('zux-ion-modal-controller');
  }

  override create(options: object): Promise<ZuxIonModal> {
    return super.create({ ...options, delegate: this.delegate });
  }
}

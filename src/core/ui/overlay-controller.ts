/** The application's hold on one of the overlay controllers that stand in its root. */
import { Injectable, inject } from '@angular/core';
import { Controller, ControllerTag, findController } from '@design-system/foundation/overlays/controllers';
import type { Overlay } from '@design-system/foundation/overlays/overlay';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import { ComponentDelegate } from './component-delegate';

export class OverlayController<T extends Overlay = Overlay> {
  constructor(private readonly tag: ControllerTag) {}

  async create(options: object): Promise<T> {
    return (await this.find()).create(options);
  }

  async dismiss(data?: unknown, role?: string, overlayId = -1): Promise<void> {
    await (await this.find()).dismiss(data, role, overlayId);
  }

  async getTop(): Promise<T | undefined> {
    return (await this.find()).getTop();
  }

  async closeLastOpened(): Promise<void> {
    await (await this.find()).closeLastOpened();
  }

  async getOpened(): Promise<Map<number, T>> {
    return (await this.find()).getOpened();
  }

  updateOverlayId(newId: number, oldId: number): void {
    void this.find().then((controller) => controller.updateOverlayId?.(newId, oldId));
  }

  private find(): Promise<Controller<T>> {
    return findController<T>(this.tag);
  }
}

/** Modals may hold a component of the application. */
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

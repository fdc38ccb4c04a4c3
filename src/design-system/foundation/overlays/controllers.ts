/** The four elements of the page that open overlays. Their code loads when they are first used. */
import { loadElement } from '../../element-registry';
import type { Overlay } from './overlay';
import type { ZuxIonModal } from './zux-ion-modal';

interface ControllerElement<T extends Overlay> extends Element {
  create(options: object): Promise<T>;
  dismiss(data?: unknown, role?: string, overlayId?: number): Promise<void>;
  getTop(): Promise<T | undefined>;
  getOpened(): Promise<Map<number, T>>;
  closeLastOpened(): Promise<void>;
  updateOverlayId?(newId: number, oldId: number): Promise<void>;
}

/**
 * Holds just the tag name and looks the element up on each call, so instances can be made before
 * the page contains their elements. `create` is the one method that loads code; the others do
 * nothing or answer empty while it is missing.
 */
export class OverlayController<T extends Overlay = Overlay> {
  constructor(private readonly tag: string) {}

  /**
   * The element must stand in the page before its code is loaded, and it has no `create` of its
   * own until then. Both failures reject, so a caller never waits for a dialog that can't open.
   */
  async create(options: object): Promise<T> {
    const { element } = this;
    if (!element) throw new Error(`There is no ${this.tag} in the page`);
    if (!(await loadElement(this.tag))) throw new Error(`The code of ${this.tag} does not load`);
    return element.create(options);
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
    // The fallback covers a missing element or unloaded code: callers get an empty map and need no
    // null check.
    return this.loaded?.getOpened() ?? new Map();
  }

  /**
   * Returns at once without waiting for the element, which may also lack this method.
   */
  updateOverlayId(newId: number, oldId: number): void {
    void this.loaded?.updateOverlayId?.(newId, oldId);
  }

  private get element(): ControllerElement<T> | null {
    return document.querySelector(this.tag);
  }

  /** Null as long as the code of the element has not loaded, when nothing can be open. */
  private get loaded(): ControllerElement<T> | null {
    // The registry is asked first because an element whose code has not loaded is already found by
    // `querySelector` but has no methods, so calling `getTop` on it would throw.
    return customElements.get(this.tag) ? this.element : null;
  }
}

export const modals = new OverlayController<ZuxIonModal>('zux-ion-modal-controller');
export const alerts = new OverlayController('zux-ion-alert-controller');
export const toasts = new OverlayController('zux-ion-toast-controller');
export const actionSheets = new OverlayController('zux-action-sheet-controller');

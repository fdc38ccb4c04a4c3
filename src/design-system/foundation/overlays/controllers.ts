/** The way to the four overlay controllers that stand in the page. */
import type { DismissDetail, Overlay } from './overlay';

export interface Controller<T extends Overlay = Overlay> {
  create(options: object): Promise<T>;
  dismiss(data?: unknown, role?: string, overlayId?: number): Promise<void>;
  getTop(): Promise<T | undefined>;
  getOpened(): Promise<Map<number, T>>;
  closeLastOpened(): Promise<void>;
  updateOverlayId?(newId: number, oldId: number): Promise<void>;
}

export type ControllerTag =
  'zux-ion-modal-controller' | 'zux-ion-alert-controller' | 'zux-ion-toast-controller' | 'zux-action-sheet-controller';

export async function findController<T extends Overlay = Overlay>(tag: ControllerTag): Promise<Controller<T>> {
  const controller = document.querySelector(tag);
  if (!controller) throw new Error(`There is no ${tag} in the page`);
  await customElements.whenDefined(tag);
  return controller as unknown as Controller<T>;
}

/**
 * Presents an overlay. Resolves with its answer when it has closed, and fails when it could not be shown. `opened` is
 * called once: when it stands, or will not.
 */
export function outcomeOf<Data>(overlay: Overlay, opened: () => void): Promise<DismissDetail<Data>> {
  let isOpening = true;
  const settle = (): void => {
    if (isOpening) opened();
    isOpening = false;
  };
  void overlay.onDidPresent(settle);
  return new Promise<DismissDetail<Data>>((resolve, reject) => {
    void overlay.onDidDismiss<Data>(resolve);
    overlay.present().catch(reject);
  }).finally(settle);
}

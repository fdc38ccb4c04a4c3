/** Finds the four elements of the page that open overlays. Their code loads when they are first used. */
import { loadElement } from '../../element-registry';
import type { Overlay } from './overlay';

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
  if (!(await loadElement(tag))) throw new Error(`The code of ${tag} does not load`);
  return controller as unknown as Controller<T>;
}

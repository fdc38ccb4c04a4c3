/*
 * Supplies the base controller with the kind, tag and lazy import of the action sheet, whose code
 * is fetched only when loadCode runs.
 */
import { customElement } from 'lit/decorators.js';
import { OverlayControllerElement } from './overlay-controller-element';
import type { ZuxActionSheet } from './zux-action-sheet';

/** Opens action sheets. */
@customElement('zux-action-sheet-controller')
export class ZuxActionSheetController extends OverlayControllerElement<ZuxActionSheet> {
  protected readonly kind = 'ActionSheet';
  protected readonly elementTag = 'zux-action-sheet';
  protected readonly loadCode = () => import('./zux-action-sheet');
  readonly actionSheets = this.opened;

  /**
   * Passes neither data nor role, and does nothing when no sheet is open.
   */
  override async closeLastOpened(): Promise<void> {
    await this.top()?.dismiss();
  }
}

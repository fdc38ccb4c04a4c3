import { customElement } from 'lit/decorators.js';
import { OverlayController } from './overlay-controller';
import type { ZuxActionSheet } from './zux-action-sheet';

/** Opens action sheets. */
@customElement('zux-action-sheet-controller')
export class ZuxActionSheetController extends OverlayController<ZuxActionSheet> {
  protected readonly kind = 'ActionSheet';
  protected readonly elementTag = 'zux-action-sheet';
  readonly actionSheets = this.opened;

  override async closeLastOpened(): Promise<void> {
    await this.top()?.dismiss();
  }
}

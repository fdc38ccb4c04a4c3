import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimations } from '@helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';

@Injectable({ providedIn: 'root' })
export class CommentsFlows {
  private readonly dialog = inject(DialogService);
  private readonly coreConfig = inject(CoreConfigService);

  /**
   * Shows the comments on a record in a dialog. The type is the name of the record's collection. Resolves when the dialog is
   * closed.
   */
  async showEntityComments(
    commentsEntityType: string,
    commentsEntityRef: string,
    showClose = true,
  ): Promise<DismissDetail | null> {
    const { AppCommentsPageComponent: component } = await import('./comments.page');
    const closeIcon = this.coreConfig.isWeb() ? 'close' : 'left';
    return this.dialog.modal({
      component,
      data: { commentsEntityType, commentsEntityRef, showHeader: true, showClose, closeIcon, isModal: true },
      ...modalAnimations('X', true),
    });
  }
}

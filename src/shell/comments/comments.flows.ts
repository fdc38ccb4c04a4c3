import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { CommentsService } from '@core/services/comments/comments.service';
import { LateNotices } from '@core/services/late-notices';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimationName } from '@helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';

@Injectable({ providedIn: 'root' })
export class CommentsFlows {
  private readonly dialog = inject(DialogService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly comments = inject(CommentsService);
  private readonly lateNotices = inject(LateNotices);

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
      enterAnimation: modalAnimationName('Enter', 'X', true),
      leaveAnimation: modalAnimationName('Leave', 'X', true),
    });
  }

  /** Notifies people of comments, questions and answers that were written without a network, after these have been sent. */
  async announceSentComments(): Promise<void> {
    await Promise.all([this.comments.announceSent(), this.lateNotices.sendKept()]);
  }
}

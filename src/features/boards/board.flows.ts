import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimationName } from '@design-system/foundation/helpers/modal-animation';
import { UtilsService } from '@shell/utils/utils.service';

@Injectable({ providedIn: 'root' })
export class BoardFlows {
  private readonly utils = inject(UtilsService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly dialog = inject(DialogService);

  /** On the web its page, on the phone over the page that is open. */
  async showKanban({ _id }: { _id: string }): Promise<void> {
    if (this.coreConfig.isWeb()) {
      this.utils.goTo$.emit({ path: 'kanban', queryParams: { boardId: _id, activeTab: 'board' } });
      return;
    }
    const { AppKanbanPageComponent: component } = await import('./kanban.page');
    await this.dialog.modal({
      component,
      data: { selectedBoardId: _id, isModal: true },
      enterAnimation: modalAnimationName('Enter', 'X', true),
      leaveAnimation: modalAnimationName('Leave', 'X', true),
    });
  }
}

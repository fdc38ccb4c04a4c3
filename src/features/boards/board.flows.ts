import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { DialogService } from '@core/ui/dialog.service';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { modalAnimationName } from '@design-system/foundation/helpers/modal-animation';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import type { Board } from './board-types';
import { KanbansService } from './kanbans.service';

const { text, toggle } = FormFieldType;

@Injectable({ providedIn: 'root' })
export class BoardFlows {
  private readonly utils = inject(UtilsService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly dialog = inject(DialogService);
  private readonly kanbans = inject(KanbansService);
  private readonly formThenSave = inject(FormThenSave);

  /** It begins with three columns, or with the form of its cards, one field of which may then give the columns. */
  showBoardCreate(): Promise<Board | null> {
    const items = [
      { name: 'title', type: text, title: 'TITLE', required: true },
      { name: 'hasOwnForm', type: toggle, title: 'BOARDWITHOWNFORM' },
    ];
    const options = { slides: [{ title: 'NEWBOARD', items }], title: 'NEWBOARD', height: 'small' as const, noTenant: true };
    return this.formThenSave.open<Board, { title: string; hasOwnForm?: boolean }>({ data: {}, options }, (answers, _, newId) =>
      this.kanbans.createBoard(newId(), answers.title.trim(), answers.hasOwnForm ? 'form' : 'default'),
    );
  }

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

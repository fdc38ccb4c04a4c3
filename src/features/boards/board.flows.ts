/*
 * Flows around a board that can start outside its page: making, renaming, inviting and opening.
 * The first three ask the user in a form or a picker, then hand the answer to a service that
 * stores it. Renaming and inviting also change the board object that was passed in, so whoever
 * holds it has the new values.
 */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { StoredTexts } from '@core/services/stored-texts';
import { DialogService } from '@core/ui/dialog.service';
import { FormFieldType } from '@helpers/field-types';
import { modalAnimations } from '@helpers/modal-animation';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { chooseMembers } from './board-members';
import type { Board } from './board-types';
import { KanbansService } from './kanbans.service';

const { text, toggle } = FormFieldType;
/**
 * Shared by the forms for a new board and for renaming, so both require a title.
 */
const TITLE = { name: 'title', type: text, title: 'TITLE', required: true };

@Injectable({ providedIn: 'root' })
export class BoardFlows {
  private readonly utils = inject(UtilsService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly dialog = inject(DialogService);
  private readonly kanbans = inject(KanbansService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly broker = inject(BrokerService);
  private readonly texts = inject(StoredTexts);

  /** Makes a board. It begins with three columns, or with a form for its cards, in which a question can give the columns. */
  showBoardCreate(): Promise<Board | null> {
    const items = [TITLE, { name: 'hasOwnForm', type: toggle, title: 'BOARDWITHOWNFORM' }];
    const options = { slides: [{ title: '', items }], title: 'NEWBOARD', height: 'small' as const, noTenant: true };
    // An untouched toggle leaves `hasOwnForm` undefined, which counts as 'default'.
    return this.formThenSave.open<Board, { title: string; hasOwnForm?: boolean }>({ data: {}, options }, (answers, _, newId) =>
      this.kanbans.createBoard(newId(), answers.title.trim(), answers.hasOwnForm ? 'form' : 'default'),
    );
  }

  /** Renames the board; nothing when the user cancels. */
  async renameBoard(board: Board): Promise<Board | null> {
    const { shown, close } = await this.texts.open(board, ['title']);
    const slides = [{ title: '', items: [TITLE] }];
    const options = { slides, title: 'BOARD', height: 'small' as const, noTenant: true };
    const data = { title: shown.title ?? board.title };
    return this.formThenSave.open<Board, { title: string }>({ data, options }, async (answers) => {
      const changed = { title: answers.title.trim() };
      // `close` gets the same object that is spread into the patch afterwards, so the order of
      // these two steps matters.
      await close(changed);
      await firstValueFrom(this.broker.patch('missiondescriptions', { _id: board._id, ...changed }));
      // Comes after the patch: if that fails, the board keeps its old title.
      return Object.assign(board, changed);
    });
  }

  async inviteToBoard(board: Board): Promise<void> {
    // The picker leaves out people who are in `usersRef` already, so the ids can be appended below
    // without a check for duplicates.
    const ids = (await chooseMembers(this.utils, board)).map(({ _id }) => _id);
    await this.utils.whileLoading(() => this.kanbans.addMembers(board, ids));
    board.usersRef = [...(board.usersRef ?? []), ...ids];
  }

  /** Opens a board: on the web on its page, on the phone over the open page. */
  async showKanban({ _id }: { _id: string }): Promise<void> {
    if (this.coreConfig.isWeb()) {
      // The page listens to `boardId` in the address, so this also works when it is open with
      // another board.
      this.utils.goTo$.emit({ path: 'kanban', queryParams: { boardId: _id, activeTab: 'board' } });
      return;
    }
    // Imported here, so the code of the page is loaded when a board is first opened this way.
    const { AppKanbanPageComponent: component } = await import('./kanban.page');
    // A modal has no address of its own. The page falls back to `selectedBoardId` when the address
    // names no board.
    await this.dialog.modal({
      component,
      data: { selectedBoardId: _id, isModal: true },
      ...modalAnimations('X', true),
    });
  }
}

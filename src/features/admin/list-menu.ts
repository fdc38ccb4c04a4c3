/** The menu for a whole list of the console: import, export, history, printing. */
import { Injectable, inject } from '@angular/core';
import { AuthenticationService } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';
import { type ButtonConfig, type EntityAction, menuEntry } from '@helpers/actions';
import type { EntityBase } from '@contract/wire';
import { ModelRegistry } from '@models';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import type { FileType } from '@shell/lists/print.service';
import { UtilsService } from '@shell/utils/utils.service';
import { HistoryForm } from './history-form';

/** Lists of what learners have reached, whose sheets people read: names stand there in place of ids. */
const TO_READ = ['lessons', 'courses'];

@Injectable({ providedIn: 'root' })
export class ListMenu {
  private readonly accounts = inject(AuthenticationService);
  private readonly dialog = inject(DialogService);
  private readonly utils = inject(UtilsService);
  private readonly history = inject(HistoryForm);

  /** `mayCreate`: the user may add records, and so import them, too. `own`: entries that only this list has. */
  async open(event: Event, grid: AppGridComponent, mayCreate: boolean, own: readonly ButtonConfig[] = []): Promise<void> {
    const buttons = this.entries(grid, mayCreate, own);
    await this.dialog.actionsheet({ buttons }, event.currentTarget as Element, event);
  }

  entries(grid: AppGridComponent, mayCreate: boolean, own: readonly ButtonConfig[] = []): ButtonConfig[] {
    const name = grid.collectionName ?? '';
    const allowExport = ModelRegistry.allowExport(name);
    const save = (type: FileType) => () => grid.doExportOrPrint(TO_READ.includes(name) ? 'print' : 'export', type);
    const allowImport = mayCreate && (grid.importUrl !== undefined || ModelRegistry.allowImport(name));
    return [
      ...(allowImport ? [menuEntry('IMPORT', 'database-import', () => this.utils.importIntoList(grid))] : []),
      ...(allowExport
        ? [menuEntry('EXPORTEXCEL', 'file-excel', save('xlsx')), menuEntry('EXPORTCSV', 'file-csv', save('csv'))]
        : []),
      ...own,
      ...(this.accounts.isAdmin() ? [menuEntry('TIMELINE', 'database-history', () => this.history.open(name))] : []),
      ...(!allowExport && grid.displayType === 'card-grid'
        ? [menuEntry('PRINTEXCEL', 'print', () => grid.doExportOrPrint('print', 'xlsx'))]
        : []),
    ];
  }

  /** The action on a row that shows who changed the record, and when. */
  historyOfRow(grid: () => AppGridComponent | undefined): EntityAction<EntityBase> {
    return {
      text: 'TIMELINE',
      icon: 'database-history',
      isVisible: () => this.accounts.isAdmin(),
      handler: (row) => this.utils.showEntityTimeline(grid()?.collectionName ?? '', row),
    };
  }
}

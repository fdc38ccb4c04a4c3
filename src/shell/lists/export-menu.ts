import { menuEntry } from '@helpers/actions';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import type { AppGridComponent } from './app-grid.component';

/** Offers to save a list as a file with the texts on the screen, in a menu at the pressed button. */
export function openExportMenu(grid: () => AppGridComponent | undefined, event: Event): void {
  const entry = (text: string, icon: string, type: 'xlsx' | 'csv') =>
    menuEntry(text, icon, () => grid()?.doExportOrPrint('print', type));
  const entries = [entry('EXCEL', 'file-excel', 'xlsx'), entry('CSV', 'file-csv', 'csv')];
  void openActionSheet(entries, '', {}, event.currentTarget as Element, event, 'below');
}

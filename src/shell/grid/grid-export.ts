/*
 * Makes a file of the list in one of two ways. Without a collection that may be exported, or with
 * forceLocal, the grid element is left to print it. Otherwise the user confirms the number, a
 * query is made for the ticked rows or the whole list, and PrintService turns it into a mapped
 * export or a spreadsheet with columns. Errors on that second way are logged and end in a dialog.
 */
import { Directive, Injector, inject } from '@angular/core';
import type { PrintRequest } from '@contract/export.procedures';
import { isEmptyValue } from '@design-system/foundation/helpers/objects';
import { ModelRegistry } from '@models';
import { GridViews } from './grid-views';

type FileType = PrintRequest['type'];

/** Gives a list out as a file: what is ticked, else all that it means. */
@Directive()
export abstract class GridExport extends GridViews {
  isExportingOrImporting = false;
  /**
   * PrintService arrives by a dynamic import, so it cannot be injected at construction; the
   * injector gets it once it is loaded.
   */
  private readonly injector = inject(Injector);

  /** Of the data for a later import, or of what the screen says. */
  doExport(type: FileType): Promise<void> {
    return this.doExportOrPrint('export', type);
  }

  async doExportOrPrint(mode: 'export' | 'print', type: FileType, filename = this.exportFileName): Promise<void> {
    const { collectionName, exportUrl, aggregateOptions } = this;
    if (this.isExportingOrImporting) return;
    if (!collectionName || this.forceLocal || !(exportUrl || ModelRegistry.allowExport(collectionName)))
      return void this.gridEl.doPrintLocal(type);
    const ticked = this.getTotalSelected();
    // Nothing ticked means everything: with 0 ticked and a total of 250 the dialog asks about 250.
    // Without a total, the loaded rows are counted.
    if (!(await this.confirmCount('EXPORT', 'EXPORTALLCONFIRM', ticked || (this.total ?? this.data.length)))) return;
    this.isExportingOrImporting = true;
    try {
      const query = (await this.getQuery(!ticked || this.gridEl.isSelectAll)) ?? {};
      if (isEmptyValue(query)) return;
      // The columns need more than the cards of the list.
      const { include, order } = this.broker.getQuery(this.loader.conditions);
      const whole = { where: query.where, subQuery: query.subQuery, include, order: query.order ?? order };
      const file = { collectionName, type, filename };
      const { PrintService, printColumns } = await import('./print.service');
      const print = this.injector.get(PrintService);
      // The await matters: without it a failed export would slip past the catch, and the finally
      // would lower the flag while the file is still being made.
      if (mode === 'export' || exportUrl) return await print.printToMapping({ ...file, exportUrl, query: whole });
      const columns = await printColumns(collectionName, this.gridEl.columnOptions ?? {});
      const { sorts, search = null, filters } = this.loader.conditions;
      await print.printToSpreadsheet({
        ...{ ...file, columns, query: whole },
        ...(aggregateOptions && { aggregateOptions: aggregateOptions(0, 0, sorts, search, filters) }),
      });
    } catch (error) {
      this.log.error('A list could not be exported.', error);
      const { message } = error as Error;
      await this.utils.showResultDialog('ERROR', this.translate.hasKey(message) ? message : 'EXPORTNOTAVAILABLE', false);
    } finally {
      this.isExportingOrImporting = false;
    }
  }
}

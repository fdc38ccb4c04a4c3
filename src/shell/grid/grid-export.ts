import { Directive, inject } from '@angular/core';
import type { PrintRequest } from '@contract/export.procedures';
import { isEmptyValue } from '@design-system/foundation/helpers/objects';
import { ModelRegistry } from '@models';
import { GridViews } from './grid-views';
import { PrintService, printColumns } from './print.service';

/** Gives a list out as a file: what is ticked, else all that it means. */
@Directive()
export abstract class GridExport extends GridViews {
  isExportingOrImporting = false;
  private readonly print = inject(PrintService);

  async doExport(type: PrintRequest['type'], filename = this.exportFileName): Promise<void> {
    const { collectionName, campaignFields, suffix } = this;
    if (this.isExportingOrImporting) return;
    if (!collectionName || this.forceLocal || !ModelRegistry.allowExport(collectionName))
      return void this.gridEl.doPrintLocal(type);
    const ticked = this.getTotalSelected();
    if (!(await this.confirmCount('EXPORT', 'EXPORTALLCONFIRM', ticked || (this.total ?? this.data.length)))) return;
    this.isExportingOrImporting = true;
    try {
      const query = (await this.getQuery(!ticked || this.gridEl.isSelectAll)) ?? {};
      if (isEmptyValue(query)) return;
      // The columns need more than the cards of the list.
      const { include, order } = this.broker.getQuery(this.loader.conditions);
      const columns = printColumns(collectionName, campaignFields, suffix);
      await this.print.printToSpreadsheet({
        ...{ collectionName, columns, type, filename },
        query: { where: query.where, subQuery: query.subQuery, include, order: query.order ?? order },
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

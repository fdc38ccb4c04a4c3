/** Saves a list as a file: the chosen records, or all, sorted and worded as on the screen. */
import { isCutOff } from '@core/data/failures';
import type { LogService } from '@core/services/log.service';
import type { TranslateService } from '@core/services/translate.service';
import { translateStoredText } from '@helpers/text';
import type { ColumnOptions } from '@grid/table/columns';
import { ModelRegistry } from '@models';
import type { UtilsService } from '../utils/utils.service';
import type { FormField } from '@models/form-field';
import type { GridSettings, Row } from './grid-inputs';
import type { ListChoice } from './list-choice';
import type { ListWork } from './list-work';
import type { FileType, PrintService } from './print.service';

export interface ExportServices {
  log: Pick<LogService, 'error'>;
  translate: Pick<TranslateService, 'get' | 'hasKey'>;
  utils: UtilsService;
  /** The code for files; it loads with the first export. */
  print(): Promise<Pick<PrintService, 'printToMapping' | 'printToSpreadsheet'>>;
}

/** The element's table, with its columns and its rows in their order. */
export interface Table {
  columnOptions?: ColumnOptions | null;
  readonly recordsInOrder: readonly Row[];
  doPrintLocal(type: FileType): Promise<void>;
}

export class ListExports {
  isRunning = false;

  constructor(
    private readonly list: GridSettings,
    private readonly services: ExportServices,
    private readonly work: ListWork,
    private readonly choice: ListChoice,
    private readonly table: () => Table,
    /** The fields by which people can filter the list. They are also the columns of its table. */
    private readonly fields: () => FormField[] | undefined,
  ) {}

  /** "export" saves the data for a later import, "print" the texts as they are shown. */
  async run(mode: 'export' | 'print', type: FileType, title = this.list.exportFileName): Promise<void> {
    const { collectionName, exportUrl, forceLocal } = this.list;
    const { services, choice } = this;
    if (this.isRunning) return;
    if (!collectionName || forceLocal || !(exportUrl || ModelRegistry.allowExport(collectionName))) {
      return this.table().doPrintLocal(type);
    }
    const chosen = choice.tickedOrAll();
    const count = await this.work.attempt(() => chosen.count());
    if (!count || !(await this.work.confirmCount('EXPORT', 'EXPORTALLCONFIRM', count))) return;
    this.isRunning = true;
    try {
      const print = await services.print();
      const file = { collectionName, type, filename: title && translateStoredText(title) };
      if (mode === 'export' || exportUrl) {
        const query = await chosen.query();
        if (query) await print.printToMapping({ ...file, exportUrl, query });
        return;
      }
      const { createColumnDefs } = await import('@grid/table/columns');
      const { columnOptions, recordsInOrder: shown } = this.table();
      const fields = this.fields() ?? ModelRegistry.getModelByCollectionName(collectionName)?.formFields ?? [];
      await print.printToSpreadsheet({ ...file, columns: createColumnDefs(fields, columnOptions ?? {}), chosen, shown });
    } catch (error) {
      services.log.error('A list could not be exported.', error);
      const { message } = error as Error;
      const reason = isCutOff(error) ? 'NOTSENTOFFLINE' : services.translate.hasKey(message) ? message : 'EXPORTNOTAVAILABLE';
      await services.utils.showResultDialog('ERROR', reason, false);
    } finally {
      this.isRunning = false;
    }
  }
}

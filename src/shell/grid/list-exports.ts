/** Gives a list out as a file: what is ticked, else all that it means, in the order and the words of the screen. */
import type { PrintRequest } from '@contract/export.procedures';
import type { BrokerService } from '@core/data/broker.service';
import type { LogService } from '@core/services/log.service';
import type { TranslateService } from '@core/services/translate.service';
import type { ColumnOptions } from '@grid/table/columns';
import { ModelRegistry } from '@models';
import type { UtilsService } from '../utils/utils.service';
import type { GridSettings } from './grid-inputs';
import type { ListChoice } from './list-choice';
import type { ListWork } from './list-work';
import type { PageLoader } from './page-loader';
import type { PrintService } from './print.service';

/**
 * Makes a file of a list by handing a query, not rows, to the print service. `run` first settles
 * whether the table has to print by itself, then counts what is chosen and has the number
 * confirmed, and only then builds the query and loads the print service. `isRunning` spans the
 * time in which the file is made, and failures in that time end in a dialog instead of reaching
 * the caller.
 */
type FileType = PrintRequest['type'];

export interface ExportServices {
  broker: Pick<BrokerService, 'getQuery'>;
  log: Pick<LogService, 'error'>;
  translate: Pick<TranslateService, 'get' | 'hasKey'>;
  utils: UtilsService;
  /** Loaded with the first file. */
  print(): Promise<Pick<PrintService, 'printToMapping' | 'printToSpreadsheet'>>;
}

/** What the element knows of its table. */
export interface Table {
  columnOptions?: ColumnOptions | null;
  doPrintLocal(type: FileType): Promise<void>;
}

export class ListExports {
  isRunning = false;

  constructor(
    private readonly list: GridSettings,
    private readonly services: ExportServices,
    private readonly work: ListWork,
    private readonly choice: ListChoice,
    private readonly loader: PageLoader,
    private readonly table: () => Table,
  ) {}

  /** "export": the data for a later import. "print": what the screen says. */
  async run(mode: 'export' | 'print', type: FileType, filename = this.list.exportFileName): Promise<void> {
    const { collectionName, exportUrl, forceLocal, aggregateOptions } = this.list;
    const { services, choice, loader } = this;
    if (this.isRunning) return;
    // An `exportUrl` is enough even where the registry does not allow the collection; without
    // either, the table prints by itself.
    if (!collectionName || forceLocal || !(exportUrl || ModelRegistry.allowExport(collectionName))) {
      return this.table().doPrintLocal(type);
    }
    // Taken once, so that the count, the question and the file are about the same choice. With
    // `multiple`, three ticked rows mean these three; with none ticked, all are meant.
    const chosen = choice.tickedOrAll();
    const count = await this.work.attempt(() => chosen.count());
    // Zero records and a count that failed both end here, before anybody is asked.
    if (!count || !(await this.work.confirmCount('EXPORT', 'EXPORTALLCONFIRM', count))) return;
    this.isRunning = true;
    try {
      const query = await chosen.query();
      if (!query) return;
      // The columns need more than the cards of the list.
      const { include, order } = services.broker.getQuery(loader.conditions);
      // The choice decides which records come and its own order goes first; the order of the
      // list's conditions only fills in.
      const whole = { where: query.where, subQuery: query.subQuery, include, order: query.order ?? order };
      const file = { collectionName, type, filename };
      const print = await services.print();
      // The await matters: without it `finally` would clear `isRunning` while the file is still
      // being made, and a rejection would pass by the catch.
      if (mode === 'export' || exportUrl) return await print.printToMapping({ ...file, exportUrl, query: whole });
      const { printColumns } = await import('./print.service');
      const columns = await printColumns(collectionName, this.table().columnOptions ?? {});
      const { sorts, search = null, filters } = loader.conditions;
      // `aggregateOptions` gets 0 and 0 as its first arguments, as in the loader's `readRows`,
      // which also reads all rows.
      await print.printToSpreadsheet({
        ...{ ...file, columns, query: whole },
        ...(aggregateOptions && { aggregateOptions: aggregateOptions(0, 0, sorts, search, filters) }),
      });
    } catch (error) {
      services.log.error('A list could not be exported.', error);
      const { message } = error as Error;
      // A message that is a known translation key is shown as it is; other errors get the general
      // text, and their details are in the log.
      await services.utils.showResultDialog('ERROR', services.translate.hasKey(message) ? message : 'EXPORTNOTAVAILABLE', false);
    } finally {
      this.isRunning = false;
    }
  }
}

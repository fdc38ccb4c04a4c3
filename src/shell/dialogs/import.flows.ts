/** Imports records from a spreadsheet and names the rows that were refused. */
import { EventEmitter, Injectable, inject } from '@angular/core';
import type { ImportRowError } from '@contract/wire';
import { JobFailed } from '@core/data/long-running-jobs';
import { LogService } from '@core/services/log.service';
import { PromiseService } from '@core/services/promise.service';
import { TranslateService } from '@core/services/translate.service';
import { XlsxService } from '@core/services/xlsx.service';
import { DialogService } from '@core/ui/dialog.service';
import { MappingService, type UploadRequest } from '@forms/exchange/mapping.service';
import { ImportFileForm } from '@models/import-file-form.model';
import type { GridSettings } from '../lists/grid-inputs';
import { OutcomeFlows, serverErrorOf } from '../utils/outcome.flows';
import { UtilsService } from '../utils/utils.service';
import type { FormDialogResult } from './form-dialog-options';

export interface ImportRequest extends Omit<UploadRequest, 'mapping' | 'progress'> {
  progress?: EventEmitter<number>;
  data: UploadRequest['mapping'] & MatchedRows;
  /** The rows are given as records, whose columns the user has already matched. */
  isJSON?: boolean;
}

interface MatchedRows {
  headersMatched?: { matched_key: string }[];
  validData?: Record<string, unknown>[];
}

@Injectable({ providedIn: 'root' })
export class ImportFlows {
  private readonly utils = inject(UtilsService);
  /** Loaded together with this code: when an upload fails, the network is often gone, and no more code could be loaded to say so. */
  private readonly outcome = inject(OutcomeFlows);
  private readonly mapping = inject(MappingService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly log = inject(LogService);
  private readonly xlsx = inject(XlsxService);
  private readonly promise = inject(PromiseService);

  /** Asks for a file. `suffix` chooses the text that explains which columns it needs. */
  async showImportFileForm(
    type: string,
    suffix = '',
    extensions?: string[],
  ): Promise<FormDialogResult<{ document?: File }> | null | undefined> {
    const own: Record<string, object> = {
      info: { value: this.translate.get(`MAPPINGINFO${suffix}`) },
      document: extensions?.length ? { extensions } : {},
    };
    const answer = await this.utils.showFormDynamic({
      data: { context: 'admin', type },
      options: {
        collectionName: ImportFileForm,
        title: 'IMPORT',
        saveText: 'IMPORT',
        height: 'medium',
        slidesTransform: (pages: { items: { name: string }[] }[]) =>
          pages.map((page) => ({ ...page, items: page.items.map((item) => ({ ...item, ...own[item.name] })) })),
      },
    });
    return answer as FormDialogResult<{ document?: File }> | null | undefined;
  }

  /** Asks for a spreadsheet, and imports it into the list's collection. */
  async importIntoList({ collectionName: name, importUrl }: Pick<GridSettings, 'collectionName' | 'importUrl'>): Promise<void> {
    const collectionName = name ?? '';
    // Some collections have a text that explains the columns. The rows of datasets come by an address of their own.
    const suffix = importUrl ? 'ROWS' : collectionName.toUpperCase();
    const isKnown = this.translate.hasKey(`MAPPINGINFO${suffix}`);
    const document = (await this.showImportFileForm(collectionName, isKnown ? suffix : ''))?.data?.document;
    if (!document) return;
    const target = importUrl ? { collectionName: importUrl, doNotSuffixUrl: true } : { collectionName };
    await this.afterImport({ data: { document }, ...target });
  }

  /** Imports a file. Answers true when it was accepted, even if single rows were refused. */
  async afterImport({ data: given, isJSON, progress, ...target }: ImportRequest): Promise<boolean> {
    const data = isJSON ? { document: this.fileOf(given) } : given;
    const progressEvent = progress ?? new EventEmitter<number>();
    let errors: string | ImportRowError[] | undefined;
    let total: number;
    try {
      total = await this.mapping.getTotal(data);
      if (!total) throw new Error('SHEETEMPTY');
      const toast = await this.dialog.createToast({
        message: 'IMPORT',
        position: 'top',
        progressEvent,
        showBackdrop: true,
        closable: false,
      });
      try {
        errors = await this.mapping.upload({ ...target, mapping: data, progress: progressEvent });
      } finally {
        await toast.dismiss();
        // The toast is drawn for the last time before the caller draws the imported records, as both together take long.
        await this.promise.wait(0);
      }
    } catch (error) {
      this.log.error('A sheet was not taken in.', error);
      await this.showRefusal(error);
      return false;
    }
    if (typeof errors === 'string') await this.showList(errors);
    const isStored = typeof errors === 'string' || !errors?.length || isAnyStored(errors, total);
    if (errors?.length && typeof errors !== 'string')
      await this.showMappingErrors(errors, isStored ? 'IMPORTPARTLY' : 'IMPORTNOTHING');
    // Nobody has written to them.
    if (isStored && target.collectionName === 'user') await this.outcome.showResultDialog('IMPORT', 'IMPORTPEOPLE', true);
    return isStored;
  }

  /** Tells why the whole file was refused. The server answers such a request with a text. */
  private async showRefusal(error: unknown): Promise<void> {
    if (typeof error === 'string') {
      if (error.endsWith('.csv')) return this.showList(error);
      const answer = { error: parsed(error) };
      const { name, errors } = serverErrorOf(answer);
      if (errors?.length) return this.showMappingErrors(errors as ImportRowError[]);
      if (name) return this.outcome.showGenericError(answer);
    }
    const { message } = error as Error;
    const isTold = error instanceof JobFailed ? message : this.translate.hasKey(message);
    await this.outcome.showResultDialog('ERROR', isTold ? [this.translate.get(message)] : 'MAPPINGNOTAVAILABLE', false);
  }

  /** Gives a link to the file with the refused rows. */
  private async showList(link: string): Promise<void> {
    await this.outcome.showResultDialog('ERROR', [this.translate.get('ERRORMAPPINGLINK', { link })], false);
  }

  private fileOf({ headersMatched = [], validData = [] }: MatchedRows): File {
    const names = headersMatched.map(({ matched_key }) => matched_key);
    return new File([this.xlsx.JSONToCsv(names, validData)], 'filename.csv', { type: 'text/csv' });
  }

  /** Lists the refused rows by the row numbers of the spreadsheet. `outcome` is the key of what is said of the others. */
  async showMappingErrors(errors: readonly ImportRowError[], outcome?: 'IMPORTPARTLY' | 'IMPORTNOTHING'): Promise<void> {
    const lines = errors
      .toSorted((a, b) => (a.row_number ?? 0) - (b.row_number ?? 0))
      .flatMap(({ row_number, message = '', data }) =>
        `${row_number ? `L${row_number}: ` : ''}${this.translate.get(message, data)}`.split(';'),
      );
    const all = outcome ? [this.translate.get(outcome), ...lines] : lines;
    await this.outcome.showResultDialog(outcome === 'IMPORTPARTLY' ? 'IMPORT' : 'ERROR', all, false);
  }
}

/** False when the sheet lacks a column, or when each of its rows was refused. The first row holds the names of the columns. */
function isAnyStored(errors: readonly ImportRowError[], total: number): boolean {
  const isWhole = errors.some(({ message }) => message === 'IMPORTNOCOLUMN' || message === 'IMPORTNOCOLUMNS');
  const refused = new Set(errors.flatMap(({ row_number = 1 }) => (row_number > 1 ? row_number : [])));
  return !isWhole && refused.size < total;
}

function parsed(text: string): { error?: object } | undefined {
  try {
    return JSON.parse(text) as { error?: object };
  } catch {
    return undefined;
  }
}

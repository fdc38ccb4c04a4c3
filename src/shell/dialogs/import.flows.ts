/** Takes in records from a spreadsheet, and names the rows that were refused. */
import { EventEmitter, Injectable, inject } from '@angular/core';
import type { ImportRowError } from '@contract/wire';
import { JobFailed } from '@core/data/long-running-jobs';
import { LogService } from '@core/services/log.service';
import { PromiseService } from '@core/services/promise.service';
import { TranslateService } from '@core/services/translate.service';
import { XlsxService } from '@core/services/xlsx.service';
import { DialogService } from '@core/ui/dialog.service';
import { escapeMarkup } from '@design-system/foundation/helpers/markup';
import { MappingService, type UploadRequest } from '@forms/exchange/mapping.service';
import { ImportFileForm } from '@models/import-file-form.model';
import type { GridSettings } from '../grid/grid-inputs';
import { OutcomeFlows, serverErrorOf } from '../utils/outcome.flows';
import { UtilsService } from '../utils/utils.service';
import type { FormDialogResult } from './form-dialog-options';

export interface ImportRequest extends Omit<UploadRequest, 'mapping' | 'progress'> {
  progress?: EventEmitter<number>;
  data: UploadRequest['mapping'] & MatchedRows;
  /** The rows come as records whose members were matched to columns before. */
  isJSON?: boolean;
}

interface MatchedRows {
  headersMatched?: { matched_key: string }[];
  validData?: Record<string, unknown>[];
}

@Injectable({ providedIn: 'root' })
export class ImportFlows {
  private readonly utils = inject(UtilsService);
  /** At hand: a file that does not arrive often means that nothing more can be loaded. */
  private readonly outcome = inject(OutcomeFlows);
  private readonly mapping = inject(MappingService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly log = inject(LogService);
  private readonly xlsx = inject(XlsxService);
  private readonly promise = inject(PromiseService);

  /** `suffix` chooses the text that says what the file must hold. */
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

  /** Asks for a sheet, and shows its records in the list as soon as they are there. */
  async importIntoList(list: Pick<GridSettings, 'collectionName' | 'importUrl'> & { refresh(): unknown }): Promise<void> {
    const { collectionName: name, importUrl } = list;
    const collectionName = name ?? '';
    // Of some it is known what their sheets must hold.
    const suffix = collectionName.toUpperCase();
    const isKnown = this.translate.hasKey(`MAPPINGINFO${suffix}`);
    const document = (await this.showImportFileForm(collectionName, isKnown ? suffix : ''))?.data?.document;
    if (!document) return;
    const target = importUrl ? { collectionName: importUrl, doNotSuffixUrl: true } : { collectionName };
    if (await this.afterImport({ data: { document }, ...target })) await list.refresh();
  }

  /** True when the file was taken in, whatever became of single rows. */
  async afterImport({ data: given, isJSON, progress, ...target }: ImportRequest): Promise<boolean> {
    const data = isJSON ? { document: this.fileOf(given) } : given;
    const progressEvent = progress ?? new EventEmitter<number>();
    let errors: string | ImportRowError[] | undefined;
    try {
      if (!(await this.mapping.getTotal(data))) throw new Error('SHEETEMPTY');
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
        // Whoever draws what has come does so after the last frame of the toast, not within it.
        await this.promise.wait(0);
      }
    } catch (error) {
      this.log.error('A sheet was not taken in.', error);
      await this.showRefusal(error);
      return false;
    }
    if (typeof errors === 'string') await this.showList(errors);
    else if (errors?.length) await this.showMappingErrors(errors, true);
    return true;
  }

  /** Of the whole file. The server answers such a request with a text. */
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
    await this.outcome.showResultDialog('ERROR', isTold ? escapeMarkup(message) : 'MAPPINGNOTAVAILABLE', false);
  }

  /** The refused rows lie in a file. */
  private async showList(link: string): Promise<void> {
    const text = this.translate.get('ERRORMAPPINGLINK', { link: escapeMarkup(link) });
    await this.outcome.showResultDialog('ERROR', text, false);
  }

  private fileOf({ headersMatched = [], validData = [] }: MatchedRows): File {
    const names = headersMatched.map(({ matched_key }) => matched_key);
    return new File([this.xlsx.JSONToCsv(names, validData)], 'filename.csv', { type: 'text/csv' });
  }

  /** By the numbers that the spreadsheet program shows. `isPartly`: all other rows are stored. */
  async showMappingErrors(errors: readonly ImportRowError[], isPartly = false): Promise<void> {
    const lines = errors
      .toSorted((a, b) => (a.row_number ?? 0) - (b.row_number ?? 0))
      .map(({ row_number, message = '', data }) => {
        const text = this.translate.get(message, data).split(';').map(escapeMarkup).join('<br/>');
        return row_number ? `L${row_number}: ${text}` : text;
      });
    const all = isPartly ? [this.translate.get('IMPORTPARTLY'), ...lines] : lines;
    await this.outcome.showResultDialog(isPartly ? 'IMPORT' : 'ERROR', all.join('<br/>'), false);
  }
}

function parsed(text: string): { error?: object } | undefined {
  try {
    return JSON.parse(text) as { error?: object };
  } catch {
    return undefined;
  }
}

/** Imports and exports datasets: whole ones from a spreadsheet, and their fields from a workbook or a PDF. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CustomModelsService, datasetFiles } from '@core/services/custom-models.service';
import { LogService } from '@core/services/log.service';
import { PromiseService } from '@core/services/promise.service';
import { TranslateService } from '@core/services/translate.service';
import { XlsxService } from '@core/services/xlsx.service';
import { DialogService } from '@core/ui/dialog.service';
import { mapTexts } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { asWritten } from '@helpers/texts';
import type { CustomModel } from '@models/custom-model.model';
import type { FormSlide } from '@models/form-definition/definition';
import { OutcomeFlows } from '@shell/utils/outcome.flows';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { PLACE, appearanceOf, fieldsOfSheet, placesOf, withKeysOf } from './sheet-fields';

/**
 * One pause before each try of discard, so the length of the list is also the number of tries. The
 * leading 0 makes the first try immediate; the pauses before the fifth add up to 372,000.
 */
const DISCARD_PAUSES = [0, 2000, 10_000, 60_000, 300_000];

@Injectable({ providedIn: 'root' })
export class DatasetExchange {
  private readonly utils = inject(UtilsService);
  private readonly outcome = inject(OutcomeFlows);
  private readonly datasets = inject(CustomModelsService);
  private readonly broker = inject(BrokerService);
  private readonly xlsx = inject(XlsxService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly log = inject(LogService);
  private readonly promise = inject(PromiseService);

  /**
   * Fills a new dataset from a spreadsheet: its columns become the fields, its rows are imported. If that fails, the dataset is deleted.
   */
  async fillFromSheet(dataset: CustomModel, file: File): Promise<CustomModel | null> {
    // Stays null both when takeIn answers null and when it throws, so the finally block needs only
    // this one check for either case.
    let filled: CustomModel | null = null;
    try {
      return (filled = await this.takeIn(dataset, file));
    } finally {
      // Not awaited: the caller gets its answer at once, while the deletion may go on through
      // several pauses.
      if (!filled) void this.discard(dataset);
    }
  }

  /**
   * Answers the dataset with its new fields, or null as soon as one step fails. Each null makes
   * fillFromSheet delete the dataset.
   */
  private async takeIn(dataset: CustomModel, file: File): Promise<CustomModel | null> {
    const rows = await this.attempt(() => this.xlsx.read(file));
    const fields = rows ? await fieldsOfSheet(rows) : [];
    if (!rows || !fields.length) {
      // Without rows, attempt has already shown why the file could not be read. Only a sheet that
      // was read but gave no fields still needs a message.
      if (rows) await this.outcome.showResultDialog('ERROR', 'SHEETEMPTY', false);
      return null;
    }
    const filled = {
      ...dataset,
      slides: [{ title: this.translate.get('GENERAL'), items: fields }],
      appearance: appearanceOf(fields, !!rows[0]?.includes(PLACE)),
    };
    // Answers true of its own accord, so that undefined from attempt can only mean that saving
    // failed.
    const isSaved = await this.attempt(async () => {
      await this.datasets.update(filled);
      return true;
    });
    if (!isSaved) return null;
    // The first row holds the headings, so a sheet with one row has nothing to import and the
    // dataset is kept with its fields alone. From two rows on, a failed import gives null,
    // although the fields are already saved.
    return rows.length < 2 || (await this.importRows(filled, file)) ? filled : null;
  }

  importRows(dataset: CustomModel, document: File): Promise<boolean> {
    return this.utils.afterImport({ data: { document }, collectionName: datasetFiles(dataset).importUrl, doNotSuffixUrl: true });
  }

  async exportFields(dataset: CustomModel): Promise<void> {
    await this.attempt(async () => {
      const { title = '', slides = [] } = await this.asStored(dataset);
      const { convertMissionForExcelExport } = await import('@forms/exchange/form-workbook');
      await this.xlsx.write(convertMissionForExcelExport(mapTexts(slides, asWritten)), translateStoredText(title));
    });
  }

  /** Replaces the fields of a dataset by those of an exported workbook or of a PDF. Null if nothing was changed. */
  async importFields(known: CustomModel): Promise<CustomModel | null> {
    const answer = await this.utils.showImportFileForm('custommodels', 'FIELDS', ['xlsx', 'xls', 'pdf']);
    const file = answer?.data?.document;
    if (!file) return null;
    const dataset = await this.attempt(() => this.asStored(known));
    // Reading the stored dataset and reading the file are separate attempts. Whichever fails has
    // shown its own message, so the null below needs none.
    const slides = dataset && (await this.attempt(() => this.readFields(file, dataset.slides ?? [])));
    if (!slides) return null;
    const fields = slides.flatMap(({ items }) => items);
    // Fields are compared by name, not by title: one that only got a new title in the file does
    // not count as gone.
    const gone = (dataset.slides ?? [])
      .flatMap(({ items }) => items)
      .filter(({ name }) => !fields.some((one) => one.name === name));
    const names = gone.map(({ title, name }) => asWritten(title || name)).join(', ');
    // If no field is lost, this is an empty string and the message consists of the question alone.
    const warning = names && `${this.translate.get('FIELDSNOTINFILE', { names })} `;
    const message = [warning + this.translate.get('REPLACEFIELDSCONFIRM', { smart_count: fields.length })];
    if (!(await this.dialog.confirm({ header: 'IMPORTFIELDS', message, cssClass: 'danger' }))) return null;
    const titles = [dataset.appearance?.title ?? []].flat();
    // One surviving title field is enough to keep the appearance. With the titles a and b and a
    // file that has only b and c, it stays as it is; with only c and d, the places are worked out
    // anew from the fields of the file.
    const isTitled = fields.some(({ name }) => titles.includes(name));
    const appearance = { ...dataset.appearance, ...placesOf(fields) };
    const saved = await this.attempt(() => this.datasets.update({ _id: dataset._id, slides, ...(!isTitled && { appearance }) }));
    return saved ? { ...dataset, ...saved } : null;
  }

  /** Others may have changed its fields since the page was opened. */
  private async asStored(known: CustomModel): Promise<CustomModel> {
    // What is stored wins over what the page knows; properties missing from the answer keep their
    // known value.
    return { ...known, ...(await firstValueFrom(this.broker.getById<CustomModel>('custommodels', known._id, ['*']))) };
  }

  /**
   * Throws text keys as messages, which attempt then shows as translated texts. It therefore has
   * to be called inside attempt.
   */
  private async readFields(file: File, before: FormSlide[]): Promise<FormSlide[] | undefined> {
    if (/\.pdf$/i.test(file.name)) {
      const { convertPDFToFormFields } = await import('@forms/exchange/pdf-form');
      return convertPDFToFormFields(file).catch((error: unknown) => {
        throw new Error('PDFUNREADABLE', { cause: error });
      });
    }
    const { convertFormAndConditions, keepWhatSheetsLack } = await import('@forms/exchange/form-workbook');
    const { slides, errors } = convertFormAndConditions(await this.xlsx.readSheets(file));
    if (!slides.some(({ items }) => items.length)) throw new Error('NOFIELDSINFILE');
    // Conditions that could not be converted are only reported. The fields are still returned, and
    // the user can decline them in the question that follows.
    if (errors.length) {
      const reason = this.translate.get('CONVERTCONDITIONERROR');
      const lines = errors.map((line) => line.replace('CONVERTCONDITIONERROR', reason));
      await this.outcome.showResultDialog('ERROR', lines, false);
    }
    return withKeysOf(before, keepWhatSheetsLack(slides, mapTexts(before, asWritten)));
  }

  /** Deletes a dataset that was imported only in part. Tries again after a while, because the network may have failed. */
  private async discard({ _id }: CustomModel): Promise<void> {
    // Ends at the first try in which both deletions succeed. After the last failure it ends
    // quietly, having logged each error, so the call without await leaves no unhandled rejection.
    for (const pause of DISCARD_PAUSES) {
      await this.promise.wait(pause);
      try {
        // The dataset first: without it the backend accepts no further rows.
        await firstValueFrom(this.broker.delete('custommodels', _id));
        await firstValueFrom(this.broker.deleteAll('custommodelinstances', { where: { custommodelRef: _id } }));
        return;
      } catch (error) {
        this.log.error('Something of a sheet that did not arrive may be left.', error);
      }
    }
  }

  /**
   * Runs the work through whileLoading and turns a failure into a dialog and undefined. Callers
   * have to check for undefined and must not show the error again.
   */
  private async attempt<Answer>(act: () => Promise<Answer>): Promise<Answer | undefined> {
    try {
      return await this.utils.whileLoading(act);
    } catch (error) {
      this.log.error('A file of a dataset could not be used.', error);
      const { message } = error as Error;
      // A message that is a text key, such as NOFIELDSINFILE, is shown as it is; other errors get
      // the generic dialog.
      if (this.translate.hasKey(message)) await this.outcome.showResultDialog('ERROR', message, false);
      else await this.outcome.showGenericError(error);
      return undefined;
    }
  }
}

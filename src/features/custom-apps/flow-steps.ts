/** What each kind of step does: it gets the value of the step before and returns one for the next. Returning nothing ends the steps. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { mergeQueryBuilderFilters } from '@core/data/advanced-filters';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { labelled } from '@helpers/format';
import { newObjectId } from '@helpers/ids';
import { deepCopy } from '@helpers/objects';
import { sameCodes } from '@helpers/product-codes';
import { getSlideFields } from '@helpers/conditions/field-value';
import { scanBarcode } from '@design-system/foundation/overlays/media-viewers';
import { type FormField, ModelRegistry } from '@models';
import type { CustomActionConfig } from '@models/custom-action-config.model';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { AppPages } from './app-pages';
import type { FlowOutput } from './flow-graph';
import {
  type FlowRecord,
  type FlowValue,
  type ValueSource,
  askedFor,
  convertEntityToNewModel,
  counterpartOf,
  isRecord,
  withInput,
} from './flow-values';
import { PageDialogs } from './page-dialogs';

export interface StepInput {
  id: string;
  config: CustomActionConfig;
  value: FlowValue;
  /** Whether the step is tried in the picture of a phone. */
  isDevice: boolean;
}

export interface StepResult {
  value: FlowValue;
  /** The output whose step follows; the first one if left out. */
  output?: FlowOutput;
  /** The id of an earlier step with which the steps go on. */
  backTo?: string;
}

export interface FlowStep {
  run(input: StepInput): Promise<StepResult | undefined>;
  /** Whether the user can stop at this step. Only then may the steps come back to it, because they would never end otherwise. */
  canBeLeft?(config: CustomActionConfig): boolean;
}

const OF_ROW = ['_id', '_acl', 'custommodelRef', '_tenantRef', '_ect', '_lmt'];

@Injectable({ providedIn: 'root' })
export class FlowSteps {
  private readonly broker = inject(BrokerService);
  private readonly network = inject(NetworkService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);
  private readonly forms = inject(FormThenSave);
  private readonly pages = inject(AppPages);
  private readonly pageDialogs = inject(PageDialogs);

  readonly table: Partial<Record<string, FlowStep>> = {
    openform: { run: (input) => this.openForm(input), canBeLeft: ({ readonly }) => !readonly },
    openactionsheet: { run: (input) => this.openActionSheet(input), canBeLeft: () => true },
    openmodal: { run: (input) => this.openModal(input) },
    openalert: { run: (input) => this.openAlert(input) },
    openscan: { run: (input) => this.openScan(input), canBeLeft: () => true },
    openconfirm: { run: (input) => this.openConfirm(input), canBeLeft: () => true },
    fetchdata: { run: (input) => this.fetchData(input) },
    savetodb: { run: (input) => this.saveToDb(input) },
  };

  private async openForm({ id, config, value, isDevice }: StepInput): Promise<StepResult | undefined> {
    const { formRef, title, saveText, readonly, showSaveAsFooter } = config;
    const form = formRef ? await this.utils.whileLoading(() => this.pages.formOf(formRef)) : undefined;
    if (!form?.slides?.length)
      return this.tell(formRef && !form && this.network.isOffline() ? 'NOTSENTOFFLINE' : 'APPPARTMISSING');
    const isBack = value.form?.step === id;
    const fields = getSlideFields<FormField>(form.slides);
    const start = isBack ? value.form?.answers : inFieldsOf(fields, value);
    const answer = await this.utils.showFormDynamic({
      data: isRecord(start) ? start : {},
      options: {
        slides: form.slides,
        title,
        saveText,
        readonly,
        showSaveAsFooter,
        showSaveAsAdvancedFooter: false,
        noTenant: true,
        isUnsaved: isBack,
      },
      isDevice,
    });
    // A form to read can only be closed.
    if (!answer?.data) return readonly ? { value } : undefined;
    const input = answer.data as FlowRecord;
    const { selectedDescription } = (form as { datasetfields?: { selectedDescription?: { name?: string } } }).datasetfields ?? {};
    // The next steps also get the earlier fields of the value that this form does not contain.
    const others = (value.source?.fields ?? []).filter((field) => !counterpartOf(field, fields));
    const source = { fields: [...fields, ...others], dataset: selectedDescription?.name };
    // The changes of earlier forms are not saved yet, either.
    const before = value.before ?? (isRecord(start) ? deepCopy(start) : undefined);
    return { value: { input, source, form: { step: id, answers: input }, before, rowId: isBack ? value.rowId : undefined } };
  }

  private async openActionSheet({ config, isDevice }: StepInput): Promise<StepResult | undefined> {
    let chosen: string | undefined;
    const buttons = (config.values ?? []).map((text) => ({ text, handler: () => void (chosen = text) }));
    await this.dialog.actionsheet({ heading: this.text(config.title) || 'SELECT', buttons, isDevice });
    return chosen === undefined ? undefined : { value: { input: chosen } };
  }

  private async openModal({ config, value, isDevice }: StepInput): Promise<StepResult | undefined> {
    const page = config.pageRef ? this.pages.findModal(config.pageRef) : undefined;
    if (!page) return this.tell('APPPARTMISSING');
    await this.pageDialogs.open(page, isDevice);
    return { value };
  }

  private async openAlert({ config, value, isDevice }: StepInput): Promise<StepResult> {
    await this.dialog.alert(config.title || 'ALERT', this.message(config, value), config.icon, null, null, isDevice);
    return { value };
  }

  private async openScan({ isDevice }: StepInput): Promise<StepResult | undefined> {
    const input = await scanBarcode(isDevice);
    return input ? { value: { input } } : undefined;
  }

  private async openConfirm({ config, value, isDevice }: StepInput): Promise<StepResult | undefined> {
    const { title, icon } = config;
    const answer = await this.dialog.confirm({
      header: title || 'CONFIRM',
      message: this.message(config, value),
      icon,
      isDevice,
    });
    return answer === null ? undefined : { value, output: answer ? 'output_1' : 'output_2' };
  }

  /** Passes on the first record that fits the conditions. */
  private async fetchData({ config, value }: StepInput): Promise<StepResult | undefined> {
    const { customModel, query } = config;
    if (!customModel?.name || !query) return this.tell('APPPARTMISSING');
    const { name } = customModel;
    const { advancedFilters = [], advandedFiltersOperators: operators, sorts } = query as SortsAndFilters;
    // A code that was scanned may be stored in its other writing.
    for (const input of typeof value.input === 'string' ? sameCodes(value.input) : [value.input]) {
      const asked = mergeQueryBuilderFilters(askedFor(advancedFilters, { input }), operators);
      // Conditions that compare a number with something that is no number find nothing, so they are left out.
      const queryBuilderFilters = asked.filter((group) => !group.some((condition) => Number.isNaN(condition.value)));
      if (asked.length && !queryBuilderFilters.length) break;
      const search = { collectionName: name, queryBuilderFilters, sorts, limit: 1, noCount: true, orNone: true } as const;
      const [record] = await this.utils.whileLoading(() => firstValueFrom(this.broker.getAll(search)));
      if (record) return { value: { input: record, source: sourceOf(name) } };
    }
    return this.tellMissing(value.input);
  }

  /** Offline the record may exist, and only be missing on this device. */
  private async tellMissing(wanted?: unknown): Promise<undefined> {
    const found = typeof wanted === 'string' ? labelled(this.text('NORESULTS'), wanted) : 'NORESULTS';
    await this.tell(this.network.isOffline() ? 'NOTSENTOFFLINE' : found, 'search');
  }

  private async tell(message: string, icon = 'error'): Promise<undefined> {
    await this.dialog.createToast({ message, icon, showCloseButton: false });
  }

  private async saveToDb({ config, value, isDevice }: StepInput): Promise<StepResult | undefined> {
    const { customModel, forceCreate } = config;
    if (!customModel?.name) return this.tell('APPPARTMISSING');
    if (!isRecord(value.input)) return undefined;
    const { name } = customModel;
    const model = ModelRegistry.getModelByCollectionName(name);
    // Steps only save rows of the tenant's own datasets: users who tap a tile may have more rights than the tile's author.
    if (!model?.isCustom) return this.tell('APPPARTMISSING');
    const record = rowFor(value, sourceOf(name));
    const { _id: known } = value.input;
    const isKnown = !forceCreate && value.input['custommodelRef'] === model._id && typeof known === 'string';
    // If the answer of the backend got lost and the user saves again, the same id makes sure that there is one row only.
    const _id = isKnown ? known : (value.rowId ?? newObjectId());
    const { before } = value;
    try {
      const saved = await this.utils.whileLoading(() =>
        firstValueFrom<object>(
          isKnown && before?.['_id'] === known
            ? this.broker.change(name, record, before as EntityBase)
            : this.broker.upsert(name, { ...record, _id }, null, false, !isKnown),
        ),
      );
      return { value: { input: saved, source: sourceOf(name) } };
    } catch (error) {
      await this.forms.tellNotSaved(error, isDevice);
      return value.form && { value: { ...value, rowId: isKnown ? undefined : _id }, backTo: value.form.step };
    }
  }

  private message({ text }: CustomActionConfig, value: FlowValue): string | null {
    return text ? withInput(this.text(text), value) : null;
  }

  private text(text?: string): string {
    return text ? this.translate.get(text) : '';
  }
}

/** The fields of a row of a dataset; nothing for other records. */
export function sourceOfRow(row: Partial<EntityBase> | undefined): ValueSource | undefined {
  const ref = row?.['custommodelRef'];
  const model = ref ? [...ModelRegistry._models.values()].find(({ _id }) => _id === ref) : undefined;
  return model && sourceOf(model.className);
}

function sourceOf(dataset: string): ValueSource {
  const { formFields = [], appearance } = ModelRegistry.getModelByCollectionName(dataset) ?? {};
  return { fields: formFields, dataset, appearance: appearance as ValueSource['appearance'] };
}

/** The values of the row that is saved, without id, rights and times, which belong to the record itself. */
function rowFor({ input, source }: FlowValue, target: ValueSource): FlowRecord {
  const record = input as FlowRecord;
  const converted = convertEntityToNewModel(source?.fields ?? target.fields, target.fields, record);
  if (source && source.dataset !== target.dataset) return converted;
  // Answers whose questions have no field in the dataset keep their own names.
  return Object.fromEntries(Object.entries({ ...record, ...converted }).filter(([name]) => !OF_ROW.includes(name)));
}

/** The values with which a form begins: also those that the row has under other names than the form. */
function inFieldsOf(fields: FormField[], { input, source }: FlowValue): unknown {
  return isRecord(input) && source ? { ...input, ...convertEntityToNewModel(source.fields, fields, input) } : input;
}

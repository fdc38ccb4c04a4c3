/**
 * Creates, edits, tags and deletes single records of a list. When a record can't be saved, its form opens again with the
 * entered values.
 */
import type { EntityBase } from '@contract/wire';
import type { BrokerService } from '@core/data/broker.service';
import { entityDisplayTitle } from '@core/data/entity-display-title';
import type { OpenTexts } from '@core/services/stored-texts';
import type { TranslateService } from '@core/services/translate.service';
import { type CustomModel, customModelTitle } from '@design-system/cards/entries/custom-model-entry';
import { type EntityAction, buildActionButton } from '@helpers/actions';
import { type DateInput, addToDate, dateDifference, parseDate, startOfUnit } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { newObjectId } from '@helpers/ids';
import { deepCopy, getAtPath, isDeepEqual, isEmptyValue, setAtPath } from '@helpers/objects';
import { userDisplayName } from '@helpers/text';
import type { CalendarMove } from '@grid/state/grid-types';
import { ModelRegistry } from '@models';
import { hasTextId } from '@models/registry/collection-names';
import { firstValueFrom } from 'rxjs';
import type { FormDialogAction, FormDialogResult, FormDynamicDialogOptions } from '../dialogs/form-dialog-options';
import type { FormThenSave } from '../dialogs/form-then-save';
import type { UtilsService } from '../utils/utils.service';
import type { GridSettings, Row } from './grid-inputs';
import type { ListWork } from './list-work';

type Action = EntityAction<Row>;

/** The list to which the records belong. */
export interface RecordList extends GridSettings {
  /** The dataset whose rows are listed. */
  customModel?: { isCustom?: boolean };
  getById(id: string): Row;
  insert(item: Row, forward?: unknown, atEnd?: boolean): void;
  update(item: Row): void;
  remove(item: Row): void;
  clearSelection(isSilent?: boolean): void;
  /** Called when records were changed, as their tags may be new. */
  updateModelAndTags(): Promise<void>;
}

export interface RecordServices {
  broker: Pick<BrokerService, 'change' | 'delete' | 'upsert'>;
  forms: Pick<FormThenSave, 'open'>;
  /** What a translated record says, as its author has written it. */
  openTexts(record: object): Promise<OpenTexts<string>>;
  translate: Pick<TranslateService, 'get'>;
  utils: UtilsService;
}

export class RecordForms {
  /** Of translated records that were opened to be edited, by their ids. */
  private readonly texts = new Map<string, OpenTexts<string>>();

  constructor(
    private readonly list: RecordList,
    private readonly services: RecordServices,
    private readonly work: ListWork,
  ) {}

  /** The actions on each row: those of the page and those of the list. */
  get actions(): Action[] {
    const { secondaryActions, editable, disableEdit, taggable, readonly, allowDelete, deleteText } = this.list;
    const own: Action[] = [
      {
        text: 'ZUVEXAEDIT',
        icon: 'edit',
        isVisible: (item) => this.list.allowEditFn?.(item) ?? true,
        handler: (item) => this.onEdit(item),
      },
      { text: 'TAGS', icon: 'tag', handler: (item) => this.onTagEditSingle(item) },
      {
        text: deleteText ?? 'DELETE',
        icon: 'delete',
        cssClass: 'danger',
        isVisible: (item) => this.list.allowDeleteFn?.(item) ?? true,
        handler: (item) => this.onDelete(item),
      },
    ];
    const mayChange = !!editable && !readonly;
    const isOffered = [mayChange && !disableEdit, mayChange && !!taggable, mayChange && allowDelete !== false];
    return [...(secondaryActions ?? []), ...own.filter((_, index) => isOffered[index])];
  }

  /** Opens the form of a new record. The record is not saved here, unless the form saves it while the user types. */
  async onCreateShowModal(
    event?: Event,
    data: Row = {},
    titleKey?: string,
    atEnd = false,
  ): Promise<FormDialogResult | undefined> {
    const { form, collection } = this.creation(data, titleKey);
    if (this.list.createFn) return (await this.list.createFn(form.data, event, this.list)) as FormDialogResult;
    return (await this.services.utils.showFormDynamic(this.withAutosave(form, true, collection, atEnd))) ?? undefined;
  }

  /** Opens the form of a new record, saves the record and answers it. */
  async onCreate(event?: Event, data: Row = {}, titleKey?: string, atEnd = false): Promise<Row> {
    const { form, collection } = this.creation(data, titleKey);
    if (this.list.createFn) {
      const created = (await this.list.createFn(form.data, event, this.list)) as FormDialogResult | undefined;
      return this.list.overrideCreateFn || !created ? created : this.afterUpsert(created, true, collection, atEnd, data);
    }
    // The id is set before the first try, so that a second one creates no second record.
    const _id = (form.data as Row)?._id ?? newObjectId();
    const idOf = (entered: Row) => (hasTextId(collection) && entered._id) || _id;
    const save = (entered: Row) => this.save({ ...entered, _id: idOf(entered) }, true, collection, atEnd, form.data);
    return this.services.forms.open(this.withAutosave(form, true, collection, atEnd), save);
  }

  async onEdit(item: Row, titleKey = 'ZUVEXAEDIT'): Promise<Row> {
    const start = (await this.list.beforeUpsertFn?.(item)) ?? item;
    const collection = this.collectionFor('edit', start);
    const shown = await this.withTexts(start);
    if (!shown) return undefined;
    const form = this.formOf(collection, deepCopy(shown), titleKey);
    form.options = { ...form.options, showTabs: this.list.showFormEditTabs !== false, readonly: false };
    return this.services.forms.open(this.withAutosave(form, false, collection, false, item), (data: Row) =>
      this.save({ ...data, _id: start._id }, false, collection, false, start, item),
    );
  }

  /** Shows a record. Where the list allows it, the user can change it there. */
  async onShowReadOnly(item: Row, title?: string, isQuickView = false): Promise<void> {
    const {
      formReadonlyTitle,
      formReadonlyTitleField,
      heading,
      editable,
      disableEdit,
      modalHost,
      formModalCssClass,
      modalClass,
    } = this.list;
    // Editing has to begin with the same record as in the form for editing.
    const start = (isQuickView && (await this.list.beforeUpsertFn?.(item))) || item;
    const mayEdit = !!editable && !disableEdit && (this.list.allowEditFn?.(item) ?? true);
    const shown = mayEdit ? await this.withTexts(start) : start;
    if (!shown) return;
    const { beforeShowReadonlyFormFn: prepare } = this.list;
    const data = prepare ? await prepare(shown) : shown;
    if (!data) return;
    const collection = this.collectionFor('edit', item);
    const form = this.formOf(
      collection,
      data,
      title ?? formReadonlyTitle ?? item[formReadonlyTitleField ?? ''] ?? heading ?? this.titleOf(item, collection),
    );
    form.modalCssClass = isQuickView ? `quickview ${this.list.quickViewClass ?? ''}` : (formModalCssClass ?? modalClass ?? '');
    form.host = modalHost ?? undefined;
    const secondaryActions = isQuickView ? [] : this.actionsIn(item);
    form.options = { ...form.options, readonly: true, editable: mayEdit, showTabs: false, secondaryActions };
    await this.services.forms.open(form, (changed: Row) =>
      this.save({ ...changed, _id: item._id }, false, collection, false, start, item),
    );
  }

  /**
   * Replaces the keys of translated texts by the original texts, which authors can change. In rows of datasets, such keys
   * are choices and stay.
   */
  private async withTexts(record: Row): Promise<Row> {
    if (this.list.customModel?.isCustom || !/^%\S+%$/.test(record.title)) return record;
    return this.work.attempt(async () => {
      const texts = await this.services.openTexts(record);
      this.texts.set(record._id, texts);
      return { ...record, ...texts.shown };
    });
  }

  /** The title of a record. Rows of a dataset are named by the answers that the list shows, people by both names. */
  private titleOf(item: Row, collection: Parameters<typeof entityDisplayTitle>[1]): string {
    const model = this.list.customModel as (CustomModel & { isCustom?: boolean }) | undefined;
    if (!model?.isCustom && item.firstName && item.lastName) return userDisplayName(item);
    return (model && customModelTitle(item, model)) || entityDisplayTitle(item, collection);
  }

  async onDelete(item: Row): Promise<Row> {
    if (!item?._id && !this.list.isLocal) return undefined;
    if (this.list.deleteFn) {
      if (!this.list.preventRemoveOnDelete) this.list.remove(item);
      return this.list.deleteFn(item, this.list);
    }
    if (!(await this.work.confirmDelete(this.list.deleteConfirm, 1, async () => [item._id]))) return undefined;
    return this.work.attempt(async () => {
      await this.list.beforeDeleteFn?.(item);
      if (!this.list.forceLocal) await firstValueFrom(this.services.broker.delete(this.collectionFor('delete', item), item._id));
      this.list.clearSelection(true);
      this.list.remove(item);
      await this.list.afterDeleteFn?.(item);
    });
  }

  /** The stored end moves along with the start. Entries without one get none, although the calendar draws them with a length. */
  async onMove({ item, start }: CalendarMove): Promise<void> {
    const { calendarDateField, calendarDateEndField, suffix = '', calendarDurationField = 'duration' } = this.list;
    if (!calendarDateField) return;
    const endField = getAtPath(item, calendarDurationField + suffix) ? '' : (calendarDateEndField ?? '');
    const [from, until] = [calendarDateField, endField].map((name) => parseDate(getAtPath<DateInput>(item, name + suffix)));
    const dates = {
      [calendarDateField + suffix]: start.toISOString(),
      ...(from && until && { [endField + suffix]: movedAlong(until, from, start).toISOString() }),
    };
    await this.onEditCells(item, dates);
  }

  /**
   * Saves changed cells; `changes` has the new values by their paths. They are shown at once. When the backend refuses them,
   * the old values return and the user is told why.
   */
  async onEditCells(opened: Row, changes: Record<string, unknown>): Promise<void> {
    // Another cell of the row may have been changed since this one was opened.
    const item = this.list.getById(opened._id) ?? opened;
    const changed = deepCopy(item);
    for (const [path, value] of Object.entries(changes)) setAtPath(changed, path, value);
    const collection = this.collectionFor('edit', item);
    Object.assign(changes, await computedIn(changed, item, collection));
    this.list.update(changed);
    if (this.list.forceLocal) return;
    await this.work.attempt(() => this.changeOr(() => this.list.update(deepCopy(item)), collection, changes, item));
  }

  /** Saves changes. After a refusal the old values return at once, and not only when the user has closed the message. */
  private async changeOr(putBack: () => void, collection: string, changes: object, item: Row): Promise<void> {
    try {
      await firstValueFrom(this.services.broker.change(collection, changes, item));
    } catch (error) {
      putBack();
      throw error;
    }
  }

  async onTagEditSingle(item: Row): Promise<void> {
    const { collectionName } = this.list;
    if (!collectionName) return;
    const form = {
      data: { tags: item.tags ?? [] },
      options: { title: 'ZUVEXATAG', height: 'medium' as const, slides: [{ items: [this.tagField('tags', 'tag')] }] },
    };
    const saved = await this.services.forms.open(form, ({ tags }: { tags?: string[] | null }) =>
      this.services.broker.change<Row>(collectionName, { tags: tags ?? [] }, item),
    );
    if (saved) this.list.insert(saved);
  }

  /** Saves the answers of a form and shows the record in the list. After a failure the user is told, and the answer is undefined. */
  async afterUpsert(
    result: { data?: Row } | null | undefined,
    isCreate: boolean,
    collection = this.list.collectionName ?? '',
    atEnd = false,
    source?: Row,
  ): Promise<Row> {
    if (!result?.data) return undefined;
    return this.work.attempt(() => this.save(result.data, isCreate, collection, atEnd, source));
  }

  collectionFor(action: string, data: Row): string {
    return this.list.getCustomCollectionName?.(action, data) ?? this.list.collectionName ?? '';
  }

  tagField(name: string, icon: string, title?: string) {
    const { collectionName } = this.list;
    return {
      type: FormFieldType.autocomplete,
      tag: true,
      allowCustomTag: true,
      multiple: true,
      name,
      icon,
      title,
      collectionName: collectionName ?? undefined,
    };
  }

  /** The actions for an opened record: the same as on its row. "Edit" makes its form editable. */
  private actionsIn(item: Row): FormDialogAction[] {
    return this.actions.flatMap((action) => {
      const { text, icon, fill, isVisible, handler } = buildActionButton(action, item);
      if (action.text === 'ZUVEXAEDIT') return [];
      return {
        text: () => this.services.translate.get(text ?? ''),
        icon: () => icon,
        isVisible: () => isVisible?.() ?? true,
        ...(action.showInFormFooter && {
          showInFormFooter: true,
          color: () => 'app-color',
          fill: () => fill,
          isDisabled: () => false,
        }),
        handler: async () => {
          await handler?.();
          // The dialog closes only when the record was deleted.
          return !!this.list.getById(item._id);
        },
      };
    });
  }

  private creation(data: Row, titleKey = 'CREATE'): { form: FormDynamicDialogOptions; collection: string } {
    const collection = this.collectionFor('create', data);
    const fields = ModelRegistry.getModelByCollectionName(collection)?.formFields ?? [];
    const start = this.list.autogenerateId ? { ...data, _id: newObjectId() } : data;
    const form = this.formOf(collection, this.list.beforeCreateFn?.(start, fields) ?? start, titleKey);
    form.options = { ...form.options, keepValueFields: this.list.keepValueFields };
    return { form, collection };
  }

  private formOf(collectionName: string, data: Row, title?: string): FormDynamicDialogOptions {
    const { slidesTransform, formModalCssClass, editInFullscreen } = this.list;
    return {
      data,
      modalCssClass: formModalCssClass ?? (editInFullscreen ? 'fullscreen' : ''),
      options: { title, collectionName, slidesTransform, noTenant: ModelRegistry.hasNoTenant(collectionName) },
    };
  }

  /** Makes a form save after each pause in typing. A new record has its id from the start, so that it is created once. */
  private withAutosave(
    form: FormDynamicDialogOptions,
    isCreate: boolean,
    collection: string,
    atEnd: boolean,
    source?: Row,
  ): FormDynamicDialogOptions {
    if (!this.list.autosave) return form;
    const _id = (form.data as Row)?._id ?? newObjectId();
    let isNew = isCreate;
    let before = source ?? form.data;
    const autosaveCallback = async (data: Row): Promise<void> => {
      const entered = deepCopy({ ...data, _id });
      if (!(await this.afterUpsert({ data: { ...data, _id } }, isNew, collection, atEnd, before))) return;
      isNew = false;
      before = entered;
    };
    return { ...form, options: { ...form.options, autosave: true, autosaveCallback } };
  }

  /** `source` is the record with which the form began, `stored` the one before it was prepared for the form. */
  private async save(
    entered: Row,
    isCreate: boolean,
    collection: string,
    atEnd: boolean,
    source: Row,
    stored = source,
  ): Promise<Row> {
    const data = this.list.beforeSaveFn ? await this.list.beforeSaveFn(entered, source) : entered;
    if (isEmptyValue(data)) return undefined;
    await this.texts.get(stored?._id)?.close(data);
    if (this.list.forceLocal) {
      this.list.insert(data, undefined, atEnd);
      return data;
    }
    const answer: EntityBase = await this.send(collection, data, isCreate, stored);
    const saved = (await this.list.beforeInsertFn?.(answer, data)) ?? answer;
    const { afterCreateFn, afterUpsertFn } = this.list;
    const latest = await (isCreate && afterCreateFn
      ? afterCreateFn(saved)
      : afterUpsertFn?.(saved, isCreate, { entered, source }));
    this.list.insert(latest || saved, undefined, atEnd);
    void this.list.updateModelAndTags();
    return saved;
  }

  private send(collection: string, data: Row, isCreate: boolean, stored: Row): Promise<EntityBase> {
    const { broker } = this.services;
    return firstValueFrom(
      isCreate ? broker.upsert<Row>(collection, data, undefined, false, true) : broker.change<Row>(collection, data, stored),
    );
  }
}

/** Calculates the formulas of a dataset in a changed row, and answers those with another result. */
async function computedIn(changed: Row, before: Row, collectionName: string): Promise<Record<string, unknown>> {
  const { isCustom, formFields = [] } = ModelRegistry.getModelByCollectionName(collectionName) ?? {};
  const computed = formFields.filter(({ isComputed, type }) => isComputed || type === FormFieldType.formula);
  if (!isCustom || !computed.length) return {};
  const { applyComputedFields } = await import('@forms/rules/computed-fields');
  await applyComputedFields([{ items: formFields }], changed);
  const results = computed.map(({ name }) => [name, getAtPath(changed, name)] as const);
  return Object.fromEntries(results.filter(([name, value]) => !isDeepEqual(value, getAtPath(before, name))));
}

/** The date, moved by as many days and minutes as lie between the other two, also where the clocks change. */
function movedAlong(date: Date, from: Date, to: Date): Date {
  const [first, last] = [from, to].map((moment) => startOfUnit(moment, 'day') as Date);
  const days = dateDifference(last, first, 'day');
  return addToDate(addToDate(date, 'day', days), 'mm', dateDifference(to, addToDate(from, 'day', days), 'minute'));
}

/*
 * Turns what people do with one record of a list into forms, calls to the server and changes of
 * the rows shown. Forms that create, edit or open a record end in `save`, which runs the page's
 * hooks around the upsert and then inserts the result. Cells, calendar moves and tags take a
 * shorter path: the new row is shown first, only the changes are patched, and the old row returns
 * if that fails. Failures also go two ways: `attempt` reports them and answers undefined, while a
 * `save` handed to `forms.open` rejects to its caller.
 */
import { Directive, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { entityDisplayTitle } from '@core/data/entity-display-title';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { type EntityAction, buildActionButton } from '@design-system/foundation/helpers/actions';
import { newObjectId } from '@design-system/foundation/helpers/ids';
import type { CalendarMove } from '@grid/state/grid-types';
import { deepCopy, getAtPath, isEmptyValue, setAtPath } from '@design-system/foundation/helpers/objects';
import { currentLanguageCode } from '@design-system/foundation/helpers/texts';
import { ModelRegistry } from '@models';
import { firstValueFrom } from 'rxjs';
import type { FormDialogAction, FormDialogResult, FormDynamicDialogOptions } from '../dialogs/form-dialog-options';
import { FormThenSave } from '../dialogs/form-then-save';
import { UtilsService } from '../utils/utils.service';
import { GridFilters } from './grid-filters';
import type { Row } from './grid-inputs';

type Action = EntityAction<Row>;

/** Creates, edits, tags and deletes single records of a list. What could not be saved opens again as it was typed. */
@Directive()
export abstract class GridRecords extends GridFilters {
  protected readonly utils = inject(UtilsService);
  protected readonly dialog = inject(DialogService);
  protected readonly translate = inject(TranslateService);
  private readonly forms = inject(FormThenSave);

  abstract setLoading(isLoading: boolean): void;

  /** What is offered on each row: the page's own actions, and what the list does itself. */
  get finalSecondaryActions(): Action[] {
    const { secondaryActions, editable, disableEdit, taggable, readonly, allowDelete, deleteText } = this;
    const own: Action[] = [
      {
        text: 'ZUVEXAEDIT',
        icon: 'edit',
        // Asked per row, on top of the list-wide switches below. Without a function from the page,
        // the row is allowed.
        isVisible: (item) => this.allowEditFn?.(item) ?? true,
        handler: (item) => this.onEdit(item),
      },
      { text: 'TAGS', icon: 'tag', handler: (item) => this.onTagEditSingle(item) },
      {
        ...{ text: deleteText ?? 'DELETE', icon: 'delete', cssClass: 'danger' },
        isVisible: (item) => this.allowDeleteFn?.(item) ?? true,
        handler: (item) => this.onDelete(item),
      },
    ];
    const mayChange = !!editable && !readonly;
    // Matched to `own` by position, so both lists must keep the same order. With `editable` and
    // `taggable` set, `disableEdit` true and `allowDelete` undefined, this gives false, true,
    // true: tags and delete are offered, edit is not. Deleting is withheld only by an explicit
    // false.
    const isOffered = [mayChange && !disableEdit, mayChange && !!taggable, mayChange && allowDelete !== false];
    return [...(secondaryActions ?? []), ...own.filter((_, index) => isOffered[index])];
  }

  /** The form of a new record, without saving it unless it saves as one types. */
  async onCreateShowModal(
    event?: Event,
    data: Row = {},
    titleKey?: string,
    atEnd = false,
  ): Promise<FormDialogResult | undefined> {
    const { form, collection } = this.creation(data, titleKey);
    // A page's own `createFn` replaces the form entirely, and its answer goes back unsaved. It
    // still receives the prepared data, with any generated id and defaults.
    if (this.createFn) return (await this.createFn(form.data, event, this)) as FormDialogResult;
    return (await this.utils.showFormDynamic(this.withAutosave(form, true, collection, atEnd))) ?? undefined;
  }

  /** Creates a record in its form and answers it. */
  async onCreate(event?: Event, data: Row = {}, titleKey?: string, atEnd = false): Promise<Row> {
    const { form, collection } = this.creation(data, titleKey);
    if (this.createFn) {
      const created = (await this.createFn(form.data, event, this)) as FormDialogResult | undefined;
      // With `overrideCreateFn` the page has done the saving itself, so its answer is returned
      // untouched. Otherwise the answer still has to be stored, and `afterUpsert` does that.
      return this.overrideCreateFn || !created ? created : this.afterUpsert(created, true, collection, atEnd, data);
    }
    // Sent twice, because an answer was lost, it is still one record.
    const _id = (form.data as Row)?._id ?? newObjectId();
    // `_id` is fixed outside this function and spread last, so each call sends the same id,
    // whatever the form returns. The starting data goes along as the source that `beforeSaveFn`
    // can compare with.
    const save = (entered: Row) => this.save({ ...entered, _id }, true, collection, atEnd, form.data);
    return this.forms.open(this.withAutosave(form, true, collection, atEnd), save);
  }

  async onEdit(item: Row, titleKey = 'ZUVEXAEDIT'): Promise<Row> {
    const start = (await this.beforeUpsertFn?.(item)) ?? item;
    const collection = this.collectionFor('edit', start);
    // The form gets a deep copy, so typing, or giving up halfway, leaves the row in the list as it
    // was.
    const form = this.formOf(collection, deepCopy(start), titleKey);
    form.options = { ...form.options, showTabs: this.showFormEditTabs !== false, readonly: false };
    return this.forms.open(this.withAutosave(form, false, collection, false, item), (data: Row) =>
      this.save({ ...data, _id: start._id }, false, collection, false, item),
    );
  }

  /** Looks at a record; where the list may be edited, it can be changed there. */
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
    } = this;
    // Whoever changes it there must begin with what the edit form begins with.
    const start = (isQuickView && (await this.beforeUpsertFn?.(item))) || item;
    // This hook shapes only what is displayed. The title, the collection and the id used for
    // saving still come from `item`.
    const data = this.beforeShowReadonlyFormFn?.(start) ?? start;
    const collection = this.collectionFor('edit', item);
    const form = this.formOf(
      collection,
      data,
      title ?? formReadonlyTitle ?? item[formReadonlyTitleField ?? ''] ?? heading ?? entityDisplayTitle(item, collection),
    );
    form.modalCssClass = isQuickView ? `quickview ${this.quickViewClass ?? ''}` : (formModalCssClass ?? modalClass ?? '');
    form.host = modalHost ?? undefined;
    // The form opens read-only either way; this decides whether it may be switched to editing, by
    // the list's settings and then by the row's own permission.
    const mayEdit = !!editable && !disableEdit && (this.allowEditFn?.(item) ?? true);
    const secondaryActions = isQuickView ? [] : this.actionsIn(item);
    form.options = { ...form.options, readonly: true, editable: mayEdit, showTabs: false, secondaryActions };
    await this.forms.open(form, (changed: Row) => this.save({ ...changed, _id: item._id }, false, collection, false, start));
  }

  async onDelete(item: Row): Promise<Row> {
    // A record without an id cannot be named to the server, so it is accepted only in a local
    // list.
    if (!item?._id && !this.isLocal) return undefined;
    if (this.deleteFn) {
      // With a page's own `deleteFn` no question is asked here, and the row leaves the list before
      // that function runs, unless the page prevents it.
      if (!this.preventRemoveOnDelete) this.remove(item);
      return this.deleteFn(item, this);
    }
    if (!(await this.confirmCount('DELETE', 'DELETEALLCONFIRM', 1))) return undefined;
    // The row is removed only after the server has agreed, so a failed deletion leaves it in
    // place. The callback returns nothing, so this path answers undefined on success and on
    // failure alike.
    return this.attempt(async () => {
      await this.beforeDeleteFn?.(item);
      if (!this.forceLocal) await firstValueFrom(this.broker.delete(this.collectionFor('delete', item), item._id));
      this.clearSelection(true);
      this.remove(item);
      await this.afterDeleteFn?.(item);
    });
  }

  async onMove({ item, start, end }: CalendarMove): Promise<void> {
    const { calendarDateField, calendarDateEndField, suffix = '', calendarDurationField = 'duration' } = this;
    if (!calendarDateField) return;
    // A record with a duration gets its end from that, so only the start is written. With a
    // duration of 30 one date is sent; with 0 or none, and an end field configured, both are.
    const hasEnd = calendarDateEndField && !getAtPath(item, calendarDurationField + suffix);
    const dates = {
      [calendarDateField + suffix]: start.toISOString(),
      ...(hasEnd && { [calendarDateEndField + suffix]: end.toISOString() }),
    };
    await this.onEditCells(item, dates);
  }

  /** `changes`: new values by their path. They are shown at once; what is refused jumps back, with the reason. */
  async onEditCells(item: Row, changes: Record<string, unknown>): Promise<void> {
    // The change is made on a copy, because `item` must keep the old values for putting the row
    // back.
    const changed = deepCopy(item);
    for (const [path, value] of Object.entries(changes)) setAtPath(changed, path, value);
    this.update(changed);
    if (this.forceLocal) return;
    const collection = this.collectionFor('edit', item);
    // Only the id and the changed paths are sent, not the whole record.
    await this.attempt(() => this.patchOr(() => this.update(deepCopy(item)), collection, { _id: item._id, ...changes }));
  }

  /** What was refused goes back at once, and not only when somebody has read why. */
  private async patchOr(putBack: () => void, collection: string, changes: EntityBase): Promise<void> {
    try {
      await firstValueFrom(this.broker.patch(collection, changes));
    } catch (error) {
      putBack();
      throw error;
    }
  }

  async onTagEditSingle(item: Row): Promise<void> {
    const { collectionName } = this;
    if (!collectionName) return;
    const answer = await this.utils.showFormDynamic({
      data: { tags: item.tags ?? [] },
      options: { title: 'ZUVEXATAG', height: 'medium', slides: [{ items: [this.tagField('tags', 'tag')] }] },
    });
    if (!answer?.data) return;
    // Cleared tags may come back as null; an empty list is stored then. A cancelled form has no
    // data and has already returned above.
    const tags = (answer.data['tags'] as string[] | null) ?? [];
    this.insert({ ...item, tags });
    await this.attempt(() => this.patchOr(() => this.insert(item), collectionName, { _id: item._id, tags }));
  }

  /** Saves what a form has answered, and shows it. A failure is told, and answers nothing. */
  async afterUpsert(
    result: { data?: Row } | null | undefined,
    isCreate: boolean,
    collection = this.collectionName ?? '',
    atEnd = false,
    source?: Row,
  ): Promise<Row> {
    // A form that was cancelled has no data, so nothing is saved and no error is shown.
    if (!result?.data) return undefined;
    return this.attempt(() => this.save(result.data, isCreate, collection, atEnd, source));
  }

  protected collectionFor(action: string, data: Row): string {
    // The page may send a record to another collection depending on the action and the data; null
    // or undefined from it means the list's own collection.
    return this.getCustomCollectionName?.(action, data) ?? this.collectionName ?? '';
  }

  protected tagField(name: string, icon: string, title?: string) {
    const { collectionName } = this;
    return {
      ...{ type: 'autocomplete' as never, tag: true, allowCustomTag: true, multiple: true },
      ...{ name, icon, title, collectionName: collectionName ?? undefined },
    };
  }

  /** Says how many records it is about. */
  protected confirmCount(header: string, message: string, count: number): Promise<boolean | null> {
    // The text gets the count twice: formatted for reading, such as 1,200 in English for 1200, and
    // as a plain number in `smart_count`.
    const total = count.toLocaleString(currentLanguageCode());
    return this.dialog.confirm({ header, message: this.translate.get(message, { total, smart_count: count }) });
  }

  /** The list is busy as long as it takes, also when it fails. */
  protected async attempt<Answer>(act: () => Promise<Answer>): Promise<Answer | undefined> {
    this.setLoading(true);
    try {
      // The `await` matters: without it a rejection would pass by the catch, and loading would end
      // before the work does.
      return await act();
    } catch (error) {
      this.log.error('A record of a list could not be changed.', error);
      // Awaited, so the list stays busy until the error display has settled.
      await this.utils.showGenericError(error);
      return undefined;
    } finally {
      this.setLoading(false);
    }
  }

  /** What can be done with a row can be done with the record that is open, too; its form is edited in its place. */
  private actionsIn(item: Row): FormDialogAction[] {
    return this.finalSecondaryActions.flatMap((action) => {
      const { text, icon, isVisible, handler } = buildActionButton(action, item);
      // Compared by the untranslated key, so an action of the page with this same key is left out
      // too.
      if (action.text === 'ZUVEXAEDIT') return [];
      return {
        ...{ text: () => this.translate.get(text ?? ''), icon: () => icon, isVisible: () => isVisible?.() ?? true },
        // The action is awaited first, since the lookup shows a deletion only once it is finished.
        // A refused or failed deletion leaves the row in the list, so the answer is true and the
        // form stays open.
        handler: async () => {
          await handler?.();
          // Only what was deleted closes.
          return !!this.getById(item._id);
        },
      };
    });
  }

  private creation(data: Row, titleKey = 'CREATE'): { form: FormDynamicDialogOptions; collection: string } {
    const collection = this.collectionFor('create', data);
    const fields = ModelRegistry.getModelByCollectionName(collection)?.formFields ?? [];
    // The new id is set before `beforeCreateFn` runs, so the hook can already refer to it. It
    // replaces an id that came with `data`.
    const start = this.autogenerateId ? { ...data, _id: newObjectId() } : data;
    const form = this.formOf(collection, this.beforeCreateFn?.(start, fields) ?? start, titleKey);
    form.options = { ...form.options, keepValueFields: this.keepValueFields };
    return { form, collection };
  }

  private formOf(collectionName: string, data: Row, title?: string): FormDynamicDialogOptions {
    const { slidesTransform, formModalCssClass, editInFullscreen } = this;
    return {
      data,
      modalCssClass: formModalCssClass ?? (editInFullscreen ? 'fullscreen' : ''),
      options: { title, collectionName, slidesTransform, noTenant: ModelRegistry.hasNoTenant(collectionName) },
    };
  }

  /** Each pause in typing saves. */
  private withAutosave(form: FormDynamicDialogOptions, isCreate: boolean, collection: string, atEnd: boolean, source?: Row) {
    if (!this.autosave) return form;
    // Goes through `afterUpsert`, so a failed autosave is reported without rejecting into the
    // form. For a new record the starting data serves as the source.
    const autosaveCallback = (data: Row) => this.afterUpsert({ data }, isCreate, collection, atEnd, source ?? form.data);
    return { ...form, options: { ...form.options, autosaveCallback } };
  }

  private async save(entered: Row, isCreate: boolean, collection: string, atEnd: boolean, source: Row): Promise<Row> {
    const data = this.beforeSaveFn ? await this.beforeSaveFn(entered, source) : entered;
    // `beforeSaveFn` can call a save off by returning something empty: nothing is sent or
    // inserted, and the answer is undefined.
    if (isEmptyValue(data)) return undefined;
    if (this.forceLocal) {
      // A local list ends here: the entered data is the record, and the hooks that follow an
      // upsert do not run.
      this.insert(data, undefined, atEnd);
      return data;
    }
    const stored: EntityBase = await firstValueFrom(this.broker.upsert<Row>(collection, data, undefined, false, isCreate));
    // The hook may replace the stored record, for instance to add fields the row needs; null or
    // undefined keeps what the server answered.
    const saved = (await this.beforeInsertFn?.(stored, data)) ?? stored;
    // Only one of the two hooks runs. A creation without `afterCreateFn` falls to `afterUpsertFn`,
    // which can tell by `isCreate`. Both are awaited, so the row appears after they are done.
    if (isCreate && this.afterCreateFn) await this.afterCreateFn(saved);
    else await this.afterUpsertFn?.(saved, isCreate);
    this.insert(saved, undefined, atEnd);
    // Not awaited, so the caller gets its record without waiting for this refresh.
    void this.updateModelAndTags();
    return saved;
  }
}

/** Actions for any record: show its history, restore an older version, or delete it. */
import { Injectable, inject } from '@angular/core';
import type { AnyRecord, EntityBase, Where } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { entityDisplayTitle } from '@core/data/entity-display-title';
import { CustomModelsService } from '@core/services/custom-models.service';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { type CustomModel, customModelTitle } from '@design-system/cards/entries/custom-model-entry';
import type { EntityAction } from '@helpers/actions';
import { getSlideFields } from '@helpers/conditions/field-value';
import { formatDate } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { modalAnimations } from '@helpers/modal-animation';
import { translateStoredText, userDisplayName } from '@helpers/text';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { FormField } from '@models';
import type { ModelClass } from '@models/model-metadata';
import type { User } from '@models/user.model';
import { firstValueFrom, from } from 'rxjs';
import type { GridSettings, Row } from '../lists/grid-inputs';
import { UtilsService } from '../utils/utils.service';

/** A row of a collection's history. */
interface OperationLogEntry extends EntityBase {
  /** The record as it was after this change. */
  doc?: EntityBase;
  /**
   * The first three hold JSON as text and are read through `parsed`. `daoMethodName` is a plain
   * name, from which `wordsOf` tells the kind of change.
   */
  operation?: Partial<Record<'ctxData' | 'currentInstance' | 'where' | 'daoMethodName', string>>;
}

/**
 * Only the type 'delete' together with an `item` has an effect. `header` and `message` are
 * translation keys that replace the default ones of the question.
 */
interface UpdateRequest {
  item?: AnyRecord | null;
  collectionName: string;
  type: string;
  /**
   * Awaited after the record is deleted and open pages are told. If it fails, the user sees an
   * error although the record is gone.
   */
  actionCallback?: () => unknown;
  header?: string;
  message?: string;
}

/**
 * The parts of an operation that are JSON text. Their order here is also the order of their fields
 * in the form of `showJson`.
 */
const JSON_PARTS = ['ctxData', 'currentInstance', 'where'] as const;

/**
 * For a history, `showEntityTimeline` works out the collection, the filter and the fields, and
 * gives them to a grid. Each page the grid loads passes through `withWords`, which adds a title
 * and a description to its rows, and the row actions then work on those rows. Nothing is
 * remembered between calls: what the callbacks need, such as `fields` and `dataset`, they hold
 * from the call that opened the grid.
 */
@Injectable({ providedIn: 'root' })
export class EntityFlows {
  private readonly utils = inject(UtilsService);
  private readonly broker = inject(BrokerService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly datasets = inject(CustomModelsService);

  /** Reads a record by its id and opens it, in the way of its feature or else in its form. */
  async showRecordById(collectionName: string, id: string, host?: Element | null): Promise<unknown> {
    const record = await this.utils.loadOrTell(() => firstValueFrom(this.broker.getById(collectionName, id)));
    // The two empty results differ: undefined ends the method without a further message, while
    // null tells the user that the record is gone.
    if (record === undefined) return undefined;
    if (!record) return this.dialog.alert('CAUTION', 'RECORDISGONE');
    if (this.utils.openerOf(collectionName)?.open) return this.utils.showEntityDetail(collectionName, record, host);
    // Any record with a `firstName` is titled like a person, whatever its collection.
    const title = record['firstName'] ? userDisplayName(record as Partial<User>) : entityDisplayTitle(record, collectionName);
    return this.utils.showFormDynamic({ data: record, host, options: { collectionName, title, readonly: true } });
  }

  /** Shows the history of one record, or of all records that a query finds. Resolves when the dialog is closed. */
  async showEntityTimeline(
    collection: string | ModelClass,
    entity?: Pick<EntityBase, '_id'> | null,
    customFilter?: Where | null,
    subQuery?: GridSettings['subQuery'],
  ): Promise<DismissDetail<Row> | null> {
    const { ModelRegistry } = await import('@models');
    const model =
      typeof collection === 'string' ? ModelRegistry.getModelByCollectionName(collection) : ModelRegistry.getModel(collection);
    const ownName = typeof collection === 'string' ? collection : (model?.collectionName ?? '');
    // All datasets share one history, so it is filtered by the dataset.
    const dataset = model?.isCustom ? (model as CustomModel) : undefined;
    // Names the collection of the records themselves, which `restore` needs. The history is read
    // from the same name with `_store` behind it, so 'feeds' has its history in 'feeds_store'.
    const collectionName = dataset ? 'custommodelinstances' : ownName;
    // Other datasets can add fields to this model. Without them, changes to those fields would
    // have no titles in the descriptions, and the view of a version would lack them.
    const extensions = this.datasets.getByExtended(model?.className ?? '');
    const added = extensions.flatMap(({ slides }) => getSlideFields<FormField>(slides));
    const fields = [...(model?.formFields ?? []), ...added];
    // With an `entity`, its `_id` selects the rows, and a dataset needs no further filter. For a
    // whole dataset, `custommodelRef` is joined with the caller's filter by `and`, so that the
    // caller can narrow the rows but not reach those of other datasets; without a filter, `{}`
    // takes its place.
    return this.utils.showEntityGrid({
      title: 'TIMELINE',
      collectionName: `${collectionName}_store`,
      entityType: 'operationlog',
      sorts: this.utils.getDefaultSorts(),
      filters: entity?._id ? [[{ field: '_id', operator: { _id: 'eq' }, value: entity._id }]] : undefined,
      customFilter: dataset && !entity?._id ? { and: [{ custommodelRef: dataset._id }, customFilter ?? {}] } : customFilter,
      subQuery,
      hideSave: true,
      hideTags: true,
      hideAdvancedFilters: true,
      readonly: true,
      // `withWords` has to wait for the names of people, so its promise is turned into an
      // observable and `mapTransformAsync` is set. Without an `_id` the rows belong to many
      // records, and each must name its own.
      mapTransform: (page: { data?: OperationLogEntry[] } | OperationLogEntry[]) =>
        from(this.withWords(page, fields, !entity?._id, dataset)),
      mapTransformAsync: true,
      secondaryActions: [
        this.action('ZUVEXAVIEW', 'eye', 'bg-dark-to-light', (row) => this.showVersion(row, fields)),
        this.action('JSON', 'database-search', 'bg-royal', (row) => this.showJson(row)),
        this.action('RESTORE', 'database', 'bg-royal', (row) => this.restore(collectionName, row)),
      ],
      ...modalAnimations('X', true),
    });
  }

  /**
   * Deletes a record after asking the user, and tells the pages that show it. Always answers false, so that the caller's
   * menu stays as it is.
   */
  async onUpdateEntity({ item, collectionName, type, actionCallback, header, message }: UpdateRequest): Promise<false> {
    if (type !== 'delete' || !item) return false;
    const text = this.translate.get(message ?? 'DELETEALLCONFIRM', { total: 1 });
    if (!(await this.dialog.confirm({ header: header ?? 'DELETE', message: text, cssClass: 'danger' }))) return false;
    try {
      // The order matters: a failed deletion throws before `entityDeleteUpdate`, so open lists
      // keep a record that still exists. The callback comes last and can rely on the deletion.
      await this.utils.whileLoading(async () => {
        await firstValueFrom(this.broker.delete(collectionName, item._id));
        this.entityDeleteUpdate(item, collectionName);
        await actionCallback?.();
      });
    } catch (error) {
      await this.utils.showGenericError(error);
    }
    return false;
  }

  /** Removes a deleted record from open lists and pages. */
  entityDeleteUpdate(item: AnyRecord, collectionName: string): void {
    const { feedDeleted$, questionDeleted$, eventDeleted$, dashboardDeleted$, broadcastDeleted$ } = this.utils;
    const events: Record<string, { emit(item: AnyRecord): void } | undefined> = {
      feeds: feedDeleted$,
      questions: questionDeleted$,
      calendarEvents: eventDeleted$,
      dashboards: dashboardDeleted$,
      broadcasts: broadcastDeleted$,
    };
    // A collection that is not in the table above is passed over silently. Its open pages learn of
    // a deletion only through the caller's `actionCallback`.
    events[collectionName]?.emit(item);
  }

  /**
   * Answers a page of the same shape as it was given, a bare array or an object with `data`, and
   * keeps the object's other properties. The rows are copied, and the new `title` and
   * `description` replace any they had.
   */
  private async withWords<Page extends { data?: OperationLogEntry[] } | OperationLogEntry[]>(
    page: Page,
    fields: readonly FormField[],
    isOfMany: boolean,
    dataset?: CustomModel,
  ): Promise<Page> {
    const rows = Array.isArray(page) ? page : (page.data ?? []);
    const names = await this.namesOf(rows);
    const titled = rows.map((row) => ({ ...row, ...this.wordsOf(row, names, fields, isOfMany, dataset) }));
    return (Array.isArray(page) ? titled : { ...page, data: titled }) as Page;
  }

  /** The names of the people who made the changes. When they can't be read, the history is shown without them. */
  private async namesOf(rows: readonly OperationLogEntry[]): Promise<ReadonlyMap<string, string>> {
    // `?? []` makes `flatMap` drop rows without a writer, and the set asks for each person once.
    // One query thus serves the whole page, and none is made when nobody is named.
    const ids = [...new Set(rows.flatMap((row) => writerOf(row) ?? []))];
    if (!ids.length) return new Map();
    const fields = ['_id', 'username', 'firstName', 'lastName'];
    const people = await firstValueFrom(
      this.broker.getAllQuery<User>('user', { where: { _id: { inq: ids } }, fields }, null, true),
    ).catch(() => []);
    return new Map(people.map((person) => [person._id, userDisplayName(person)]));
  }

  /** Describes a change: when it was made, by whom, and what was done. In a history of many records it also names the record. */
  private wordsOf(
    row: OperationLogEntry,
    names: ReadonlyMap<string, string>,
    formFields: readonly FormField[],
    isOfMany: boolean,
    dataset?: CustomModel,
  ): { title: string; description: string } {
    const { _lmt, operation, doc } = row;
    // The record as it was before the change. When it is missing or can't be read, the row counts
    // as a creation.
    const before = parsed(operation?.currentInstance) as object | null | undefined;
    // Names that begin with an underscore, such as `_lmt`, are not shown to people as changes.
    const changed = Object.keys(before ?? {}).filter((name) => name[0] !== '_');
    // Most operations have no words of their own, and some of them create or change a record.
    const method = operation?.daoMethodName ?? '';
    // With an earlier state, 'updateOne' gives HISTORYUPDATE, while 'deleteById' and 'archive'
    // give HISTORYDELETE. Without an earlier state it is HISTORYCREATE, whatever the method is
    // called. These are used only where the method has no translation of its own, which for
    // 'deleteById' would be HISTORYDELETEBYID.
    const isChange = Boolean(before) && !/^(delete|archive)/.test(method);
    const plain = isChange ? 'HISTORYUPDATE' : before ? 'HISTORYDELETE' : 'HISTORYCREATE';
    const own = `HISTORY${method.toUpperCase()}`;
    const ownTitle = doc?.['title'] ?? doc?.['name'] ?? doc?.['username'] ?? '';
    const record = dataset && doc ? customModelTitle(doc, dataset) : translateStoredText(String(ownTitle));
    // What has no name for people is left out, such as the answer to a question that is gone.
    const labels = changed.flatMap((name) => {
      // A form field can be a path while a change names only the top property: a change of
      // `address` finds the field 'address.city'. The first field that matches gives the title.
      const title = formFields.find((field) => field.name.split('.')[0] === name)?.title;
      const key = title ?? name.toUpperCase();
      // Titles in a dataset are not looked up as translation keys but read as stored texts.
      // Elsewhere a field without a title can still get a label through its name, such as TITLE
      // for `title`.
      if (!dataset && this.translate.hasKey(key)) return this.translate.get(key);
      return title ? translateStoredText(title) : [];
    });
    const writer = writerOf(row);
    // Who, what and which, in this order. A writer whose name was not found is shown as a former
    // user, and a row without a writer as the backend. The last part lists the changed fields,
    // each label once because several fields can share one. Without labels it names the record,
    // unless the history covers many records, where the title already does so.
    const parts = [
      writer ? (names.get(writer) ?? this.translate.get('HISTORYFORMERUSER')) : this.translate.get('HISTORYBACKEND'),
      this.translate.get(method && this.translate.hasKey(own) ? own : plain),
      isChange && labels.length ? [...new Set(labels)].join(', ') : isOfMany ? '' : record,
    ];
    const date = formatDate(_lmt, 'L LT');
    return { title: isOfMany && record ? `${record} · ${date}` : date, description: parts.filter(Boolean).join(' · ') };
  }

  private action(
    text: string,
    icon: string,
    cssClass: string,
    handler: (row: OperationLogEntry) => unknown,
  ): EntityAction<OperationLogEntry> {
    // `text` is a function, so the translation is looked up when the label is asked for and not
    // when the grid is opened.
    return { text: () => this.translate.get(text), icon, iconColor: 'light', cssClass: `${cssClass} light`, handler };
  }

  /**
   * Shows the record as it was after the change, with the same fields that label the changes. A
   * row without `doc` or `operation` opens nothing.
   */
  private showVersion({ doc, operation }: OperationLogEntry, formDefinition: FormField[]): unknown {
    if (!doc || !operation) return undefined;
    return this.utils.showFormDynamic({ data: doc, options: { formDefinition, title: 'ZUVEXAVIEW', readonly: true } });
  }

  private showJson({ doc, operation }: OperationLogEntry): unknown {
    if (!doc || !operation) return undefined;
    // The texts are parsed and written again only to indent them. A part that is missing or is not
    // valid JSON appears as 'null'.
    const shown = { doc, ...Object.fromEntries(JSON_PARTS.map((name) => [name, parsed(operation[name])])) };
    const parts = Object.fromEntries(Object.entries(shown).map(([name, value]) => [name, JSON.stringify(value, null, 2)]));
    const field = (name: string, type: FormFieldType): FormField => ({ name, type, title: name, readonly: true });
    // The names of these fields must match the keys of `data` below, or a field stays empty.
    const formDefinition = [
      ...['doc', ...JSON_PARTS].map((name) => field(name, FormFieldType.textarea)),
      field('daoMethodName', FormFieldType.text),
    ];
    const data = { ...parts, daoMethodName: operation.daoMethodName };
    // A wide form in which each text stands below its title, as in a form to fill in.
    return this.utils.showFormDynamic({ data, options: { formDefinition, title: 'JSON', hideSaveButton: true, width: 720 } });
  }

  private async restore(collectionName: string, { _id }: OperationLogEntry): Promise<void> {
    if (!_id) return;
    await this.utils.attempt(async () => {
      // The rows of a history carry the `_id` of their record, as the filter in
      // `showEntityTimeline` also assumes. The success message follows inside `attempt`, so it
      // does not appear when the call fails.
      await firstValueFrom(this.broker.restoreDocument(collectionName, _id));
      await this.dialog.alert('RESTORE', 'DOCUMENTRESTOREDSUCCESSFULLY', 'check', 'success');
    });
  }
}

/**
 * Answers the id of the user who made the change, or undefined when the context is missing, can't
 * be read or names nobody. `namesOf` and `wordsOf` both use it, so the ids looked up and the ids
 * shown agree.
 */
function writerOf({ operation }: OperationLogEntry): string | undefined {
  return (parsed(operation?.ctxData) as { userId?: string } | null)?.userId ?? undefined;
}

/**
 * Does not throw: missing, empty and broken texts all give null, so one bad row cannot keep a
 * whole page of history from being shown. Callers have to expect null, also from the valid text
 * 'null'.
 */
function parsed(text: string | undefined): unknown {
  try {
    return text ? (JSON.parse(text) as unknown) : null;
  } catch {
    return null;
  }
}

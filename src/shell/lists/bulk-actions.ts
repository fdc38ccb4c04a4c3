/** Changes, tags and deletes all chosen records of a list at once: exactly the ticked ones, or all that "select all" stands for. */
import type { Change, Matching } from '@core/data/broker-options';
import type { BrokerService } from '@core/data/broker.service';
import type { DialogService } from '@core/ui/dialog.service';
import { isSwitchField } from '@design-system/foundation/fields/field-titles';
import type { FormPage, FormQuestion } from '@forms/engine/form-options';
import type { EntityAction } from '@helpers/actions';
import { FormFieldType } from '@helpers/field-types';
import { compactList, isEmptyValue } from '@helpers/objects';
import { type Observable, firstValueFrom } from 'rxjs';
import type { FormThenSave } from '../dialogs/form-then-save';
import type { UtilsService } from '../utils/utils.service';
import type { Row } from './grid-inputs';
import type { ChosenRecords, ListChoice } from './list-choice';
import type { ListWork } from './list-work';
import type { RecordForms, RecordList } from './record-forms';

/** Above this number the backend would be busy for minutes. */
const MOST_TAGGED = 10_000;
/** The backend refuses longer lists of ids. */
const MOST_IDS = 50_000;

export interface BulkServices {
  broker: Pick<BrokerService, 'deleteAll' | 'getAllQuery' | 'updateAll' | 'updateAllWithQuery'>;
  dialog: Pick<DialogService, 'alert'>;
  forms: Pick<FormThenSave, 'open'>;
  utils: UtilsService;
}

const YES_OR_NO = [
  { _id: true, title: 'ZUVEXAYES' },
  { _id: false, title: 'ZUVEXANO' },
];

/**
 * The fields as they are asked for many records. A switch would look as if it were off in all of them. What follows from other answers is
 * worked out for each record by itself, unless people may also enter it.
 */
function forMany(field: FormQuestion): FormQuestion[] {
  const { type, isComputed, computationAdvancedMode, computationLinkMode, computationLookupMode } = field;
  const modes = [computationAdvancedMode, computationLinkMode, computationLookupMode];
  if (type === FormFieldType.formula || (isComputed && !modes.some((mode) => mode?.endsWith('set')))) return [];
  const isSwitch = isSwitchField(field) && { type: FormFieldType.selectbuttons, values: YES_OR_NO, translate: true };
  return [{ ...field, ...isSwitch, isComputed: false, helpBeneath: field.helpForMany ?? field.helpBeneath }];
}

export const pagesForMany = (pages: FormPage[]): FormPage[] =>
  pages.map((page) => ({ ...page, items: page.items.flatMap(forMany) }));

async function inParts(ids: readonly string[], change: (query: Matching) => Observable<unknown>): Promise<void> {
  for (let start = 0; start < ids.length; start += MOST_IDS) {
    await firstValueFrom(change({ where: { _id: { inq: ids.slice(start, start + MOST_IDS) } } }));
  }
}

export class BulkActions {
  constructor(
    private readonly list: RecordList & { refresh(): Promise<Row[]> },
    private readonly services: BulkServices,
    private readonly work: ListWork,
    private readonly choice: ListChoice,
    private readonly records: RecordForms,
  ) {}

  /** The actions for everything that is chosen. */
  get actions(): EntityAction<ChosenRecords>[] {
    const {
      globalActions,
      editable,
      disableEdit,
      allowEditAll,
      taggable,
      readonly,
      allowDelete,
      hideGlobalActions,
      showGlobalActions,
    } = this.list;
    const mayChange = !!editable && !readonly && !!showGlobalActions;
    if (hideGlobalActions) return [];
    return [
      ...(globalActions ?? []).map((action) => ({ ...action, handler: () => action.handler?.(this.chooseNow()) })),
      ...(mayChange && !disableEdit && allowEditAll !== false
        ? [{ text: 'ZUVEXAEDIT', icon: 'edit', handler: () => this.onEditAll() }]
        : []),
      ...(mayChange && taggable ? [{ text: 'TAGS', icon: 'tag', handler: () => this.onTagEditMultiple() }] : []),
      ...(mayChange && allowDelete !== false ? [{ text: 'DELETE', icon: 'delete', handler: () => this.onDeleteAll() }] : []),
    ];
  }

  /** The ids of "all" are read at once: what is added while a form is open has not been seen. */
  private chooseNow(): ChosenRecords {
    const chosen = this.choice.now();
    // A failure is told when the ids are needed.
    if (chosen.isAll) chosen.ids().catch(() => undefined);
    return chosen;
  }

  /** Edits all chosen records. Entered values are given to all of them; empty fields change nothing. */
  async onEditAll(): Promise<void> {
    const { list, choice } = this;
    const ticked = compactList([choice.value].flat());
    if (!choice.isAll && ticked.length === 1) return void (await this.records.onEdit(ticked[0]));
    const chosen = this.chooseNow();
    if (!(await this.confirm(chosen, 'EDITALL', 'EDITALLCONFIRM'))) return;
    const collection = this.records.collectionFor('editall', choice.value);
    const form = {
      data: { _id: 'multiple' },
      modalCssClass: list.formModalCssClass ?? (list.editInFullscreen ? 'fullscreen' : ''),
      options: {
        title: 'EDITALL',
        collectionName: collection,
        ignoreRequired: true,
        readonly: false,
        noTenant: true,
        slidesTransform: pagesForMany,
      },
    };
    const isChanged = await this.services.forms.open(form, (entered: Row) => this.updateAll(entered, collection, chosen));
    if (isChanged) await this.showChanged();
  }

  /** Answers false when nothing was entered, or when no record is left to change. */
  async updateAll({ _id, ...entered }: Row, collection: string, chosen: ChosenRecords): Promise<boolean> {
    const { list, services } = this;
    const changes = Object.fromEntries(Object.entries(entered).filter(([, value]) => !isEmptyValue(value)));
    if (isEmptyValue(changes)) return false;
    const ids = await chosen.ids();
    if (!ids.length) return false;
    const final = list.beforeUpsertAllFn ? await list.beforeUpsertAllFn(changes, ids) : changes;
    if (!final) return false;
    if (!isEmptyValue(final)) await inParts(ids, (query) => services.broker.updateAll(collection, query, final));
    if (list.afterUpsertAllFn) {
      const updated = services.broker.getAllQuery<Row>(collection, { where: { _id: { inq: ids } } }, null, true);
      await list.afterUpsertAllFn(await firstValueFrom(updated));
    }
    return true;
  }

  async onDeleteAll(): Promise<void> {
    const { list, choice } = this;
    const chosen = this.chooseNow();
    const selection = choice.value;
    const count = await this.work.attempt(() => chosen.count());
    if (!count || !(await this.work.confirmDelete(list.deleteConfirm, count, () => chosen.ids()))) return;
    await this.work.attempt(async () => {
      const ids = await chosen.ids();
      await list.beforeDeleteAllFn?.(ids);
      const collection = this.records.collectionFor('deleteall', selection);
      await inParts(ids, (query) => this.services.broker.deleteAll(collection, query));
      list.clearSelection(true);
      await list.refresh();
      await list.afterDeleteAllFn?.(selection);
    });
  }

  async onTagEditMultiple(): Promise<void> {
    const { list, records, services } = this;
    const { collectionName } = list;
    const chosen = this.chooseNow();
    const count = await this.work.attempt(() => chosen.count());
    if (!collectionName || !count) return;
    if (count > MOST_TAGGED) {
      await services.dialog.alert('UPDATE', 'UPDATETOOMANYENTITIES', 'rejected', 'danger');
      return;
    }
    const fields = [
      records.tagField('add', 'circle-plus', 'TAGSTOADD'),
      records.tagField('remove', 'circle-minor', 'TAGSTOREMOVE'),
    ];
    const form = {
      data: { add: [], remove: [] },
      options: { title: 'ZUVEXATAG', height: 'medium' as const, slides: [{ items: fields }] },
    };
    const isChanged = await services.forms.open(form, async ({ add, remove }: { add?: string[]; remove?: string[] }) => {
      if (!add?.length && !remove?.length) return false;
      const ids = await chosen.ids();
      const change = (update: Change) =>
        inParts(ids, (query) => services.broker.updateAllWithQuery(collectionName, query, update));
      if (add?.length) await change({ $addToSet: { tags: { $each: add } } });
      if (remove?.length) await change({ $pullAll: { tags: remove } });
      return true;
    });
    if (isChanged) await this.showChanged(list.updateModelAndTags());
  }

  /** Changed records may no longer fit the filter: what is not seen must not stay ticked. "All" goes on, and is counted anew. */
  private async showChanged(other?: unknown): Promise<void> {
    const { list, choice } = this;
    if (!choice.isAll) list.clearSelection(true);
    const shown = await this.work.attempt(() => Promise.all([list.refresh(), other]));
    // Search and tags are locked while "all" is chosen, and an empty list has nothing with which to end that.
    if (shown && !shown[0].length) list.clearSelection(true);
  }

  /** Asks the user, naming the exact number of records. */
  private async confirm(chosen: ChosenRecords, header: string, message: string): Promise<boolean> {
    const count = await this.work.attempt(() => chosen.count());
    return !!count && this.work.confirmCount(header, message, count);
  }
}

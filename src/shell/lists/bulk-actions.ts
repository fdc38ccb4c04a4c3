/** Changes, tags and deletes all chosen records of a list at once: exactly the ticked ones, or all that "select all" stands for. */
import type { Change } from '@core/data/broker-options';
import type { EntityQuery } from '@contract/wire';
import type { BrokerService } from '@core/data/broker.service';
import type { DialogService } from '@core/ui/dialog.service';
import type { EntityAction } from '@helpers/actions';
import { compactList, isEmptyValue } from '@helpers/objects';
import { firstValueFrom } from 'rxjs';
import type { FormThenSave } from '../dialogs/form-then-save';
import type { UtilsService } from '../utils/utils.service';
import type { Row } from './grid-inputs';
import type { ChosenRecords, ListChoice } from './list-choice';
import type { ListWork } from './list-work';
import type { RecordForms, RecordList } from './record-forms';

/** Above this number the backend would be busy for minutes. */
const MOST_TAGGED = 10_000;

export interface BulkServices {
  broker: Pick<BrokerService, 'deleteAll' | 'getAllQuery' | 'updateAll' | 'updateAllWithQuery'>;
  dialog: Pick<DialogService, 'alert'>;
  forms: Pick<FormThenSave, 'open'>;
  utils: UtilsService;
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
      ...(globalActions ?? []),
      ...(mayChange && !disableEdit && allowEditAll !== false
        ? [{ text: 'ZUVEXAEDIT', icon: 'edit', handler: () => this.onEditAll() }]
        : []),
      ...(mayChange && taggable ? [{ text: 'TAGS', icon: 'tag', handler: () => this.onTagEditMultiple() }] : []),
      ...(mayChange && allowDelete !== false ? [{ text: 'DELETE', icon: 'delete', handler: () => this.onDeleteAll() }] : []),
    ];
  }

  /** Edits all chosen records. Entered values are given to all of them; empty fields change nothing. */
  async onEditAll(): Promise<void> {
    const { list, choice } = this;
    const ticked = compactList([choice.value].flat());
    if (!choice.isAll && ticked.length === 1) return void (await this.records.onEdit(ticked[0]));
    const chosen = choice.now();
    if (!(await this.confirm(chosen, 'EDITALL', 'EDITALLCONFIRM'))) return;
    const collection = this.records.collectionFor('editall', choice.value);
    const form = {
      data: { _id: 'multiple' },
      modalCssClass: list.formModalCssClass ?? (list.editInFullscreen ? 'fullscreen' : ''),
      options: { title: 'EDITALL', collectionName: collection, ignoreRequired: true, readonly: false, noTenant: true },
    };
    const isChanged = await this.services.forms.open(form, (entered: Row) => this.updateAll(entered, collection, chosen));
    if (isChanged) await this.work.attempt(() => list.refresh());
  }

  /** Answers false when nothing was entered, or when no record is left to change. */
  async updateAll({ _id, ...entered }: Row, collection: string, chosen: ChosenRecords): Promise<boolean> {
    const { list, services } = this;
    const changes = Object.fromEntries(Object.entries(entered).filter(([, value]) => !isEmptyValue(value)));
    if (isEmptyValue(changes)) return false;
    // The ids are read first, as changed records may no longer fit the filter by which they were chosen.
    const ids = list.beforeUpsertAllFn || list.afterUpsertAllFn ? await chosen.ids() : undefined;
    const query = ids ? ids.length && { where: { _id: { inq: ids } } } : await chosen.query();
    if (!query || isEmptyValue(query)) return false;
    const final = list.beforeUpsertAllFn ? await list.beforeUpsertAllFn(changes, query) : changes;
    if (!final) return false;
    if (!isEmptyValue(final)) await firstValueFrom(services.broker.updateAll(collection, query as EntityQuery, final));
    if (ids && list.afterUpsertAllFn) {
      const updated = services.broker.getAllQuery<Row>(collection, { where: { _id: { inq: ids } } }, null, true);
      await list.afterUpsertAllFn(await firstValueFrom(updated));
    }
    return true;
  }

  async onDeleteAll(): Promise<void> {
    const { list, choice } = this;
    const chosen = choice.now();
    const selection = choice.value;
    const count = await this.work.attempt(() => chosen.count());
    if (!count || !(await this.work.confirmDelete(list.deleteConfirm, count, () => chosen.ids()))) return;
    await this.work.attempt(async () => {
      const query = await chosen.query();
      if (isEmptyValue(query)) return;
      await list.beforeDeleteAllFn?.(selection);
      const collection = this.records.collectionFor('deleteall', selection);
      await firstValueFrom(this.services.broker.deleteAll(collection, query as EntityQuery));
      list.clearSelection(true);
      await list.refresh();
      await list.afterDeleteAllFn?.(selection);
    });
  }

  async onTagEditMultiple(): Promise<void> {
    const { list, records, services } = this;
    const { collectionName } = list;
    const chosen = this.choice.now();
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
    let ids: string[] | undefined;
    const isChanged = await services.forms.open(form, async ({ add, remove }: { add?: string[]; remove?: string[] }) => {
      if (!add?.length && !remove?.length) return false;
      // In a list that is filtered by tags, removing a tag may hide the records from the second change. So their ids are read first.
      if (add?.length && remove?.length) ids ??= await chosen.ids();
      const query = ids ? { where: { _id: { inq: ids } } } : await chosen.query();
      if (isEmptyValue(query)) return false;
      const change = (update: Change) =>
        firstValueFrom(services.broker.updateAllWithQuery(collectionName, query as EntityQuery, update));
      if (add?.length) await change({ $addToSet: { tags: { $each: add } } });
      if (remove?.length) await change({ $pullAll: { tags: remove } });
      return true;
    });
    if (isChanged) await this.work.attempt(() => Promise.all([list.refresh(), list.updateModelAndTags()]));
  }

  /** Asks the user, naming the exact number of records. */
  private async confirm(chosen: ChosenRecords, header: string, message: string): Promise<boolean> {
    const count = await this.work.attempt(() => chosen.count());
    return !!count && this.work.confirmCount(header, message, count);
  }
}

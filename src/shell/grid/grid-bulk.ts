/*
 * Offers the actions on all ticked rows and carries them out through the broker. Editing, deleting
 * and tagging take a similar course: count what is chosen, ask the user, get the query that stands
 * for the choice, write with it and refresh the list. The broker gets that query in place of the
 * rows, so an empty one ends the action before anything is written. Editing and deleting also call
 * the page's hooks around the write; tagging does not.
 */
import { Directive } from '@angular/core';
import type { EntityQuery } from '@contract/wire';
import type { EntityAction } from '@design-system/foundation/helpers/actions';
import { compactList, isEmptyValue } from '@design-system/foundation/helpers/objects';
import { firstValueFrom } from 'rxjs';
import { GridRecords } from './grid-records';
import type { Row } from './grid-inputs';

/** More at once would keep the backend busy for minutes. */
const MOST_TAGGED = 10_000;

/** Changes, tags and deletes all chosen records of a list at once: exactly those that are ticked, or that "all" means. */
@Directive()
export abstract class GridBulk extends GridRecords {
  abstract getQuery(isSelectAll?: boolean): Promise<Partial<EntityQuery> | undefined>;
  abstract refresh(): Promise<Row[]>;

  /** What is offered on all ticked rows. */
  get finalGlobalActions(): EntityAction<Row>[] {
    const { globalActions, editable, disableEdit, taggable, readonly, allowDelete, hideGlobalActions, showGlobalActions } = this;
    const mayChange = !!editable && !readonly && !!showGlobalActions;
    if (hideGlobalActions) return [];
    // The page's own actions do not depend on mayChange; only hideGlobalActions takes them away.
    // Deleting needs mayChange, but an allowDelete that is unset counts as permission, as only
    // false forbids it.
    return [
      ...(globalActions ?? []),
      ...(mayChange && !disableEdit ? [{ text: 'ZUVEXAEDIT', icon: 'edit', handler: () => this.onEditAll() }] : []),
      ...(mayChange && taggable ? [{ text: 'TAGS', icon: 'tag', handler: () => this.onTagEditMultiple() }] : []),
      ...(mayChange && allowDelete !== false ? [{ text: 'DELETE', icon: 'delete', handler: () => this.onDeleteAll() }] : []),
    ];
  }

  /** What is entered holds for all; what is left empty stays as it is. */
  async onEditAll(): Promise<void> {
    const { selection } = this;
    const chosen = compactList([selection].flat());
    // A single ticked row gets the ordinary form. While "all" is on, even one row goes the way of
    // many.
    if (!this.gridEl.isSelectAll && chosen.length === 1) return void (await this.onEdit(chosen[0]));
    const count = this.getTotalSelected();
    if (!count || !(await this.confirmCount('EDITALL', 'EDITALLCONFIRM', count))) return;
    const collection = this.collectionFor('editall', selection);
    const answer = await this.utils.showFormDynamic({
      data: { _id: 'multiple' },
      modalCssClass: this.formModalCssClass ?? (this.editInFullscreen ? 'fullscreen' : ''),
      options: { title: 'EDITALL', collectionName: collection, ignoreRequired: true, readonly: false, noTenant: true },
    });
    if (answer?.data) await this.afterUpsertAll({ data: answer.data }, collection);
  }

  async afterUpsertAll({ data }: { data?: Row }, collection: string): Promise<void> {
    // The _id is the placeholder 'multiple' from onEditAll and must not reach the records. As
    // empty values are dropped next, this form cannot be used to clear a field.
    const { _id, ...entered } = data ?? {};
    const changes = Object.fromEntries(Object.entries(entered).filter(([, value]) => !isEmptyValue(value)));
    const query = await this.getQuery();
    if (isEmptyValue(query) || isEmptyValue(changes)) return;
    await this.attempt(async () => {
      // The hook may answer with other changes; an empty answer calls the update off, and the list
      // is not refreshed.
      const final = this.beforeUpsertAllFn ? await this.beforeUpsertAllFn(changes, query) : changes;
      if (isEmptyValue(final)) return;
      // Changed records need not fit the conditions any more by which they were chosen.
      const ids = this.afterUpsertAllFn && (await this.idsOf(collection, query));
      await firstValueFrom(this.broker.updateAll(collection, query as EntityQuery, final));
      if (ids?.length) {
        const updated = await firstValueFrom(
          this.broker.getAllQuery(collection, { where: { _id: { inq: ids } } } as EntityQuery),
        );
        await this.afterUpsertAllFn?.(rowsOf(updated));
      }
      await this.refresh();
    });
  }

  async onDeleteAll(): Promise<void> {
    const count = this.getTotalSelected();
    const { selection } = this;
    if (!count || !(await this.confirmCount('DELETE', 'DELETEALLCONFIRM', count))) return;
    const query = await this.getQuery();
    if (isEmptyValue(query)) return;
    await this.attempt(async () => {
      // followDeleted reads the records in this hook, so it has to finish before deleteAll. Both
      // hooks get the selection as it was at the start, because clearSelection runs between them.
      await this.beforeDeleteAllFn?.(selection);
      await firstValueFrom(this.broker.deleteAll(this.collectionFor('deleteall', selection), query as EntityQuery));
      this.clearSelection(true);
      await this.refresh();
      await this.afterDeleteAllFn?.(selection);
    });
  }

  async onTagEditMultiple(): Promise<void> {
    const count = this.getTotalSelected();
    if (!count) return;
    // Exactly 10,000 records still pass; with 10,001 the user gets the alert and no form.
    if (count > MOST_TAGGED) {
      await this.dialog.alert('UPDATE', 'UPDATETOOMANYENTITIES', 'rejected', 'danger');
      return;
    }
    const { collectionName } = this;
    if (!collectionName) return;
    const answer = await this.utils.showFormDynamic({
      data: { add: [], remove: [] },
      options: {
        ...{ title: 'ZUVEXATAG', height: 'medium' },
        slides: [
          { items: [this.tagField('add', 'circle-plus', 'TAGSTOADD'), this.tagField('remove', 'circle-minor', 'TAGSTOREMOVE')] },
        ],
      },
    });
    const { add, remove } = (answer?.data ?? {}) as { add?: string[]; remove?: string[] };
    const query = await this.getQuery();
    if (isEmptyValue(query) || (!add?.length && !remove?.length)) return;
    const change = (update: object) =>
      firstValueFrom(this.broker.updateAllWithQuery(collectionName, query as EntityQuery, update));
    await this.attempt(async () => {
      // Two updates, as MongoDB refuses both operators on the same field in one. $addToSet skips
      // tags that a record already has: adding a and b to [a] gives [a, b].
      await Promise.all([
        add?.length && change({ $addToSet: { tags: { $each: add } } }),
        remove?.length && change({ $pullAll: { tags: remove } }),
      ]);
      await Promise.all([this.refresh(), this.updateModelAndTags()]);
    });
  }

  private async idsOf(collection: string, query: Partial<EntityQuery>): Promise<string[]> {
    const found = await firstValueFrom(this.broker.getAllQuery(collection, { ...query, fields: ['_id'] } as EntityQuery));
    return rowsOf(found).map(({ _id }) => _id);
  }
}

/**
 * Takes a bare array or a page with `data`; no answer counts as no rows.
 */
const rowsOf = (answer: Row): Row[] => (Array.isArray(answer) ? answer : (answer?.data ?? []));

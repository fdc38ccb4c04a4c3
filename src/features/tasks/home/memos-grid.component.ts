/*
 * Shows task lists as rows, one for each combination of tags, and keeps them current without
 * reloading. Events from `utils` about created, renamed and deleted lists are applied directly to
 * the rows in the grid. After rows are inserted or updated here, `onDataLoaded` is called by hand,
 * so that the overall progress matches them. A row's `_id` is an array of tags, which is why rows
 * are found by deep comparison.
 */
import { Component, inject } from '@angular/core';
import { type TaskListRow, MemosService, withoutTwins } from '@core/services/memos.service';
import { isDeepEqual } from '@helpers/objects';
import type { Memo } from '@models/memo.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { HomeGridWidgetBase, WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';

/** The user's task lists, with the progress of each. */
@Component({ selector: 'app-memos-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class MemosGridComponent extends HomeGridWidgetBase {
  private readonly memos = inject(MemosService);

  override ngOnInit(): void {
    // The base class is set up first; the subscriptions then go through its `addSubscription`.
    super.ngOnInit();
    const { utils } = this;
    this.addSubscription(utils.memoCreated$, (memo) => this.onMemoCreated(memo as Memo));
    this.addSubscription(utils.memoListUpdated$, ({ oldList, newList }) => this.onListRenamed(oldList, newList));
    this.addSubscription(utils.memoListDeleted$, (list) => this.remove(this.find(list)));
  }

  override async init(): Promise<void> {
    const { memos } = this;
    const canCreate = this.permissions.canCreateMemo;
    // Without this permission the create text, the button of the empty state and `createFn` are
    // all left out.
    if (canCreate) this.createText.set('NEWTASK');
    this.list.set({
      heading: 'TASKLISTPLURAL',
      collectionName: 'memos',
      entityType: 'memolist',
      filters: memos.getMemoFilters(),
      aggregateOptions: memos.getMemoAggregateOptions(),
      aggregateOptionsOffline: memos.getMemoAggregateOptionsOffline(),
      sorts: this.sorts,
      progressCss: 'success',
      forceSelect: true,
      overrideCreateFn: true,
      emptyState: 'task',
      emptyStateDescription: 'MEMOEMPTY',
      ...(canCreate && {
        emptyStateButtonText: 'STARTNOW',
        emptyStateHandler: () => this.onCreate(),
        createFn: () => this.onCreate(),
      }),
    });
  }

  override onCreate(): unknown {
    return this.utils.showMemoCreate();
  }

  protected override onDataLoaded(rows: TaskListRow[]): void {
    this.progress.set(this.memos.getMemoProgress(rows));
  }

  /** Shows the new progress at once, while the ticks are being stored. */
  protected override async onSelected({ _id }: TaskListRow): Promise<void> {
    const answer = await this.utils.showMemoList(_id, null, null, this.getWebQuickviewModalClass());
    // Looked up after the dialog has closed, since the row may have been changed or removed
    // meanwhile.
    const row = this.find(_id);
    if (row && answer?.data) {
      const { active, done } = answer.data;
      // The total is derived from both parts: 2 done and 3 active give 2 of 5.
      this.grid()?.update({ ...row, done: done.length, total: done.length + active.length });
      this.onDataLoaded(this.getData());
    }
  }

  protected override onHeadingClicked(): void {
    this.clearInAppBadge(['available', 'memos']);
    if (this.isWidget()) this.eventTracking.trackEvent('widgetTasksTab');
  }

  /**
   * Compares contents, because two arrays with the same tags are never equal by `===`. Undefined
   * if no row matches.
   */
  private find(list?: string[]): TaskListRow | undefined {
    return (this.getData() as TaskListRow[]).find(({ _id }) => isDeepEqual(_id, list));
  }

  /**
   * A new task is still open, so only `total` grows: a row with 1 of 4 becomes 1 of 5. Tags
   * without a row start from zero and get a total of 1. People already on the row are not added
   * twice.
   */
  private onMemoCreated({ tags = [], users = [], usersRef = [] }: Memo): void {
    const row = this.find(tags) ?? { _id: tags, total: 0, done: 0, users: [], usersRef: [] };
    this.putFirst({
      ...row,
      total: row.total + 1,
      users: withoutTwins([...row.users, ...users]),
      usersRef: [...new Set([...row.usersRef, ...usersRef])],
    });
  }

  private onListRenamed(oldList: string[], newList: string[]): void {
    const row = this.find(oldList);
    if (!row) return;
    // The old row has to go first, because the new one has another `_id` and would otherwise stand
    // beside it.
    this.remove(row);
    this.putFirst({ ...row, _id: newList });
  }

  /**
   * Inserting does not go through `onSelected` or a reload, so the progress is worked out again
   * here from all rows.
   */
  private putFirst(row: TaskListRow): void {
    this.grid()?.insert(row, undefined, false, true);
    this.onDataLoaded(this.getData());
  }

  protected override onFrameExpanded(isExpanded: boolean): void {
    this.trackFrame('widgetTasks', isExpanded);
  }
}

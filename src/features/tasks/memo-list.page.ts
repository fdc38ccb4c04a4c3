/*
 * Shows the tasks of one list in two groups, open and done, and keeps both in step with what the
 * user does. Setting `list` starts a read through an effect; the answer is split by `done` into
 * two signals, from which the template's parts are computed. Ticks, edits and deletions change
 * those signals through `take` and `drop`. Ticks and deletions do so before the backend has
 * answered, and are undone if the request fails. On closing, ticks still held by the list elements
 * are reported first, then both groups go back as the result.
 */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type OnInit,
  computed,
  effect,
  signal,
  untracked,
  viewChildren,
  ElementRef,
} from '@angular/core';
import '@design-system/cards/memos/zux-memo-list';
import type { ZuxMemoListComponent } from '@design-system/cards/memos/zux-memo-list';
import type { MemoRecord } from '@design-system/cards/memos/memo';
import '@design-system/foundation/components/zux-loader';
import { orWithoutNetwork } from '@core/data/failures';
import { Latest } from '@helpers/async';
import { isEntityCreator } from '@helpers/entities';
import { isDeepEqual } from '@helpers/objects';
import '@design-system/widgets/overlays/zux-failure';
import '@design-system/widgets/zux-ion-content';
import '@forms/chrome/zux-form-footer';
import type { Memo } from '@models/memo.model';
import { BasePage } from '@shell/pages/base.page';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import type { Back } from '@shell/pages/standing-pages';
import { firstValueFrom } from 'rxjs';

/**
 * Both groups as they stand when the page closes. There is no such result after the whole list was
 * deleted.
 */
export interface MemoListResult {
  active: Memo[];
  done: Memo[];
}

/** The tasks of one list: open ones, and those that are done. */
@Component({
  selector: 'memo-list-page',
  imports: [PageHeaderComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [closeIcon]="closeIcon()" (closed)="close()">
      {{ list()[0] }}
      @if (!isOffline() && isShowMoreVisible()) {
        <zux-icon-button slot="end" icon="more" text="MORE" (click)="onShowMore($event)" />
      }
    </app-page-header>
    <zux-ion-content class="page-body" [scrollEvents]="true">
      @if (isAnimationFinished()) {
        @for (part of parts(); track part.type) {
          <zux-memo-list
            #part
            [type]="part.type"
            [memos]="part.memos"
            [text]="part.memos.length + ''"
            [modalHost]="modalHost"
            (memoUpdate)="onMemoUpdate($event.detail)"
            (memoEdit)="onMemoEdit($event.detail)"
            (memoDelete)="onMemoDelete($event.detail)"
            (usersView)="onUsersView($event.detail)"
          />
        }
        @if (isMissing()) {
          <zux-failure (retry)="fetchMemos(list())" />
        }
      }
    </zux-ion-content>
    @if (isLoading()) {
      <zux-loader size="large" class="absolute" />
    }
    <zux-form-footer [buttons]="footer" />
  `,
  styles: `
    :host {
      display: flex;
      position: relative;
      flex-direction: column;
      height: 100%;
    }
  `,
})
export class MemoListPageComponent extends BasePage implements OnInit {
  /** The tags that identify the list. */
  readonly list = signal<string[]>([]);

  protected readonly memosActive = signal<Memo[]>([]);
  protected readonly memosDone = signal<Memo[]>([]);
  /**
   * A group without tasks is left out: with no open and three done tasks, only the closed part is
   * drawn.
   */
  protected readonly parts = computed(() =>
    [
      { type: 'open' as const, memos: this.memosActive() as MemoRecord[] },
      { type: 'closed' as const, memos: this.memosDone() as MemoRecord[] },
    ].filter(({ memos }) => memos.length),
  );
  /** There is no network, and the device does not have the tasks. */
  protected readonly isMissing = signal(false);
  /**
   * One task of the user's own is enough, since renaming and deleting a list only touch the tasks
   * that he has created.
   */
  protected readonly isShowMoreVisible = computed(() =>
    [...this.memosActive(), ...this.memosDone()].some((memo) => isEntityCreator(memo, this.session)),
  );
  /**
   * On the web, the edit form opens inside this page's element. Elsewhere null is passed on, and
   * the form gets no host.
   */
  protected readonly modalHost = this.coreConfig.isWeb() ? this.el.nativeElement : null;
  /**
   * The permission is read once, when the page is created. The list is read on each click, so a
   * new task gets the current name after a renaming.
   */
  protected readonly footer = this.permissions.canCreateMemo
    ? [{ text: this.translate.get('NEWTASK'), color: 'app-color', handler: () => this.utils.showMemoCreate(this.list()) }]
    : [];
  /**
   * Tells the newest read from older ones that are still under way.
   */
  private readonly reading = new Latest();
  private readonly lists = viewChildren<ElementRef<ZuxMemoListComponent>>('part');

  constructor() {
    super();
    // Also runs when the page shows another list, or the list was renamed.
    effect(() => {
      // The signal starts empty, and nothing is read until it has a tag.
      const list = this.list();
      // Signals that are read while `fetchMemos` starts must not become dependencies of the
      // effect, or their changes would start another read.
      if (list.length) untracked(() => void this.fetchMemos(list));
    });
  }

  override ngOnInit(): void {
    super.ngOnInit();
    // The tags must match as a whole: a task tagged A and B does not belong to the list that is
    // tagged only A.
    this.addSubscription(this.utils.memoCreated$, (memo) => {
      if (isDeepEqual(memo['tags'], this.list())) this.take(memo as Memo);
    });
  }

  protected override onBack({ isOld }: Back): void {
    if (isOld && !this.network.isOffline()) void this.fetchMemos(this.list());
  }

  async fetchMemos(list: string[]): Promise<void> {
    // Must come before the first wait. If list A is read and then list B, and the answer for A
    // arrives last, the check below discards it and B stays on screen.
    const isLatest = this.reading.start();
    await this.busy(async () => {
      const options = {
        collectionName: 'memos',
        customFilter: { tags: { eq: list } },
        sorts: [{ colId: 'duedate', sort: 'asc' }],
        skip: 0,
      };
      const reading = this.broker.getAll<Memo>({ ...options, limit: -1, noCount: true });
      const memos = await firstValueFrom(reading.pipe(orWithoutNetwork(null)));
      if (!isLatest()) return;
      // Only null counts as missing. An empty array is truthy, so a list without tasks shows no
      // failure.
      this.isMissing.set(!memos);
      // The groups keep what they had, so tasks that were already on screen stay there.
      if (!memos) return;
      // Filtering keeps the order by due date within each group. Tasks that `take` adds later go
      // to the front, whatever their date.
      this.memosActive.set(memos.filter(({ done }) => !done));
      this.memosDone.set(memos.filter(({ done }) => done));
    });
  }

  onMemoUpdate(memo: Memo): void {
    void this.saveTick(memo);
  }

  /** Stores the tick. The list already shows it. */
  private async saveTick(memo: Memo): Promise<void> {
    const { user } = this.session;
    const { _id, done } = memo;
    const before = { owner: memo.owner, ownerRef: memo.ownerRef };
    // A done task belongs to the person who ticked it. Taking the tick away clears both the owner
    // and the finishing date, as both become null.
    const ownerRef = done && user ? user._id : null;
    const finishedDate = done ? new Date() : null;
    // The page needs the whole user to show the owner, while the request below only sends the
    // reference.
    this.take({ ...memo, owner: ownerRef ? user : null, ownerRef, finishedDate } as Memo);
    try {
      await firstValueFrom(this.broker.patch('memos', { _id, done, ownerRef, finishedDate }));
    } catch (error) {
      // The task that came with the event already has the new tick, so `done` is turned round to
      // bring it back to its former group. It goes to the front there, not to its old place.
      this.take({ ...memo, ...before, done: !done });
      await this.utils.showGenericError(error);
    }
  }

  async onMemoEdit(memo: Memo): Promise<void> {
    const saved = await this.utils.showMemoEdit(memo, this.modalHost);
    if (!saved) return;
    // What was saved is laid over the task, so fields that the answer lacks keep their values.
    const changed = { ...memo, ...saved } as Memo;
    // When the edit has changed the tags, the task now belongs to another list and leaves this
    // one.
    if (isDeepEqual(changed.tags, this.list())) this.take(changed);
    else this.drop(changed);
  }

  onMemoDelete(memo: Memo): void {
    void this.deleteMemo(memo);
  }

  private async deleteMemo(memo: Memo): Promise<void> {
    this.drop(memo);
    try {
      await firstValueFrom(this.broker.delete('memos', memo._id));
    } catch (error) {
      // Puts the task back at the front of its group.
      this.take(memo);
      await this.utils.showGenericError(error);
    }
  }

  onUsersView(userIds: string[]): void {
    void this.utils.showUsersReadonly({ userIds });
  }

  protected onShowMore(event: Event): void {
    const buttons = [
      { text: this.translate.get('RENAME'), icon: 'pen', handler: () => this.rename() },
      { text: this.translate.get('DELETE'), icon: 'delete', cssClass: 'danger', handler: () => this.delete() },
    ];
    // `currentTarget` is only set while the event is being handled, so it has to be read here,
    // before any wait.
    void this.dialog.actionsheet({ buttons }, event.currentTarget as Element, event);
  }

  /** Ticks that the user has set a moment ago are stored, too. */
  protected async close(): Promise<void> {
    // This has to come before the groups are read: `saveTick` moves a task before its first wait,
    // so a tick reported during this call is already in the result.
    for (const { nativeElement } of this.lists()) nativeElement.reportTicks();
    await this.closeModal({ active: this.memosActive(), done: this.memosDone() } satisfies MemoListResult);
  }

  /** The ticks are stored, however the user closes the page. */
  beforeDismiss(): Promise<void> {
    return this.close();
  }

  private async rename(): Promise<void> {
    const list = await this.utils.showMemoListEdit(this.list());
    // The new value makes the effect read again. Tasks of other people keep the old tag, so they
    // disappear from this page.
    if (list) this.list.set(list);
  }

  private async delete(): Promise<void> {
    if (await this.utils.showMemoListDelete(this.list())) await this.closeModal();
  }

  /** Moves the task to the open or the done ones. */
  private take(memo: Memo): void {
    // Removing the task first keeps its id from appearing twice, so the same method adds, replaces
    // and moves.
    this.drop(memo);
    (memo.done ? this.memosDone : this.memosActive).update((memos) => [memo, ...memos]);
  }

  private drop({ _id }: Memo): void {
    // Both groups are searched, because `done` may just have changed and no longer tells where the
    // task was.
    for (const memos of [this.memosActive, this.memosDone]) memos.update((all) => all.filter((memo) => memo._id !== _id));
  }
}

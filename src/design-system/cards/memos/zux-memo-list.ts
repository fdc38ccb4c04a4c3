/**
 * The open tasks of a list, or the done ones, under a heading that folds them. It saves nothing: it marks a task as done
 * and tells its page, which saves.
 */
import { formatNumber } from '@helpers/format';
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import '../../foundation/components/zux-icon';
import '../../foundation/components/zux-loader';
import '../../foundation/fields/zux-form-checkbox';
import { isWebHost } from '@helpers/device';
import { escapeMarkup } from '@helpers/markup';
import { translateKey } from '@helpers/texts';
import { presentModal } from '../../foundation/overlays/presenters';
import { baseStyles } from '../../foundation/theme/base-styles';
import { type Given, type Raising, ZuxElement } from '../../foundation/zux-element';
import '../../widgets/lists/zux-avatars';
import '../../widgets/lists/zux-ion-infinite-scroll';
import type { ZuxIonInfiniteScroll } from '../../widgets/lists/zux-ion-infinite-scroll';
import '../../widgets/lists/zux-ion-infinite-scroll-content';
import '../../widgets/lists/zux-ion-item';
import '../../widgets/lists/zux-ion-item-options';
import '../../widgets/lists/zux-ion-item-sliding';
import type { ZuxIonItemSliding } from '../../widgets/lists/zux-ion-item-sliding';
import '../../widgets/lists/zux-ion-list';
import '../../widgets/zux-badge';
import '../../widgets/zux-img';
import '../../widgets/zux-truncate';
import {
  type MemoListType,
  type MemoRecord,
  confirmDeletion,
  isAssignee,
  isCreator,
  memoStyles,
  pictureOfMemo,
  renderDoneBy,
  renderDueDate,
} from './memo';
import { memoListStyles } from './zux-memo-list.styles';
import type { MemoAnswer } from './zux-memo-list-dialog';

/** How many tasks are drawn at first, and how many more each time that the reader wants to see more. */
const SLICE = 20;
/** Milliseconds for which a tick can be seen before the task moves to the other list. */
const TICK_SHOWN = 1000;

/**
 * A tick takes this path: onTick writes `done` into the task and starts a timer, `ticked` holds
 * the pair while the row shows its new state, and reportTick then sends memoUpdate. Moving the
 * task to the other list is left to the page. Swipe buttons and dialog end in the same events,
 * which carry the task itself.
 */
@customElement('zux-memo-list')
export class ZuxMemoListComponent extends ZuxElement {
  static override styles = [baseStyles, memoStyles, memoListStyles];

  /**
   * Shown as given, neither sorted nor filtered by `done`, so the page must pass the tasks that
   * belong to `type`. Each `_id` must be unique, as rows are keyed by it.
   */
  @property({ attribute: false }) memos: MemoRecord[] = [];
  @property() type: MemoListType = 'open';
  /** The number of tasks, as the page writes it. */
  @property() text?: string;
  /**
   * Puts a loader in place of the rows; the heading stays.
   */
  @property({ type: Boolean }) showLoader = false;
  /** The element in which the dialog of a task opens, on the web. */
  @property({ attribute: false }) modalHost?: Element | null;

  @state() private collapsed = false;
  @state() private numberOfMemosToRender = SLICE;
  /** Tasks that were ticked a moment ago, and of which the page does not know yet. */
  @state() private ticked: ReadonlyMap<MemoRecord, number> = new Map();

  /** Tells the page at once about ticks that it does not know yet. To be called before the list is closed. */
  reportTicks(): void {
    // reportTick puts a new map in place of `ticked` each time, so this loop goes on undisturbed
    // over the old one.
    for (const memo of this.ticked.keys()) this.reportTick(memo);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    // Ticks still waiting for their timer are reported now and not up to a second later, when the
    // list is gone.
    this.reportTicks();
  }

  protected override render() {
    const { memos, type, collapsed } = this;
    // Without tasks even the heading is left out.
    if (!memos?.length) return nothing;
    const title = { open: 'TASKS', closed: 'COMPLETED' }[type] ?? '';
    // The badge counts all tasks given, also those not drawn yet.
    return html`
      <button class="heading" type="button" aria-expanded=${!collapsed} @click=${this.toggle}>
        <h2>${title ? translateKey(title) : ''}</h2>
        <zux-badge
          text=${formatNumber(memos.length)}
          size="extra-small"
          color=${type === 'open' ? 'danger-to-danger-20' : 'app-color-to-app-color-20'}
        ></zux-badge>
        <zux-icon name=${collapsed ? 'arrow-down' : 'arrow-up'} size="small"></zux-icon>
      </button>
      ${collapsed ? nothing : this.renderBody()}
    `;
  }

  private renderBody() {
    const { memos, numberOfMemosToRender: count, showLoader } = this;
    if (showLoader) {
      return html`
        <zux-loader size="large" class="fixed backdrop"></zux-loader>
      `;
    }
    // Keys tie each row to its task, so the state of a row does not slip to its neighbour when a
    // task leaves the list. With 45 tasks the count goes 20, 40, 60; at 60 the slice simply ends
    // at 45 and the scroll is disabled.
    return html`
      <zux-ion-list>
        ${repeat(
          memos.slice(0, count),
          ({ _id }) => _id,
          (memo) => this.renderRow(memo),
        )}
      </zux-ion-list>
      <zux-ion-infinite-scroll ?disabled=${count >= memos.length} @ionInfinite=${this.showMore}>
        ${
          count < memos.length
            ? html`
                <zux-ion-infinite-scroll-content loadingSpinner="dots"></zux-ion-infinite-scroll-content>
              `
            : nothing
        }
      </zux-ion-infinite-scroll>
    `;
  }

  /**
   * Swiping exists only outside the web and only for the creator of the task. On the web, edit and
   * delete are reached through the dialog.
   */
  private renderRow(memo: MemoRecord) {
    const item = html`
      <zux-ion-item lines="none">${this.renderContent(memo)}</zux-ion-item>
    `;
    return html`
      <div class="memo" attr-name=${memo._id} data-id=${memo._id}>
        ${
          isWebHost(this)
            ? item
            : html`
                <zux-ion-item-sliding>${item} ${isCreator(memo) ? this.renderSwipe(memo) : nothing}</zux-ion-item-sliding>
              `
        }
      </div>
    `;
  }

  private renderContent(memo: MemoRecord) {
    const { title = '', description, imageData, users = [] } = memo;
    const isReadonly = !isAssignee(memo);
    // `done` already holds the new value here: a task ticked in the open list is 'selected', one
    // unticked in the closed list 'unselected'. Without a recent tick there is no extra class.
    const tick = this.ticked.has(memo) ? (memo.done ? 'selected' : 'unselected') : '';
    // The checkbox stands beside the button and not in it, so a tick does not open the dialog.
    return html`
      <div class="row ${this.type} ${isReadonly ? 'readonly' : ''} ${tick}">
        <div class="check">${this.renderCheck(memo, isReadonly)}</div>
        <button class="body" type="button" aria-haspopup="dialog" @click=${() => this.openDialog(memo)}>
          <span class="title">${title}</span>
          <span class="right">
            <zux-avatars size="small" layout="stack" .users=${users} .maxDisplay=${3}></zux-avatars>
            ${renderDueDate(memo, this.type)}
          </span>
          ${
            imageData
              ? html`
                  <zux-img type="background" src=${pictureOfMemo(memo)}></zux-img>
                `
              : nothing
          }
          ${
            description
              ? html`
                  <zux-truncate class="description" maxLength="100" byWords content=${escapeMarkup(description)}></zux-truncate>
                `
              : nothing
          }
          ${renderDoneBy(memo)}
        </button>
      </div>
    `;
  }

  private renderCheck(memo: MemoRecord, isReadonly: boolean) {
    const isClosed = this.type === 'closed';
    // For the second in which the tick is shown, an icon of the new state replaces the checkbox.
    // So the task cannot be ticked again, which would start a second timer.
    if (this.ticked.has(memo)) {
      return html`
        <zux-icon name=${isClosed ? 'circle' : 'check'} color=${isClosed ? 'dark-to-light' : 'app-color'}></zux-icon>
      `;
    }
    // The value comes from the list and not from `done`: in an open list each box starts empty.
    return html`
      <zux-form-checkbox
        aria-label=${memo.title ?? nothing}
        .value=${isClosed}
        ?disabled=${isReadonly}
        @inputChanged=${(event: CustomEvent<boolean>) => this.onTick(event, memo, isReadonly)}
      ></zux-form-checkbox>
    `;
  }

  private renderSwipe(memo: MemoRecord) {
    return html`
      <zux-ion-item-options side="end">
        <button type="button" class="stable" @click=${(event: Event) => this.edit(event, memo)}>
          <zux-icon name="pen"></zux-icon>
          ${translateKey('ZUVEXAEDIT')}
        </button>
        <button type="button" class="danger" @click=${(event: Event) => this.delete(event, memo)}>
          <zux-icon name="delete" color="light"></zux-icon>
          ${translateKey('DELETE')}
        </button>
      </zux-ion-item-options>
    `;
  }

  private readonly toggle = (): void => {
    this.collapsed = !this.collapsed;
    // A list that is folded and opened again starts with the first 20 tasks.
    this.numberOfMemosToRender = SLICE;
  };

  private readonly showMore = ({ target }: Event): void => {
    if (this.numberOfMemosToRender >= this.memos.length) return;
    this.numberOfMemosToRender += SLICE;
    // Called at once, since the tasks are already in memory and only more of them have to be
    // drawn.
    (target as ZuxIonInfiniteScroll).complete();
  };

  private onTick(event: CustomEvent<boolean>, memo: MemoRecord, isReadonly: boolean): void {
    // The page should hear of the tick through memoUpdate, and not from the checkbox as well.
    event.stopPropagation();
    if (isReadonly) return;
    // Written into the page's own object, before anything is reported.
    memo.done = event.detail;
    const timer = window.setTimeout(() => this.reportTick(memo), TICK_SHOWN);
    // A new map and not a `set` on the old one, because Lit redraws only when the reference
    // changes.
    this.ticked = new Map([...this.ticked, [memo, timer]]);
  }

  /**
   * Called by the timer, or earlier by reportTicks. The task leaves `ticked` before the event goes
   * out, so a listener that calls reportTicks in turn does not report it twice.
   */
  private reportTick(memo: MemoRecord): void {
    // Stops the timer on an early report; if it has already run, this does nothing.
    clearTimeout(this.ticked.get(memo));
    // Tasks are matched as objects and not by `_id`, so a copy of a ticked task does not count as
    // ticked.
    this.ticked = new Map([...this.ticked].filter(([other]) => other !== memo));
    this.emit('memoUpdate', memo);
  }

  private edit(event: Event, memo: MemoRecord): void {
    this.emit('memoEdit', memo);
    rowOf(event)?.close();
  }

  private async delete(event: Event, memo: MemoRecord): Promise<void> {
    // The row is looked up before the wait, because the target of an event may change once it has
    // been handled.
    rowOf(event)?.close();
    if (await confirmDeletion()) this.emit('memoDelete', memo);
  }

  private async openDialog(memo: MemoRecord): Promise<void> {
    // Loads the dialog when it is first needed. It must be defined before the element is created,
    // so that `memo` and `type` go through its reactive properties.
    await import('./zux-memo-list-dialog');
    const dialog = Object.assign(document.createElement('zux-memo-list-dialog'), { memo, type: this.type });
    // Sent when the dialog is about to open, whatever the user does in it.
    this.emit('memoSelect', memo);
    const [enter, leave] = isWebHost(this)
      ? ['fadeEnterAnimation', 'fadeLeaveAnimation']
      : ['slideXEnterReverseAnimation', 'slideXLeaveReverseAnimation'];
    // Waits until the dialog is closed; its answer is in `data`.
    const answer = await presentModal<MemoAnswer>(dialog, null, 'quickview', enter, leave, true, false, this.modalHost);
    const action = answer?.data?.action;
    // Closed without a choice, so there is nothing to tell the page.
    if (!action) return;
    const events = { edit: 'memoEdit', delete: 'memoDelete', update: 'memoUpdate' } as const;
    // The only answer that sends ids of people instead of the task, which is why it is missing
    // from the map above.
    if (action === 'users')
      this.emit(
        'usersView',
        (memo.users ?? []).map(({ _id }) => _id),
      );
    else this.emit(events[action], memo);
  }
}

/**
 * Climbs from whatever was hit, such as the icon in a button, to the swiped row; null where there
 * is none. Being a constant below the class is no problem, as it is read only when an event comes.
 */
const rowOf = ({ target }: Event): ZuxIonItemSliding | null => (target as Element).closest('zux-ion-item-sliding');

declare global {
  interface HTMLElementTagNameMap {
    'zux-memo-list': Raising<
      ZuxMemoListComponent,
      {
        memoDelete: Given;
        memoEdit: Given;
        memoUpdate: Given;
        /**
         * The `_id` of each person of the task, empty if it has none.
         */
        usersView: string[];
      }
    >;
  }
}

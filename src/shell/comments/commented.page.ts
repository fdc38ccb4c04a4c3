/** A page about one record with the comments on it: beside it on the desktop, behind a tab on the phone. */
import { Directive, Input, type Signal, computed, viewChild } from '@angular/core';
import type { ButtonConfig } from '@helpers/actions';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import { BasePage, type TabChange } from '../pages/base.page';
import { CommentedFrameComponent } from './commented-frame.component';

@Directive()
export abstract class CommentedPage extends BasePage {
  /** The comment that was named by the link or notification, which the page shows. */
  @Input() entityCommentId?: string;

  /** The actions behind the button at the end of the head. */
  abstract readonly moreActions: Signal<ButtonConfig[]>;

  private readonly frame = viewChild(CommentedFrameComponent);
  readonly hasComments = computed(() => this.tabs().length > 1);

  /** The tabs, with the number of comments. */
  readonly countedTabs = computed(() =>
    this.tabs().map((tab) => ({
      ...tab,
      title: this.translate.get(tab.title, { smart_count: 2 }),
      ...(tab.value === 'comment' && { notif: this.totalCommentsCount() || this.hasUnreadComments() }),
    })),
  );
  readonly isOnComments = computed(() => !this.coreConfig.isWeb() && this.selectedTab()?.value === 'comment');

  /** The record on the page, by its collection and id. */
  abstract commentedRecord(): { type: string; id?: string };

  /** To be called once it is known whether the record can have comments. */
  protected initComments(hasComments: boolean): void {
    this.tabs.set([{ title: 'SUMMARY', value: 'summary' }, ...(hasComments ? [{ title: 'COMMENTS', value: 'comment' }] : [])]);
    const first = this.entityCommentId && !this.coreConfig.isWeb() ? 1 : this.selectedTabIndex();
    this.selectTab(this.tabs()[first] ?? this.tabs()[0]);
    if (this.isOnComments()) this.markAsRead();
  }

  /** Opens the panel when a link named a comment. To be called once the panel has been drawn. */
  protected openWantedComments(): void {
    if (this.entityCommentId && this.coreConfig.isWeb() && !this.showComments()) this.toggleComments();
  }

  toggleComments(): void {
    const panel = this.frame()?.panel()?.nativeElement;
    const { type, id } = this.commentedRecord();
    if (panel && id) void this.onToggleComments(panel, id, type);
  }

  close(): Promise<void> {
    if (!this.isQuickview()) return this.closeModal();
    this.onCloseQuickview();
    return Promise.resolve();
  }

  onShowMore(event: Event): void {
    void openActionSheet(this.moreActions(), '', {}, event.currentTarget as Element, event, 'below');
  }

  onCommentTab(event: TabChange): void {
    const wasOnComments = this.isOnComments();
    this.onTabSelected(event, true);
    if (wasOnComments || this.isOnComments()) this.markAsRead();
  }

  override ngOnDestroy(): void {
    // Others may have written while the comments were shown.
    if (this.session.userId && (this.showComments() || this.isOnComments())) this.markAsRead();
    super.ngOnDestroy();
  }

  private markAsRead(): void {
    const { type, id } = this.commentedRecord();
    if (id) this.onUpdateCommentsLastRead(type, id);
  }
}

/** A page about one record with the comments on it: beside it on the desktop, behind a tab on the phone. */
import { Directive, type ElementRef, Input, computed, viewChild } from '@angular/core';
import { BasePage, type TabChange } from '../pages/base.page';

@Directive()
export abstract class CommentedPage extends BasePage {
  /** The comment for which somebody came. */
  @Input() entityCommentId?: string;

  private readonly panel = viewChild<ElementRef<HTMLElement>>('panel');

  /** With the number of comments. */
  protected readonly countedTabs = computed(() =>
    this.tabs().map((tab) => ({
      ...tab,
      title: this.translate.get(tab.title, { smart_count: 2 }),
      ...(tab.value === 'comment' && { notif: this.totalCommentsCount() || this.hasUnreadComments() }),
    })),
  );
  protected readonly isOnComments = computed(() => !this.coreConfig.isWeb() && this.selectedTab()?.value === 'comment');

  /** The record on the page, by its collection and id. */
  protected abstract commentedRecord(): { type: string; id?: string };

  /** Called once it is known whether there can be comments. */
  protected initComments(hasComments: boolean): void {
    this.tabs.set([{ title: 'SUMMARY', value: 'summary' }, ...(hasComments ? [{ title: 'COMMENTS', value: 'comment' }] : [])]);
    const first = this.entityCommentId && !this.coreConfig.isWeb() ? 1 : this.selectedTabIndex();
    this.selectTab(this.tabs()[first] ?? this.tabs()[0]);
    if (this.isOnComments()) this.markAsRead();
  }

  /** Once the panel stands. */
  protected openWantedComments(): void {
    if (this.entityCommentId && this.coreConfig.isWeb() && !this.showComments()) this.toggleComments();
  }

  protected toggleComments(): void {
    const panel = this.panel()?.nativeElement;
    const { type, id } = this.commentedRecord();
    if (panel && id) void this.onToggleComments(panel, id, type);
  }

  protected onCommentTab(event: unknown): void {
    this.onTabSelected(event as TabChange, true);
    if (this.isOnComments()) this.markAsRead();
  }

  private markAsRead(): void {
    const { type, id } = this.commentedRecord();
    if (id) this.onUpdateCommentsLastRead(type, id);
  }
}

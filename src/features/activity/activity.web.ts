/*
 * Draws the desktop layout in two halves: the list of notifications on the left, and a detail
 * section that shows a placeholder until something opens there. ActivityPage supplies the lists
 * and handlers. Once the view exists, the detail element becomes modalHost, and from then on a
 * chosen notification is opened with that element as its host.
 */
import { type AfterViewInit, Component, type ElementRef, viewChild } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/zux-tag';
import '@design-system/widgets/people/zux-welcome-banner';
import '@design-system/foundation/components/zux-icon-button';
import { LiveListComponent } from '@shell/pages/live-list.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { splitLeftStyles } from '@shell/pages/split-left';
import { LIST_SCHEMAS } from '@shell/pages/tabbed-list.page';
import { ActivityPage } from './activity.page';
import { INBOX_VIEWS, inboxStyles } from './inbox-views';

/** The list of notifications, and beside it the record to which the chosen one leads. */
@Component({
  selector: 'app-activity-page',
  imports: [LiveListComponent, PageHeaderComponent, TranslatePipe],
  schemas: LIST_SCHEMAS,
  host: { class: 'split-left' },
  template: `
    <section class="list">
      <app-page-header [isClosable]="isModal()" (closed)="closeModal()">{{ title | translate }}</app-page-header>
      <zux-ion-content class="page-body">
        ${INBOX_VIEWS}
        @for (tab of shown(); track tab.value) {
          <app-live-list [list]="tab.list" />
        }
      </zux-ion-content>
    </section>
    <section #detail class="detail">
      <zux-empty-state type="activity" />
      <zux-welcome-banner [mainText]="'NOTIFICATIONPLACEHOLDER'" [subText]="'WEBSUBPLACEHOLDERGENERIC' | translate" />
    </section>
    @if (isLoading()) {
      <zux-loader size="large" class="fixed" />
    }
  `,
  styles: [splitLeftStyles, inboxStyles],
})
export class ActivityWebPageComponent extends ActivityPage implements AfterViewInit {
  /**
   * Replaces the general title 'ACTIVITY', since on the web getLists returns nothing but the
   * notification tab.
   */
  protected override readonly title = 'NOTIFICATIONS';
  private readonly detail = viewChild.required<ElementRef<HTMLElement>>('detail');

  ngAfterViewInit(): void {
    // A required view query throws when it is read before the view has been created, so the
    // element is taken here and not in a field initializer or constructor.
    this.modalHost = this.detail().nativeElement;
  }

  /** Closes what is open beside the list before the next notification opens there. */
  protected override async onNotificationSelect(notification: EntityBase): Promise<void> {
    // The answer of leave decides: if it is falsy, the new notification is not opened. Awaiting it
    // also keeps the old and the new detail from using the same host at once.
    if (await this.dialog.leave(this.modalHost)) await super.onNotificationSelect(notification);
  }
}

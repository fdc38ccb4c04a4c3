/*
 * Draws the phone layout around the state and handlers inherited from ActivityPage. As a modal it
 * shows a header that can be closed, otherwise a title that is there only to be heard. The tab bar
 * appears only when there is more than one tab, and the row of inbox views only while the
 * notification tab is selected. Each tab in shown() gets its own live list, and choosing a
 * notification comes back through onNotificationSelect.
 */
import { Component } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/zux-tag';
import { CreateButtonComponent } from '@shell/pages/create-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { LiveListComponent } from '@shell/pages/live-list.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { LIST_SCHEMAS } from '@shell/pages/tabbed-list.page';
import { ActivityPage } from './activity.page';
import { INBOX_VIEWS, inboxStyles } from './inbox-views';

@Component({
  selector: 'app-activity-page',
  imports: [CreateButtonComponent, LiveListComponent, PageHeaderComponent, TranslatePipe],
  schemas: LIST_SCHEMAS,
  template: `
    @if (isModal()) {
      <app-page-header closeIcon="left" (closed)="closeModal()">{{ title | translate }}</app-page-header>
    } @else {
      <h1 class="only-heard">{{ title | translate }}</h1>
    }
    @if (tabs().length > 1) {
      <zux-header>
        <zux-tabs [tabs]="tabs()" [initialIndex]="selectedTabIndex()" (tabSelected)="onTab($event)" />
      </zux-header>
    }
    <zux-ion-content class="page-body">
      <zux-ion-refresher slot="fixed" (ionRefresh)="onPull($event)" />
      @if (selectedTab()?.value === 'notification') {
        ${INBOX_VIEWS}
      }
      @for (tab of shown(); track tab.value) {
        <app-live-list [list]="tab.list" />
      }
    </zux-ion-content>
    @if (permissions.canInviteNewLearners || permissions.canSendCourseReminders) {
      <app-create-button text="CREATEALLHEADING" (click)="utils.onUsersActions()" />
    }
    @if (isLoading()) {
      <zux-loader size="large" class="fixed" />
    }
  `,
  styles: inboxStyles,
})
export class ActivityMobilePageComponent extends ActivityPage {
  protected override async onNotificationSelect(
    notification: Parameters<ActivityPage['onNotificationSelect']>[0],
  ): Promise<void> {
    // The modal has to be gone before the detail opens, so the closing is awaited first. Outside a
    // modal this step is skipped and the notification opens at once.
    if (this.isModal()) await this.closeModal();
    await super.onNotificationSelect(notification);
  }
}

/*
 * Shows the same inbox list as the activity pages, but fixed to the 'all' view and without the row
 * that switches views. TabbedListPage and its shared template do the rest, with getLists supplying
 * a single tab.
 */
import { Component, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { CreateButtonComponent } from '@shell/pages/create-button.component';
import { LIST_IMPORTS, LIST_SCHEMAS, LIST_TEMPLATE, type ListTab, TabbedListPage } from '@shell/pages/tabbed-list.page';
import { Inbox } from './inbox';

/** All notifications of the user, in one plain list. */
@Component({
  selector: 'app-notifications-page',
  imports: [CreateButtonComponent, LIST_IMPORTS],
  schemas: LIST_SCHEMAS,
  template: `
    ${LIST_TEMPLATE}
    @if (!isWeb && (permissions.canInviteNewLearners || permissions.canSendCourseReminders)) {
      <app-create-button text="CREATEALLHEADING" (click)="utils.onUsersActions()" />
    }
  `,
})
export class NotificationsPageComponent extends TabbedListPage {
  protected readonly title = 'NOTIFICATIONS';
  private readonly inbox = inject(Inbox);

  protected getLists(): ListTab[] {
    // Details open without a host element here, unlike on the web's activity page, which passes
    // its detail section.
    const list = this.inbox.getList('all', (row) => this.utils.showNotificationDetail(row as EntityBase));
    return [{ title: 'NOTIFICATIONS', value: 'all', list }];
  }
}

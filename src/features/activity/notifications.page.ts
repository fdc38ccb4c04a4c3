import { Component, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { TranslatePipe } from '@core/services/translate.pipe';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import { LiveListComponent } from '@shell/pages/live-list.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { LIST_SCHEMAS, LIST_TEMPLATE, type ListTab, TabbedListPage } from '@shell/pages/tabbed-list.page';
import { Inbox } from './inbox';

/** All that was sent to the user, in one plain list. */
@Component({
  selector: 'app-notifications-page',
  imports: [FullscreenButtonComponent, LiveListComponent, PageHeaderComponent, TranslatePipe],
  schemas: LIST_SCHEMAS,
  template: LIST_TEMPLATE,
})
export class NotificationsPageComponent extends TabbedListPage {
  protected readonly title = 'NOTIFICATIONS';
  private readonly inbox = inject(Inbox);

  protected getLists(): ListTab[] {
    const list = this.inbox.getList('all', (row) => this.utils.showNotificationDetail(row as EntityBase));
    return [{ title: 'NOTIFICATIONS', value: 'all', list }];
  }
}

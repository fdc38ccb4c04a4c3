/** The list of the user's notifications. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { ActivityService } from '@core/services/activity.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { NotificationsService } from '@core/services/notifications.service';
import { TranslateService } from '@core/services/translate.service';
import type { EntityAction } from '@helpers/actions';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import type { LiveList } from '@shell/pages/live-list.component';
import { UtilsService } from '@shell/utils/utils.service';
import { type Observable, firstValueFrom, map } from 'rxjs';

export type InboxView = 'all' | 'important' | 'unread';

@Injectable({ providedIn: 'root' })
export class Inbox {
  private readonly activity = inject(ActivityService);
  private readonly notifications = inject(NotificationsService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);
  private readonly isWeb = inject(CoreConfigService).isWeb();

  /**
   * Builds one list for each view. 'important' differs from 'all' only in the argument for the
   * filters; 'unread' has its own empty text and a subquery in place of the asynchronous
   * transform. The service is shared, but each call returns new settings, so callers do not affect
   * each other.
   */
  getList(view: InboxView, onSelected: LiveList['onSelected']): LiveList {
    const { notifications } = this;
    const isUnread = view === 'unread';
    const settings: GridSettings = {
      collectionName: 'notifications',
      displayType: 'card-notification',
      emptyState: 'notification',
      ...(isUnread && { emptyStateDescription: 'ALLREAD' }),
      disableLoadingAnimation: true,
      showSearch: false,
      hideRefreshButton: true,
      hideTotal: true,
      filters: notifications.getNotificationsFilters(view === 'important'),
      sorts: notifications.getNotificationsSorts(),
      // In the list of unread notifications, none has to be marked as read.
      ...(isUnread
        ? { subQuery: notifications.getViewedSubQuery(true) }
        : { mapTransform: notifications.getTransformAsync(), mapTransformAsync: true }),
    };
    // Opened notifications count as read. The backend does not tell lists of that, so they are not read again.
    const opened = this.utils.notificationUpdated$.pipe(map((row) => ({ ...row, isViewedByMe: true })));
    // An opened row no longer belongs among the unread ones, so there it is reported as gone. In
    // the other views it stays and is reported as changed, with isViewedByMe set to true.
    return {
      settings,
      ...(isUnread ? { gone: opened } : { changed: opened }),
      // The grid is handed on as a function and called only after a row has been saved, so it need
      // not exist yet when the actions are built.
      rowActions: (grid) => this.getRowActions(grid) as GridSettings['secondaryActions'],
      onSelected,
    };
  }

  private getRowActions(grid: () => AppGridComponent): EntityAction<EntityBase>[] {
    const { activity, isWeb, translate, utils } = this;
    const mark = (
      [text, icon]: [string, string],
      isRead: boolean,
      save: (row: EntityBase) => Observable<unknown>,
    ): EntityAction<EntityBase> => ({
      icon,
      iconColor: 'light',
      cssClass: isWeb ? 'stable-hover' : 'bg-stable light',
      text: () => translate.get(text),
      // Exactly one of the two actions is visible on a row. If isViewedByMe is missing, it counts
      // as false: false !== true shows "mark as read", and false !== false hides "mark as unread".
      isVisible: (row) => Boolean(row['isViewedByMe']) !== isRead,
      handler: (row) =>
        utils.attempt(async () => {
          // The row changes in the grid only after the save has given a value. If the save fails,
          // the await throws, update is skipped and the row keeps its old state.
          await firstValueFrom(save(row));
          grid().update({ ...row, isViewedByMe: isRead });
        }),
    });
    return [
      mark(['MARKASREAD', 'read'], true, (row) => activity.viewNotification(row)),
      mark(['MARKASUNREAD', 'unread'], false, (row) => activity.unviewNotification(row)),
    ];
  }
}

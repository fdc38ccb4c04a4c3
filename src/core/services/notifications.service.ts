/** The user's notifications, and which of them he has read. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase, SubQuery } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import type { PagedResult, SortModel } from '@core/data/broker-options';
import { recordsWritten$ } from '@core/data/written-records';
import { SessionService } from '@core/session/session.service';
import type { Filters } from '@models';
import { type Observable, defaultIfEmpty, finalize, last, map, mergeMap, of, switchMap } from 'rxjs';
import { is } from '@models/filters';
import { ActivityService } from './activity.service';

/** The number of notifications that are marked as read at the same time. */
const AT_ONCE = 4;

@Injectable({ providedIn: 'root' })
export class NotificationsService {
  private readonly activity = inject(ActivityService);
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);

  getNotificationsFilters(isImportant = false): Filters {
    const mine = is('recipientsRef', 'inq', [this.session.userId]);
    return [[mine, ...(isImportant ? [is('important', 'eq', true)] : [])]];
  }

  getNotificationsSorts = (): SortModel => [{ colId: '_ect', sort: 'desc' }];

  /** Selects the notifications that the user has read; with `exclude` those that he has not read. */
  getViewedSubQuery(exclude: boolean): SubQuery {
    const where = { action: 'view', entityName: 'notifications', userRef: this.session.userId };
    return { collectionName: 'activity', where, field: '_id', values: 'entityRef', exclude };
  }

  /** Adds to each notification whether the user has read it, and how many people did something with it. */
  getTransformAsync =
    () =>
    <Page extends PagedResult>(page: Page): Observable<Page> => {
      if (!page.data.length) return of(page);
      return this.activity.getEntityStats(page.data.map(({ _id }) => _id)).pipe(
        map((stats) => {
          const data = page.data.map((row) => {
            const own = stats.filter((stat) => stat._id._id === row._id);
            const isViewedByMe = own.some(
              ({ _id, users }) => _id.action === 'view' && users.includes(String(this.session.userId)),
            );
            return { ...row, ...Object.fromEntries(own.map(({ _id, count }) => [`${_id.action}sCount`, count])), isViewedByMe };
          });
          return { ...page, data };
        }),
      );
    };

  markAllAsRead(): Observable<unknown> {
    return this.markAll(true);
  }

  markAllAsUnread(): Observable<unknown> {
    return this.markAll(false);
  }

  private markAll(isRead: boolean): Observable<unknown> {
    const mark = (notification: EntityBase) =>
      isRead ? this.activity.viewNotification(notification) : this.activity.unviewNotification(notification);
    const others = {
      collectionName: 'notifications',
      filters: this.getNotificationsFilters(),
      fields: ['_id'],
      subQuery: this.getViewedSubQuery(isRead),
      limit: 0,
      noCount: true as const,
    };
    return this.broker.getAll(others).pipe(
      switchMap((notifications) => notifications),
      mergeMap(mark, AT_ONCE),
      defaultIfEmpty(0),
      last(),
      // The backend does not tell lists of what somebody has seen.
      finalize(() => recordsWritten$.next('notifications')),
    );
  }
}

import { Injectable, inject } from '@angular/core';
import type { EntityStatRow } from '@contract/activity.procedures';
import type { ParamsOf } from '@contract/procedures';
import type { EntityBase, PipelineStage } from '@contract/wire';
import { ProceduresService } from '@core/data/procedures.service';
import { escapeRegExp } from '@helpers/text';
import type { Filters } from '@models';
import { type Observable, switchMap } from 'rxjs';
import { Notices } from './notices';
import type { Notice } from './push.service';

export type EntityAction = ParamsOf<'performEntityAction'> & {
  /** The user who gets `notificationData` as a push. */
  notifierId?: string | null;
  notificationData?: Notice | null;
};

/** Keeps what the user does with records: likes, views, answers to invitations. */
@Injectable({ providedIn: 'root' })
export class ActivityService {
  private readonly procedures = inject(ProceduresService);
  private readonly late = inject(Notices);

  /** Answers how many people have done so. */
  performEntityAction({ notifierId, notificationData, ...action }: EntityAction): Observable<number> {
    return this.procedures.call('performEntityAction', action).pipe(
      switchMap(async (count) => {
        if (notifierId && notificationData) this.late.send({ notice: notificationData, userIds: [notifierId] });
        return count;
      }),
    );
  }

  // People who have done something with a record

  getActionFilter = (entityRef: string, action: string): Filters => [
    [
      { field: 'entityRef', operator: { _id: 'eq' }, value: entityRef },
      { field: 'action', operator: { _id: 'eq' }, value: action },
    ],
  ];

  getEntityStats(ids: string[]): Observable<EntityStatRow[]> {
    return this.procedures.call('getEntityStats', { ids });
  }

  /**
   * The latest actions first, each with its person. A search looks for names, which are known only after the people have
   * been joined.
   */
  getActionAggregateOptions =
    () =>
    (skip: number, limit: number, _sorts?: unknown, search?: string | null): PipelineStage[] => {
      const page = [...(skip > 0 ? [{ $skip: skip }] : []), ...(limit > 0 ? [{ $limit: limit }] : [])];
      const people = [
        { $lookup: { from: 'user', localField: 'userRef', foreignField: '_id', as: 'user' } },
        { $unwind: '$user' },
      ];
      const words = search?.trim().split(/\s+/) ?? [];
      const named = words.filter(Boolean).map((word) => {
        const name = { $regex: escapeRegExp(word), $options: 'i' };
        return { $or: [{ 'user.firstName': name }, { 'user.lastName': name }] };
      });
      const latest = { $sort: { _ect: -1 } };
      return named.length ? [latest, ...people, { $match: { $and: named } }, ...page] : [latest, ...page, ...people];
    };

  /** Turns rows of actions into rows of the people who did them. */
  getUserTransform =
    () =>
    <Page extends { data: { user?: EntityBase }[] }>(page: Page): Page => ({
      ...page,
      data: page.data.map((row) => row.user ?? row),
    });

  viewNotification({ _id }: EntityBase): Observable<number> {
    return this.performEntityAction({ actionType: 'view', entityRef: _id, entityName: 'notifications' });
  }

  unviewNotification({ _id }: EntityBase): Observable<number> {
    return this.performEntityAction({ actionType: 'unview', entityRef: _id, entityName: 'notifications' });
  }
}

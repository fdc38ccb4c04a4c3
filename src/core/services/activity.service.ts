import { Injectable, inject } from '@angular/core';
import type { ParamsOf } from '@contract/procedures';
import type { EntityBase } from '@contract/wire';
import { ProceduresService } from '@core/data/procedures.service';
import { type Observable, switchMap } from 'rxjs';
import { type Notice, PushService } from './push.service';

export type EntityAction = ParamsOf<'performEntityAction'> & {
  /** Who is told of it, by a push with `notificationData`. */
  notifierId?: string | null;
  notificationData?: Notice | null;
};

/** Keeps what the user does with records: likes, views, answers to invitations. */
@Injectable({ providedIn: 'root' })
export class ActivityService {
  private readonly procedures = inject(ProceduresService);
  private readonly push = inject(PushService);

  /** Answers how many people have done so. */
  performEntityAction({ notifierId, notificationData, ...action }: EntityAction): Observable<number> {
    return this.procedures.call('performEntityAction', action).pipe(
      switchMap(async (count) => {
        // The action counts also when nobody can be told of it.
        if (notifierId && notificationData) this.push.notifyUserById(notifierId, notificationData).subscribe({ error: () => {} });
        return count;
      }),
    );
  }

  viewNotification({ _id }: EntityBase): Observable<number> {
    return this.performEntityAction({ actionType: 'view', entityRef: _id, entityName: 'notifications' });
  }

  unviewNotification({ _id }: EntityBase): Observable<number> {
    return this.performEntityAction({ actionType: 'unview', entityRef: _id, entityName: 'notifications' });
  }
}

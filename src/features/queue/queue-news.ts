/** Messages about a store's queue: its present state, and what has changed. */
import { Injectable, inject } from '@angular/core';
import type { QueueMessage } from '@contract/waitlist';
import { LocationsService } from '@core/services/locations/locations.service';
import { LogService } from '@core/services/log.service';
import { RealtimeService } from '@core/services/realtime.service';
import type { Location } from '@models/location.model';
import { EMPTY, type Observable, catchError, filter, map, merge, switchMap } from 'rxjs';

type Alert = Extract<QueueMessage, { type: 'location-status.alert' }>['data']['type'];
export type QueueStore = Location & { listChanges?: Record<string, number> };
/** `isWhole`: the state was loaded again after a lost connection, so any list may be outdated. */
export type QueueNews = { status: QueueStore; isWhole?: boolean } | { alert: Alert };

@Injectable({ providedIn: 'root' })
export class QueueNewsService {
  private readonly realtime = inject(RealtimeService);
  private readonly locations = inject(LocationsService);
  private readonly log = inject(LogService);

  /** Only emits changes: the caller loads the present state himself. */
  of(storeId: string): Observable<QueueNews> {
    const told = this.realtime.join(this.locations.getWaitlistChannel(storeId)).pipe(
      map((message) => message as QueueMessage),
      map((message): QueueNews | undefined => {
        if (message.type === 'location-status.updated' && message.after._id === storeId)
          return { status: message.after as QueueStore };
        const isAlert = message.type === 'location-status.alert' && message.data.locationRef === storeId;
        return isAlert ? { alert: message.data.type } : undefined;
      }),
      filter((news) => news !== undefined),
    );
    // Missed messages are not sent again, so the state is loaded.
    const missed = this.realtime.missed$.pipe(
      switchMap(() =>
        this.locations.getWaitlist(storeId).pipe(
          catchError((error: unknown) => {
            this.log.error('The queue could not be read again.', error);
            return EMPTY;
          }),
        ),
      ),
      map((status): QueueNews => ({ status, isWhole: true })),
    );
    return merge(told, missed);
  }
}

/** Messages about a store's queue: its present state, and what has changed. */
import { Injectable, inject } from '@angular/core';
import type { QueueMessage } from '@contract/waitlist';
import { LocationsService } from '@core/services/locations/locations.service';
import { LogService } from '@core/services/log.service';
import { RealtimeService } from '@core/services/realtime.service';
import type { Location } from '@models/location.model';
import { EMPTY, type Observable, catchError, filter, map, merge, switchMap } from 'rxjs';

type AlertData = Extract<QueueMessage, { type: 'location-status.alert' }>['data'];
/** `timeZone`: that of the store, whose opening hours go by its own clock. */
export type QueueStore = Location & { listChanges?: Record<string, number>; timeZone?: string };
/** `isWhole`: the state was loaded again after a lost connection, so any list may be outdated. */
export type QueueNews = { status: QueueStore; isWhole?: boolean } | { alert: AlertData['type'] };

/**
 * The news that a message has about the store, if any. Every field may be missing: an error here would stop all further
 * news.
 */
export function newsIn(message: unknown, storeId: string): QueueNews | undefined {
  const { type, after, data } = Object(message) as { type?: QueueMessage['type']; after?: QueueStore; data?: AlertData };
  if (type === 'location-status.updated' && after?._id === storeId) return { status: after };
  return type === 'location-status.alert' && data?.locationRef === storeId ? { alert: data.type } : undefined;
}

@Injectable({ providedIn: 'root' })
export class QueueNewsService {
  private readonly realtime = inject(RealtimeService);
  private readonly locations = inject(LocationsService);
  private readonly log = inject(LogService);

  /** Only emits changes: the caller loads the present state himself. */
  of(storeId: string): Observable<QueueNews> {
    const told = this.realtime.join(this.locations.getWaitlistChannel(storeId)).pipe(
      map((message) => newsIn(message, storeId)),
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

/** Finds lessons that were done offline. The client asks at each start, and only loads the code that sends them if there are any. */
import { Injectable, inject } from '@angular/core';
import { isOfflineId } from '@core/data/offline-id';
import { CacheService } from '@core/data/offline/cache.service';
import { LocalDatabaseKeys } from '@core/session/local-database-keys';
import { SessionService } from '@core/session/session.service';
import type { WaitingAttempt } from './lesson-creator.service';

@Injectable({ providedIn: 'root' })
export class WaitingLessons {
  private readonly cache = inject(CacheService);
  private readonly session = inject(SessionService);

  /** The waiting lessons of the signed-in user, the oldest first. */
  async find(): Promise<WaitingAttempt[]> {
    const all = await this.cache.getDatabaseCollection<WaitingAttempt>(LocalDatabaseKeys.lessondatas);
    return all.filter(({ _id, ownerRef, attempt }) => isOfflineId(_id) && attempt && ownerRef === this.session.userId);
  }

  async countWaitingLessons(): Promise<number> {
    return (await this.find()).length;
  }
}

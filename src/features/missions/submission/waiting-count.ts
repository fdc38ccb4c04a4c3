/** Counts missions that were finished offline. The client asks at each start, and only loads the code that sends them if there are any. */
import { Injectable, inject } from '@angular/core';
import { CacheService } from '@core/data/offline/cache.service';
import type { Submission } from './mission-submissions.service';

export const WAITING = 'missionservices';

@Injectable({ providedIn: 'root' })
export class WaitingCount {
  private readonly cache = inject(CacheService);

  async countWaitingMissions(withRefused = false): Promise<number> {
    const waiting = await this.cache.getDatabaseCollection<Submission>(WAITING);
    return waiting.filter(({ refusal }) => withRefused || !refusal).length;
  }
}

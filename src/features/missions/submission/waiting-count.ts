/** Counts what was finished without a network. The frame asks at each start, and loads what sends it only if there is some. */
import { Injectable, inject } from '@angular/core';
import { CacheService } from '@core/data/offline/cache.service';
import type { Submission } from './mission-submissions.service';

export const WAITING = 'missionservices';

@Injectable({ providedIn: 'root' })
export class WaitingCount {
  private readonly cache = inject(CacheService);

  async countWaitingMissions(): Promise<number> {
    const waiting = await this.cache.getDatabaseCollection<Submission>(WAITING);
    return waiting.filter(({ refusal }) => !refusal).length;
  }
}

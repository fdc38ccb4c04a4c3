/** Counts what was done with the queue without a network. The frame asks at each start, and loads what sends it only if there is some. */
import { Injectable, inject } from '@angular/core';
import { CacheService } from '@core/data/offline/cache.service';

/** The collection on the device. */
export const STEPS = 'queuesteps';

@Injectable({ providedIn: 'root' })
export class WaitingSteps {
  private readonly cache = inject(CacheService);

  async countQueueSteps(): Promise<number> {
    return (await this.cache.getDatabaseCollection(STEPS)).length;
  }
}

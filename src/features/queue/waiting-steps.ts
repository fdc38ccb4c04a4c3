/** Counts changes of the queue that were made offline. At each start the client only loads the code that sends them if there are any. */
import { Injectable, inject } from '@angular/core';
import { CacheService } from '@core/data/offline/cache.service';

/** The name of the collection on the device. */
export const STEPS = 'queuesteps';

@Injectable({ providedIn: 'root' })
export class WaitingSteps {
  private readonly cache = inject(CacheService);

  async countQueueSteps(): Promise<number> {
    return (await this.cache.getDatabaseCollection(STEPS)).length;
  }
}

import { Injectable, inject } from '@angular/core';
import { NoConnection } from '@core/data/failures';
import { CacheService } from '@core/data/offline/cache.service';
import { RequestService, succeeded } from '@core/data/request.service';
import { ConfigService } from '@core/services/config.service';
import { NetworkService } from '@core/services/network.service';
import { LocalDatabaseKeys } from '@core/session/local-database-keys';
import type { HealthscoreReport } from '@contract/stores';
import { type Observable, defer, map, tap } from 'rxjs';

/** The health score of stores. The device keeps the last answer for use without a network. */
@Injectable({ providedIn: 'root' })
export class HealthScoreService {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly network = inject(NetworkService);
  private readonly cache = inject(CacheService);

  /** One entry for each number of days. Without a network it fails for stores that were not looked at before. */
  getHealthscore(storeId: string, days: readonly number[] = [7, 30, 90]): Observable<HealthscoreReport> {
    return defer(() => {
      if (this.network.isOffline()) {
        return this.cache.get<HealthscoreReport>(LocalDatabaseKeys.healthscore, storeId).pipe(
          map((report) => {
            if (!report) throw new NoConnection('health score');
            return report;
          }),
        );
      }
      const url = `${this.config.apiUrl}locations/healthScore?storeId=${encodeURIComponent(storeId)}&days=[${days.join()}]`;
      return this.rq.get<{ data: HealthscoreReport } | HealthscoreReport>({ url }).pipe(
        map((answer) => succeeded(answer)),
        map((answer) => ('data' in answer ? answer.data : answer)),
        tap((report) => void this.cache.add(LocalDatabaseKeys.healthscore, storeId, report).catch(() => undefined)),
      );
    });
  }
}

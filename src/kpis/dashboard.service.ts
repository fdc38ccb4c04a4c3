import { Injectable, inject } from '@angular/core';
import type { HomePeriod, HomeProcedures } from '@contract/home.procedures';
import { ProceduresService } from '@core/data/procedures.service';
import { currentTimeZone } from '@design-system/foundation/helpers/dates';
import type { Observable } from 'rxjs';

type Answer<Name extends keyof HomeProcedures> = Observable<HomeProcedures[Name]['data']>;

/** Asks the backend how the tenant is doing. */
@Injectable({ providedIn: 'root' })
export class DashboardService {
  private readonly procedures = inject(ProceduresService);

  getHomeActiveUsersData(period: HomePeriod): Answer<'getHomeActiveUsersData'> {
    return this.procedures.call('getHomeActiveUsersData', this.asked(period));
  }

  getHomeOperationExcellenceData(period: HomePeriod): Answer<'getHomeOperationExcellenceData'> {
    return this.procedures.call('getHomeOperationExcellenceData', this.asked(period));
  }

  getHomeCollaborativeLearningData(period: HomePeriod): Answer<'getHomeCollaborativeLearningData'> {
    return this.procedures.call('getHomeCollaborativeLearningData', this.asked(period));
  }

  getHomeEmployeeEngagementData(period: HomePeriod, limit: number): Answer<'getHomeEmployeeEngagementData'> {
    return this.procedures.call('getHomeEmployeeEngagementData', { ...this.asked(period), limit });
  }

  private readonly asked = (period: HomePeriod) => ({ period, timezone: currentTimeZone() });
}

/** The lists of incentives by their state, for phone and web. */
import type { IncentivesService } from '@core/services/incentives/incentives.service';
import { IncentiveStatus } from '@helpers/incentive-types';
import { incentiveStatus } from '@helpers/incentive-status';
import { withTotals } from '@core/services/incentives/incentive-lists';
import type { Incentive } from '@models/incentive.model';
import type { GridSettings } from '@shell/lists/grid-inputs';
import type { RowUpdate } from '@shell/pages/live-rows';
import { type Observable, from, map, merge, mergeMap } from 'rxjs';
import type { IncentiveUtilsService } from './incentive-utils.service';

export interface IncentiveList {
  title: string;
  settings: Pick<GridSettings, 'filters' | 'sorts' | 'aggregateOptions'>;
  /** Whether a changed incentive belongs to this list. */
  holds(incentive: Incentive): boolean;
}

const standsAt =
  (status: IncentiveStatus) =>
  (incentive: Incentive): boolean =>
    incentiveStatus(incentive) === status;

export function incentiveLists(incentives: IncentivesService): IncentiveList[] {
  const [isPast, isActive] = [false, incentives.excludedStatusFilter()];
  return [
    {
      title: 'ONGOING',
      settings: {
        aggregateOptions: incentives.getAggregateOptions(),
        filters: [[incentives.dateFilter(true, isPast), incentives.dateFilter(false), isActive]],
      },
      holds: standsAt(IncentiveStatus.inProgress),
    },
    {
      title: 'PLANNEDCHALLENGES',
      settings: { sorts: incentives.dateSorts(), filters: [[incentives.dateFilter(true), isActive]] },
      holds: standsAt(IncentiveStatus.scheduled),
    },
    {
      title: 'ENDEDCHALLENGES',
      settings: { sorts: incentives.dateSorts(false, false), filters: [[incentives.dateFilter(false, isPast), isActive]] },
      holds: standsAt(IncentiveStatus.completed),
    },
  ];
}

/** Adds new and changed incentives to the lists to which they belong, and removes them from the others. */
export function liveIncentives(utils: IncentiveUtilsService, holds: IncentiveList['holds']): Observable<RowUpdate<Incentive>> {
  const { incentivesInserted$, incentivesUpdated$, salesReported$ } = utils;
  const changed = merge(incentivesInserted$, incentivesUpdated$, salesReported$.pipe(map((incentive) => [incentive])));
  return changed.pipe(
    mergeMap((list) => from(withTotals([...list]) as Incentive[])),
    map((item) => ({ item, change: holds(item) ? 'insert' : 'remove' })),
  );
}

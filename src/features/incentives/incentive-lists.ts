/** The lists of incentives by their state, for phone and web. */
import type { IncentivesService } from '@core/services/incentives/incentives.service';
import type { GridSettings } from '@shell/lists/grid-inputs';

export interface IncentiveList {
  title: string;
  settings: Pick<GridSettings, 'filters' | 'sorts' | 'aggregateOptions'>;
}

/**
 * The lists differ in how they call dateFilter. Planned passes true alone, and ended passes false
 * with isPast. Ongoing joins the two opposite calls: true with isPast, and false alone. A change
 * to what these arguments mean therefore affects all three lists.
 */
export function incentiveLists(incentives: IncentivesService): IncentiveList[] {
  // One status filter is made here and shared by the three lists.
  const [isPast, isActive] = [false, incentives.excludedStatusFilter()];
  return [
    {
      title: 'ONGOING',
      settings: {
        aggregateOptions: incentives.getAggregateOptions(),
        filters: [[incentives.dateFilter(true, isPast), incentives.dateFilter(false), isActive]],
      },
    },
    {
      title: 'PLANNEDCHALLENGES',
      settings: { sorts: incentives.dateSorts(), filters: [[incentives.dateFilter(true), isActive]] },
    },
    {
      title: 'ENDEDCHALLENGES',
      settings: { sorts: incentives.dateSorts(false, false), filters: [[incentives.dateFilter(false, isPast), isActive]] },
    },
  ];
}

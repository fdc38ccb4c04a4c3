/** Where the missions of a campaign are: a figure and the list that it opens ask the same. */
import type { CampaignStats } from '@contract/campaign.procedures';
import { dateRangeFilterFromValue } from '@design-system/foundation/helpers/date-filters';
import { type FilterField, type Filters, is } from '@models/filters';
import type { Period } from './campaign-charts';

const FINISHED = is('status', 'eq', 'finished');

interface MissionPlace {
  count: keyof CampaignStats;
  filters: FilterField[];
  /** Shown only while there are some. */
  isRare?: true;
  /** Only where somebody judges them. */
  isVerdict?: true;
}

/** In the order in which missions pass through them. */
export const PLACES = {
  AVAILABLE: { count: 'availableCount', filters: [is('status', 'inq', [null])] },
  BOOKED: { count: 'bookedCount', filters: [is('status', 'eq', 'booked')] },
  TOBEVALIDATED: {
    count: 'toValidateCount',
    isVerdict: true,
    filters: [FINISHED, is('validated', 'nin', [true, false])],
  },
  VALIDATED: { count: 'validatedCount', filters: [FINISHED, is('validated', 'eq', true)] },
  REJECTED: { count: 'rejectedCount', isVerdict: true, filters: [FINISHED, is('validated', 'eq', false)] },
  ARCHIVED: { count: 'archivedCount', isRare: true, filters: [is('status', 'eq', 'archived')] },
  SCHEDULED: { count: 'scheduledCount', isRare: true, filters: [is('status', 'eq', 'scheduled')] },
} satisfies Record<string, MissionPlace>;
export type Place = keyof typeof PLACES;
export const PLACE_LIST = Object.entries(PLACES) as [Place, MissionPlace][];

/** What makes a store stand in a figure. */
export const STORE_STATES = {
  VISITED: [FINISHED],
  NOTVISITED: [is('status', 'neq', 'finished')],
  VALIDATED: PLACES.VALIDATED.filters,
  REJECTED: PLACES.REJECTED.filters,
  TOBEVALIDATED: PLACES.TOBEVALIDATED.filters,
} satisfies Record<string, FilterField[]>;
export type StoreState = keyof typeof STORE_STATES;

const within = (field: string, period: Period): FilterField[] => {
  const { startDate, endDate } = dateRangeFilterFromValue(period);
  return [...(startDate ? [is(field, 'gte', startDate)] : []), ...(endDate ? [is(field, 'lte', endDate)] : [])];
};

/**
 * A period is about what was finished; what is open counts at any time. The to-dos that follow from answers are no missions of
 * the campaign.
 */
export function missionsOf(campaignId: string, state: readonly FilterField[] = [], period?: Period): Filters {
  const own = [is('descriptionRef', 'eq', campaignId), is('originalMissionId', 'exists', false), ...state];
  const finished = within('finishedDate', period);
  return finished.length
    ? [
        [...own, FINISHED, ...finished],
        [...own, is('status', 'neq', 'finished')],
      ]
    : [own];
}

export const answersOf = (campaignId: string, period?: Period): Filters => [
  [is('missiondescriptionRef', 'eq', campaignId), ...within('date', period)],
];

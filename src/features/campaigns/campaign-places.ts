/** The states in which the missions of a campaign can be. A figure and the list that it opens use the same conditions. */
import type { CampaignStats } from '@contract/campaigns';
import { dateRangeFilterFromValue } from '@helpers/date-filters';
import { RECORD_STATES } from '@helpers/record-states';
import { type FilterField, type Filters, inState, is, NO_TODOS_FROM_ANSWERS } from '@models/filters';
import type { Period } from './campaign-charts';

const { mission: STATES, verdict: VERDICTS } = RECORD_STATES;
const FINISHED = is('status', 'eq', 'finished');

interface MissionPlace {
  count: keyof CampaignStats;
  filters: FilterField[];
  /** Shown only when there are such missions. */
  isRare?: true;
  /** Shown only where missions are judged. */
  isVerdict?: true;
}

/** In the order in which missions pass through them. */
export const PLACES = {
  AVAILABLE: { count: 'availableCount', filters: inState(STATES.undefined) },
  BOOKED: { count: 'bookedCount', filters: inState(STATES.booked) },
  TOBEVALIDATED: { count: 'toValidateCount', isVerdict: true, filters: inState(VERDICTS.tobevalidated) },
  VALIDATED: { count: 'validatedCount', filters: [FINISHED, ...inState(VERDICTS.validated)] },
  REJECTED: { count: 'rejectedCount', isVerdict: true, filters: [FINISHED, ...inState(VERDICTS.rejected)] },
  // Those of closed stores rest until their store is back.
  PAUSEDMISSION: {
    count: 'archivedCount',
    isRare: true,
    filters: [...inState(STATES.archived), is('isStoreClosed', 'neq', true)],
  },
  SCHEDULED: { count: 'scheduledCount', isRare: true, filters: inState(STATES.scheduled) },
} satisfies Record<string, MissionPlace>;
export type Place = keyof typeof PLACES;
export const PLACE_LIST = Object.entries(PLACES) as [Place, MissionPlace][];

/** The conditions by which a store counts for a figure. */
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

/** The conditions for a campaign's missions. A period limits only finished missions; open ones always count. */
export function missionsOf(campaignId: string, state: readonly FilterField[] = [], period?: Period): Filters {
  const own = [is('descriptionRef', 'eq', campaignId), NO_TODOS_FROM_ANSWERS, ...state];
  const finished = within('finishedDate', period);
  return finished.length
    ? [
        [...own, FINISHED, ...finished],
        [...own, is('status', 'neq', 'finished')],
      ]
    : [own];
}

export const answersOf = (campaignId: string, period?: Period): Filters => [
  [is('missiondescriptionRef', 'eq', campaignId), is('isUncounted', 'neq', true), ...within('date', period)],
];

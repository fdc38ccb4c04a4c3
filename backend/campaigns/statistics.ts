/** How far campaigns are, worked out from their missions whenever somebody asks. */
import type { CampaignStats } from '@contract/campaign.procedures';
import type { EntityBase } from '@contract/wire';
import { traitsOf } from '@models/form-definition/campaign-types';
import type { Caller, Database } from '../backend';
import { isObject } from '../query/paths';
import { instantOf } from '../query/values';
import { readTest } from '../rights/rights';
import { missionsOf } from './audience';

type Numbers = Omit<CampaignStats, 'status'>;
const part = (some: number, all: number): number => (all ? some / all : 0);
const timeOf = (date: unknown): number => instantOf(date) ?? NaN;

/** Keeps the figures of each campaign until the campaign or one of its missions changes. */
export class CampaignStatistics {
  /** The figures over all days, by campaign and then by reader. */
  private readonly known = new Map<string, Map<string, Numbers>>();

  constructor(private readonly database: Database) {
    database.onChange('missions', ({ before, after }) => {
      for (const record of [before, after]) if (record) this.known.delete(String(record['descriptionRef']));
    });
    // The columns of a board say which of its cards are done.
    database.onChange('missiondescriptions', ({ before }) => before && this.known.delete(before._id));
  }

  /**
   * The figures of all missions, or of those that were finished within some days. With a reader, only the missions count that this reader
   * finds in lists.
   */
  of(campaign: EntityBase, { from, until, reader }: Asked = {}): CampaignStats {
    const ofCampaign = this.known.get(campaign._id) ?? new Map<string, Numbers>();
    this.known.set(campaign._id, ofCampaign);
    const key = [from, until, reader && !reader.isAdmin && [reader.userId, ...reader.groups]].join();
    const numbers = ofCampaign.get(key) ?? this.count(campaign, timeOf(from), timeOf(until), reader);
    if (!from && !until) ofCampaign.set(key, numbers);
    const { active, publishedDate, storesQuery } = campaign;
    return {
      ...numbers,
      // Before a campaign is published, the chosen stores count.
      storesCount: numbers.storesCount || (active === true ? 0 : ((storesQuery as { total?: number } | undefined)?.total ?? 0)),
      ...(timeOf(publishedDate) ? { date: new Date(timeOf(publishedDate)).toISOString() } : {}),
      ...(active === true && { status: statusOf(campaign) }),
    };
  }

  private count(campaign: EntityBase, from: number, until: number, reader?: Caller): Numbers {
    const { kanbanColumns, recurrenceType, type } = campaign;
    const locations = this.database.collection('locations');
    const mayRead = reader ? readTest(this.database, reader, 'missions') : () => true;
    const mayReadStore = reader ? readTest(this.database, reader, 'locations') : () => true;
    const [stores, places, placesDone] = [new Set<unknown>(), new Set<string>(), new Set<string>()];
    const counts: Record<Place, number> = {
      open: 0,
      booked: 0,
      scheduled: 0,
      archived: 0,
      toValidate: 0,
      validated: 0,
      rejected: 0,
    };
    const done = doneColumns(kanbanColumns);
    const missions = missionsOf(this.database, campaign).filter((mission) => {
      const time = timeOf(mission['finishedDate']);
      return !(time < from || time > until) && mayRead(mission);
    });
    // A rejected mission that is done again counts once, as the latter. The verdicts on both count.
    const repeated = new Set(missions.flatMap(({ republishCount, originalId }) => (republishCount ? [originalId] : [])));
    let [all, finished, requests] = [0, 0, 0];
    for (const mission of missions) {
      const place = placeOf(mission);
      counts[place]++;
      if (place === 'rejected' && repeated.has(mission._id)) continue;
      all++;
      const isClosed = ['toValidate', 'validated', 'rejected', 'archived'].includes(place);
      if (mission['locationRef']) stores.add(mission['locationRef']);
      places.add(placeFor(mission));
      if (mission['status'] === 'finished') {
        finished++;
        placesDone.add(placeFor(mission));
      }
      const isOpen = !isClosed && !done.includes(mission['kanbanColumnId']);
      if (isOpen && ['service', 'kanban'].includes(String(mission['type']))) requests++;
    }
    const known = [...stores].map((id) => locations.get(String(id)));
    const { toValidate, validated, rejected } = counts;
    // Where the next mission opens as soon as the last one is sent, a store has done its part with the first.
    const comesAgain = recurrenceType === 'permanent' || campaign['autoRenewOnBooking'] === true;
    const isAlwaysOpen = comesAgain && traitsOf({ type: type as string | undefined }).hasStores;
    return {
      storesCount: known.filter((store) => store && mayReadStore(store)).length,
      finishedMissionsCount: finished,
      completionRate: isAlwaysOpen ? part(placesDone.size, places.size) : part(finished, all),
      // While nobody has judged anything there is no rate, rather than zero.
      ...(validated + rejected && { complianceRate: part(validated, validated + rejected) }),
      availableCount: counts.open,
      bookedCount: counts.booked,
      scheduledCount: counts.scheduled,
      archivedCount: counts.archived,
      openedRequestsCount: requests,
      toValidateCount: toValidate,
      validatedCount: validated,
      rejectedCount: rejected,
    };
  }
}

/** The ids of the columns for finished cards. Titles that come with a board are stored as keys, whatever language it is read in. */
const doneColumns = (columns: unknown): unknown[] =>
  (Array.isArray(columns) ? columns : []).filter(isObject).flatMap(({ _id, title }) => (title === 'ZUVEXADONE' ? [_id] : []));

interface Asked {
  from?: string;
  until?: string;
  reader?: Caller;
}

type Place = 'open' | 'booked' | 'scheduled' | 'archived' | 'toValidate' | 'validated' | 'rejected';

function placeOf({ status, validated }: EntityBase): Place {
  if (status === 'finished') return typeof validated !== 'boolean' ? 'toValidate' : validated ? 'validated' : 'rejected';
  return status === 'booked' || status === 'scheduled' || status === 'archived' ? status : 'open';
}

function statusOf({ archived, validUntil, duedate, recurrenceType }: EntityBase): string {
  if (archived === true) return 'paused';
  const end = timeOf(validUntil ?? duedate);
  return recurrenceType === 'oneoff' && end < Date.now() ? 'finished' : 'live';
}

/** Identifies the place of a mission: each store gets one, or each aisle, or each person. */
const placeFor = ({ locationRef, aisleRef, publishOnUsers, ownerRef }: EntityBase): string =>
  [locationRef, aisleRef, publishOnUsers === true && ownerRef].join();

const known = new WeakMap<Database, CampaignStatistics>();

export function statisticsOf(database: Database): CampaignStatistics {
  const statistics = known.get(database) ?? new CampaignStatistics(database);
  known.set(database, statistics);
  return statistics;
}

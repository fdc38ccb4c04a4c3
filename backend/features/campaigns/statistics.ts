/** How far campaigns are. */
import type { CampaignStats } from '@contract/campaigns';
import type { EntityBase } from '@contract/wire';
import { traitsOf } from '@models/form-definition/campaign-types';
import { isDeepStrictEqual } from 'node:util';
import type { Caller, Database } from '../../backend';
import { isObject } from '../../query/paths';
import { instantOf } from '../../query/values';
import { type Census, censusOf, readable } from '../../records/census';
import { counting, type Selection } from '../../records/matches';
import { readTest } from '../../rights/rights';
import type { Work } from '../../work/turns';
import { type Alike, sumOf } from './mission-sum';
import { oncePer } from '../../work/once-per';

type Numbers = Omit<CampaignStats, 'status'>;
const part = (some: number, all: number): number => (all ? some / all : 0);
const timeOf = (date: unknown): number => instantOf(date) ?? NaN;

/** For so many readers the figures of a campaign are kept. */
const MOST_KEPT = 100;

/** The figures of each campaign, as somebody reads them. */
export class CampaignStatistics {
  private readonly missions: Census;
  /** The figures over all days, by campaign and then by reader, until one of the missions changes. */
  private readonly known = new Map<string, Map<string, Numbers>>();

  constructor(private readonly database: Database) {
    this.missions = censusOf(database, 'missions');
    database.onChange('missions', ({ before, after }) => {
      for (const record of [before, after]) this.known.delete(String(record?.['descriptionRef']));
    });
    // Stores are closed, and come to other readers.
    database.onChange('locations', ({ before, after }) => {
      if (!before || !after || !isDeepStrictEqual(before._acl, after._acl)) this.known.clear();
    });
    // The columns of a board say which of its cards are done.
    database.onChange('missiondescriptions', ({ before }) => void this.known.delete(String(before?._id)));
  }

  /**
   * The figures of all missions, or of those that were finished within some days. With a reader, only the missions count that this reader
   * finds in lists.
   */
  *of(campaign: EntityBase, asked: Asked = {}): Work<CampaignStats> {
    const { from, until, reader } = asked;
    const ofCampaign = this.known.get(campaign._id) ?? new Map<string, Numbers>();
    this.known.set(campaign._id, ofCampaign);
    const key = [from, until, reader && !reader.isAdmin && [reader.userId, ...reader.groups]].join();
    const kept = ofCampaign.get(key);
    const numbers = kept ?? (yield* this.numbersOf(campaign, asked));
    if (!from && !until && !kept) {
      if (ofCampaign.size >= MOST_KEPT) ofCampaign.clear();
      ofCampaign.set(key, numbers);
    }
    const { active, publishedDate } = campaign;
    return {
      ...numbers,
      // Before a campaign is published, the chosen stores count.
      storesCount: numbers.storesCount || (active === true ? 0 : yield* this.chosenStores(campaign, reader)),
      ...(timeOf(publishedDate) ? { date: new Date(timeOf(publishedDate)).toISOString() } : {}),
      ...(active === true && { status: statusOf(campaign) }),
    };
  }

  /** How many stores would get the campaign from this reader. Whoever has chosen them may have found more. */
  private *chosenStores({ storesQuery }: EntityBase, reader: Caller | undefined): Work<number> {
    const { query, total = 0 } = (storesQuery ?? {}) as { query?: Selection; total?: number };
    // Each sub-query reads a collection, and lists show many campaigns.
    const isQuick = query?.where && ![query.subQuery ?? []].flat().length;
    return reader && isQuick ? yield* counting(this.database, reader, 'locations', query) : total;
  }

  /** The stores that have a mission of the campaign, whatever became of it. */
  *storesOf({ _id, _tenantRef }: EntityBase): Work<ReadonlySet<unknown>> {
    const kinds = [...(yield* this.missions.kinds(String(_tenantRef), _id))];
    return new Set(kinds.flatMap(({ record }) => (record['isFollowing'] ? [] : (record['locationRef'] ?? []))));
  }

  /** The missions that count, those that are alike together. */
  private *missionsOf({ _id: group, _tenantRef }: EntityBase, { from, until, reader }: Asked): Work<Alike[]> {
    const tenantId = String(_tenantRef);
    const mayRead = reader ? readTest(this.database, reader, 'missions') : () => true;
    if (!from && !until) return yield* readable(yield* this.missions.kinds(tenantId, group), mayRead);
    const counts = new Map<EntityBase, number>();
    const days = { ...(from && { from: timeOf(from) }), ...(until && { until: timeOf(until) }) };
    const count = (record: EntityBase) => void counts.set(record, (counts.get(record) ?? 0) + 1);
    yield* this.missions.each(tenantId, { group, ...days }, mayRead, count);
    return [...counts].map(([record, count]) => ({ record, count }));
  }

  private *numbersOf(campaign: EntityBase, asked: Asked): Work<Numbers> {
    const { recurrenceType, type, autoRenewOnBooking, kanbanColumns } = campaign;
    const { reader } = asked;
    const locations = this.database.collection('locations');
    const mayReadStore = reader ? readTest(this.database, reader, 'locations') : () => true;
    const { counts, stores, places, placesDone, rejectedForGood } = yield* sumOf(yield* this.missionsOf(campaign, asked), {
      isClosed: (id) => id !== '' && !locations.get(id),
      done: doneColumns(kanbanColumns),
    });
    const { open, booked, scheduled, archived, requests, tobevalidated, validated, rejected } = counts;
    const finished = tobevalidated + validated + rejectedForGood;
    // Where the next mission opens as soon as the last one is sent, a store has done its part with the first.
    const comesAgain = recurrenceType === 'permanent' || autoRenewOnBooking === true;
    const isAlwaysOpen = comesAgain && traitsOf({ type: type as string | undefined }).hasStores;
    const known = [...stores].map((id) => locations.get(id));
    // A poll without stores has one mission, which stays open for everybody: it does not tell how many are still to answer.
    const isOfEverybody = type === 'poll' && !known.length;
    return {
      storesCount: known.filter((store) => store && mayReadStore(store)).length,
      finishedMissionsCount: finished,
      ...(!isOfEverybody && {
        completionRate: isAlwaysOpen
          ? part(placesDone.size, places.size)
          : part(finished, finished + open + booked + scheduled + archived),
      }),
      // While nobody has judged anything there is no rate, rather than zero.
      ...(validated + rejected && { complianceRate: part(validated, validated + rejected) }),
      availableCount: open,
      bookedCount: booked,
      scheduledCount: scheduled,
      archivedCount: archived,
      openedRequestsCount: requests,
      toValidateCount: tobevalidated,
      validatedCount: validated,
      rejectedCount: rejected,
    };
  }
}

/** The ids of the columns for finished cards. Titles that come with a board are stored as keys, whatever language it is read in. */
const doneColumns = (columns: unknown): unknown[] =>
  (Array.isArray(columns) ? columns : []).filter(isObject).flatMap(({ _id, title }) => (title === 'ZUVEXADONE' ? [_id] : []));

interface Asked {
  from?: string | Date;
  until?: string | Date;
  reader?: Caller;
}

function statusOf({ archived, validUntil, duedate, recurrenceType }: EntityBase): string {
  if (archived === true) return 'paused';
  const end = timeOf(validUntil ?? duedate);
  return recurrenceType === 'oneoff' && end < Date.now() ? 'finished' : 'live';
}

export const statisticsOf = oncePer((database: Database) => new CampaignStatistics(database));

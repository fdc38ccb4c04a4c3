/** How far campaigns are. */
import type { CampaignStats } from '@contract/campaign.procedures';
import type { EntityBase } from '@contract/wire';
import { traitsOf } from '@models/form-definition/campaign-types';
import { isDeepStrictEqual } from 'node:util';
import type { Caller, Database } from '../../backend';
import { isObject } from '../../query/paths';
import { instantOf } from '../../query/values';
import { readTest } from '../../rights/rights';
import { MissionTally } from './mission-tally';

type Numbers = Omit<CampaignStats, 'status'>;
const part = (some: number, all: number): number => (all ? some / all : 0);
const timeOf = (date: unknown): number => instantOf(date) ?? NaN;

/** Keeps the figures of each campaign up to date. After a start they are counted when somebody first asks for them. */
export class CampaignStatistics {
  private readonly tallies = new Map<string, MissionTally>();
  /** The figures over all days, by campaign and then by reader, until one of the missions changes. */
  private readonly known = new Map<string, Map<string, Numbers>>();

  constructor(private readonly database: Database) {
    database.onChange('missions', ({ before, after }) => {
      for (const record of [before, after]) if (record) this.known.delete(String(record['descriptionRef']));
      if (before) this.tallies.get(String(before['descriptionRef']))?.count(before, -1);
      if (after) this.tallies.get(String(after['descriptionRef']))?.count(after);
    });
    // The columns of a board say which of its cards are done.
    database.onChange('missiondescriptions', ({ before, after }) => {
      if (before) this.known.delete(before._id);
      if (before && !isDeepStrictEqual(before['kanbanColumns'], after?.['kanbanColumns'])) this.tallies.delete(before._id);
    });
  }

  /**
   * The figures of all missions, or of those that were finished within some days. With a reader, only the missions count that this reader
   * finds in lists.
   */
  of(campaign: EntityBase, { from, until, reader }: Asked = {}): CampaignStats {
    const ofCampaign = this.known.get(campaign._id) ?? new Map<string, Numbers>();
    this.known.set(campaign._id, ofCampaign);
    const key = [from, until, reader && !reader.isAdmin && [reader.userId, ...reader.groups]].join();
    const isWhole = !from && !until;
    const numbers =
      ofCampaign.get(key) ??
      this.numbersOf(campaign, isWhole ? this.tallyOf(campaign) : this.count(campaign, timeOf(from), timeOf(until)), reader);
    if (isWhole) ofCampaign.set(key, numbers);
    const { active, publishedDate, storesQuery } = campaign;
    return {
      ...numbers,
      // Before a campaign is published, the chosen stores count.
      storesCount: numbers.storesCount || (active === true ? 0 : ((storesQuery as { total?: number } | undefined)?.total ?? 0)),
      ...(timeOf(publishedDate) ? { date: new Date(timeOf(publishedDate)).toISOString() } : {}),
      ...(active === true && { status: statusOf(campaign) }),
    };
  }

  /** The stores that have a mission of the campaign, whatever became of it. */
  storesOf(campaign: EntityBase): ReadonlySet<unknown> {
    return this.tallyOf(campaign).sum(() => true).stores;
  }

  private tallyOf(campaign: EntityBase): MissionTally {
    const known = this.tallies.get(campaign._id) ?? this.count(campaign, NaN, NaN);
    this.tallies.set(campaign._id, known);
    return known;
  }

  private count({ _id, _tenantRef, kanbanColumns }: EntityBase, from: number, until: number): MissionTally {
    const tally = new MissionTally(doneColumns(kanbanColumns));
    // The missions of a campaign that comes each day are too many to be held at once.
    for (const mission of this.database
      .collection('missions')
      .candidates({ where: { descriptionRef: _id }, tenantId: _tenantRef })) {
      const time = timeOf(mission['finishedDate']);
      if (mission['descriptionRef'] === _id && !(time < from || time > until)) tally.count(mission);
    }
    return tally;
  }

  private numbersOf({ recurrenceType, type, ...campaign }: EntityBase, tally: MissionTally, reader?: Caller): Numbers {
    const locations = this.database.collection('locations');
    const mayReadStore = reader ? readTest(this.database, reader, 'locations') : () => true;
    const { counts, stores, places, placesDone, requests, rejectedForGood } = tally.sum(
      reader ? readTest(this.database, reader, 'missions') : () => true,
    );
    const { open, booked, scheduled, archived, toValidate, validated, rejected } = counts;
    const finished = toValidate + validated + rejectedForGood;
    // Where the next mission opens as soon as the last one is sent, a store has done its part with the first.
    const comesAgain = recurrenceType === 'permanent' || campaign['autoRenewOnBooking'] === true;
    const isAlwaysOpen = comesAgain && traitsOf({ type: type as string | undefined }).hasStores;
    const known = [...stores].map((id) => locations.get(id));
    return {
      storesCount: known.filter((store) => store && mayReadStore(store)).length,
      finishedMissionsCount: finished,
      completionRate: isAlwaysOpen
        ? part(placesDone.size, places.size)
        : part(finished, finished + open + booked + scheduled + archived),
      // While nobody has judged anything there is no rate, rather than zero.
      ...(validated + rejected && { complianceRate: part(validated, validated + rejected) }),
      availableCount: open,
      bookedCount: booked,
      scheduledCount: scheduled,
      archivedCount: archived,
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

function statusOf({ archived, validUntil, duedate, recurrenceType }: EntityBase): string {
  if (archived === true) return 'paused';
  const end = timeOf(validUntil ?? duedate);
  return recurrenceType === 'oneoff' && end < Date.now() ? 'finished' : 'live';
}

const known = new WeakMap<Database, CampaignStatistics>();

export function statisticsOf(database: Database): CampaignStatistics {
  const statistics = known.get(database) ?? new CampaignStatistics(database);
  known.set(database, statistics);
  return statistics;
}

/** How far campaigns are. */
import type { CampaignStats } from '@contract/campaign.procedures';
import type { EntityBase } from '@contract/wire';
import { traitsOf } from '@models/form-definition/campaign-types';
import { isDeepStrictEqual } from 'node:util';
import type { Caller, Database } from '../../backend';
import { isObject } from '../../query/paths';
import { instantOf } from '../../query/values';
import { readsAs } from '../../rights/listed-readers';
import { readTest } from '../../rights/rights';
import { atOnce, type Work } from '../../work/turns';
import { MissionCount } from './mission-count';
import { MissionTally } from './mission-tally';

type Numbers = Omit<CampaignStats, 'status'>;
const part = (some: number, all: number): number => (all ? some / all : 0);
const timeOf = (date: unknown): number => instantOf(date) ?? NaN;

/** For so many readers the figures of a campaign are kept. */
const MOST_KEPT = 100;

/** Keeps the figures of each campaign up to date. After a start they are counted when somebody first asks for them. */
export class CampaignStatistics {
  private readonly tallies = new Map<string, MissionTally>();
  /** The campaigns whose missions are being counted. Everybody who waits for one of them counts on. */
  private readonly counts = new Map<string, MissionCount>();
  /** Missions that were counted before the listener below has heard of their last change. */
  private readonly heard = new WeakSet<EntityBase>();
  /** The figures over all days, by campaign and then by reader, until one of the missions changes. */
  private readonly known = new Map<string, Map<string, Numbers>>();

  constructor(private readonly database: Database) {
    database.onChange('missions', ({ before, after }) => {
      const campaigns = new Set([before, after].flatMap((record) => (record ? String(record['descriptionRef']) : [])));
      for (const id of campaigns) this.known.delete(id);
      if (after && this.heard.delete(after)) return;
      for (const id of campaigns) this.counts.get(id)?.onChange(before, after);
      if (before) this.tallies.get(String(before['descriptionRef']))?.count(before, -1);
      if (after) this.tallies.get(String(after['descriptionRef']))?.count(after);
    });
    // Stores are closed, and come to other readers.
    database.onChange('locations', ({ before, after }) => {
      if (!before || !after || !isDeepStrictEqual(before._acl, after._acl)) this.known.clear();
    });
    // The columns of a board say which of its cards are done.
    database.onChange('missiondescriptions', ({ before, after }) => {
      if (before) this.known.delete(before._id);
      if (!before || isDeepStrictEqual(before['kanbanColumns'], after?.['kanbanColumns'])) return;
      for (const tallies of [this.tallies, this.counts]) tallies.delete(before._id);
    });
  }

  /**
   * The figures of all missions, or of those that were finished within some days. With a reader, only the missions count that this reader
   * finds in lists. Over the years there are many: the work rests for others.
   */
  *of(campaign: EntityBase, { from, until, reader }: Asked = {}): Work<CampaignStats> {
    const isWhole = !from && !until;
    const tally = yield* isWhole ? this.tallyOf(campaign) : this.within(campaign, timeOf(from), timeOf(until));
    const ofCampaign = this.known.get(campaign._id) ?? new Map<string, Numbers>();
    this.known.set(campaign._id, ofCampaign);
    const key = [from, until, reader && !reader.isAdmin && [reader.userId, ...reader.groups]].join();
    const kept = ofCampaign.get(key);
    const numbers = kept ?? this.numbersOf(campaign, tally, reader);
    if (isWhole && !kept) {
      if (ofCampaign.size >= MOST_KEPT) ofCampaign.clear();
      ofCampaign.set(key, numbers);
    }
    const { active, publishedDate, storesQuery } = campaign;
    return {
      ...numbers,
      // Before a campaign is published, the chosen stores count.
      storesCount: numbers.storesCount || (active === true ? 0 : ((storesQuery as { total?: number } | undefined)?.total ?? 0)),
      ...(timeOf(publishedDate) ? { date: new Date(timeOf(publishedDate)).toISOString() } : {}),
      ...(active === true && { status: statusOf(campaign) }),
    };
  }

  /** Counts the missions of all campaigns, so that after a start nobody waits for that. */
  *countAhead(isClosed: () => boolean): Work<void> {
    for (const campaign of this.database.collection('missiondescriptions').all()) {
      const work = this.tallyOf(campaign);
      while (!isClosed() && !work.next().done) yield;
    }
  }

  /** The stores that have a mission of the campaign, whatever became of it. */
  storesOf(campaign: EntityBase): ReadonlySet<unknown> {
    return atOnce(this.tallyOf(campaign)).sum(ALL).stores;
  }

  private *tallyOf(campaign: EntityBase): Work<MissionTally> {
    const { _id } = campaign;
    for (;;) {
      const known = this.tallies.get(_id);
      if (known) return known;
      const count = this.counts.get(_id) ?? new MissionCount(this.database, campaign, emptyTally(campaign), this.heard);
      this.counts.set(_id, count);
      if (count.countNext()) {
        yield;
      } else {
        this.counts.delete(_id);
        this.tallies.set(_id, count.tally);
      }
    }
  }

  private *within(campaign: EntityBase, from: number, until: number): Work<MissionTally> {
    const { _id: descriptionRef, _tenantRef: tenantId } = campaign;
    const tally = emptyTally(campaign);
    // Leaves out what was finished before, which over the years is nearly all.
    const or = [{ status: { neq: 'finished' } }, { finishedDate: { gte: new Date(from) } }];
    const where = { descriptionRef, ...(from && { or }) };
    yield* this.database.collection('missions').each(where, tenantId, (mission) => {
      const time = timeOf(mission['finishedDate']);
      if (!(time < from || time > until)) tally.count(mission);
    });
    return tally;
  }

  private numbersOf({ recurrenceType, type, ...campaign }: EntityBase, tally: MissionTally, reader?: Caller): Numbers {
    const locations = this.database.collection('locations');
    const mayReadStore = reader ? readTest(this.database, reader, 'locations') : () => true;
    const { counts, stores, places, placesDone, rejectedForGood } = tally.sum({
      ...(reader ? { mayRead: readTest(this.database, reader, 'missions'), readers: readsAs(reader, 'missions') } : ALL),
      isClosed: (id) => id !== '' && !locations.get(id),
    });
    const { open, booked, scheduled, archived, requests, toValidate, validated, rejected } = counts;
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

const emptyTally = ({ kanbanColumns }: EntityBase): MissionTally => new MissionTally(doneColumns(kanbanColumns));

const ALL = { mayRead: () => true, isClosed: () => false };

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

/** How far campaigns are, worked out from their missions whenever somebody asks. */
import type { CampaignStats } from '@contract/campaign.procedures';
import type { EntityBase } from '@contract/wire';
import type { Database } from '../backend';

type Numbers = Omit<CampaignStats, 'status'>;
const part = (some: number, all: number): number => (all ? some / all : 0);
const timeOf = (date: unknown): number => (date ? new Date(date as string).getTime() : NaN);

/** Kept until one of the campaign's missions changes. */
export class CampaignStatistics {
  private readonly known = new Map<string, Numbers>();

  constructor(private readonly database: Database) {
    database.onChange('missions', ({ before, after }) => {
      for (const record of [before, after]) if (record) this.known.delete(String(record['descriptionRef']));
    });
  }

  /** Of all missions, or of those that were finished within some days. */
  of(campaign: EntityBase, from?: string, until?: string): CampaignStats {
    const isAll = !from && !until;
    const known = isAll ? this.known.get(campaign._id) : undefined;
    const numbers = known ?? this.count(campaign, timeOf(from), timeOf(until));
    if (isAll) this.known.set(campaign._id, numbers);
    const { active, publishedDate, storesQuery } = campaign;
    return {
      ...numbers,
      // Before its first mission it has those that are chosen.
      storesCount: numbers.storesCount || ((storesQuery as { total?: number } | undefined)?.total ?? 0),
      ...(publishedDate ? { date: new Date(publishedDate as string).toISOString() } : {}),
      ...(active === true && { status: statusOf(campaign) }),
    };
  }

  private count({ _id, _tenantRef }: EntityBase, from: number, until: number): Numbers {
    const stores = new Set<unknown>();
    const counts: Record<Place, number> = {
      ...{ open: 0, booked: 0, scheduled: 0, archived: 0, toValidate: 0, validated: 0, rejected: 0 },
    };
    let [all, requests] = [0, 0];
    for (const mission of this.database.collection('missions').find({ descriptionRef: _id }, _tenantRef)) {
      const time = timeOf(mission['finishedDate']);
      if (time < from || time > until) continue;
      all++;
      stores.add(mission['locationRef']);
      counts[placeOf(mission)]++;
      if (mission['type'] === 'service' && mission['status'] !== 'finished') requests++;
    }
    const { toValidate, validated, rejected } = counts;
    const finished = toValidate + validated + rejected;
    return {
      storesCount: stores.size,
      finishedMissionsCount: finished,
      completionRate: part(finished, all),
      complianceRate: part(validated, validated + rejected),
      ...{ availableCount: counts.open, bookedCount: counts.booked, scheduledCount: counts.scheduled },
      ...{ archivedCount: counts.archived, openedRequestsCount: requests },
      ...{ toValidateCount: toValidate, validatedCount: validated, rejectedCount: rejected },
    };
  }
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

const known = new WeakMap<Database, CampaignStatistics>();

export function statisticsOf(database: Database): CampaignStatistics {
  const statistics = known.get(database) ?? new CampaignStatistics(database);
  known.set(database, statistics);
  return statistics;
}

/** How far campaigns are, worked out from their missions whenever somebody asks. */
import type { CampaignStats } from '@contract/campaign.procedures';
import type { EntityBase } from '@contract/wire';
import type { Database } from '../backend';

const part = (some: number, all: number): number => (all ? some / all : 0);
const timeOf = (date: unknown): number => (date ? new Date(date as string).getTime() : NaN);

/** Kept until one of the campaign's missions changes. */
export class CampaignStatistics {
  private readonly known = new Map<string, Omit<CampaignStats, 'status'>>();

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
    return { ...numbers, ...(campaign['active'] === true && { status: statusOf(campaign) }) };
  }

  private count({ _id, _tenantRef, storesQuery }: EntityBase, from: number, until: number): Omit<CampaignStats, 'status'> {
    const stores = new Set<unknown>();
    let [all, finished, judged, validated] = [0, 0, 0, 0];
    for (const mission of this.database.collection('missions').find({ descriptionRef: _id }, _tenantRef)) {
      const time = timeOf(mission['finishedDate']);
      if (time < from || time > until) continue;
      all++;
      stores.add(mission['locationRef']);
      if (mission['status'] !== 'finished') continue;
      finished++;
      if (typeof mission['validated'] !== 'boolean') continue;
      judged++;
      if (mission['validated']) validated++;
    }
    const audience = (storesQuery as { total?: number } | undefined)?.total ?? 0;
    return {
      storesCount: all ? stores.size : audience,
      finishedMissionsCount: finished,
      completionRate: part(finished, all),
      complianceRate: part(validated, judged),
    };
  }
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

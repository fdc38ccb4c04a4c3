/**
 * What each participant of an incentive has sold. It is not stored, but added up from the sales lines, so that it is right whoever changes
 * lines or participants, also at the same time.
 */
import type { EntityBase } from '@contract/wire';
import type { Database } from '../../backend';
import type { Work } from '../../work/turns';
import { oncePer } from '../../work/once-per';

export interface Participant {
  participantRef: string;
  target?: string | null;
}

export const participantsOf = (incentive: EntityBase | undefined): Participant[] =>
  Array.isArray(incentive?.['participants']) ? (incentive['participants'] as Participant[]) : [];

/** Sums are counted in whole numbers, so that equal ones are level, in whatever order they were added up. */
const PARTS = 1e6;
const amountOf = ({ value, weight }: EntityBase): number =>
  Math.round((Number(value) || 0) * (typeof weight === 'number' ? weight : 1) * PARTS);

/** The lines of one incentive, each counted once. */
class Tally {
  private readonly counted = new Map<string, [participantRef: string, parts: number]>();
  private readonly parts = new Map<string, number>();
  /** Lines that have changed since the first count began: it leaves them out. */
  private readonly changed = new Set<string>();
  private isWhole = false;
  private readonly counting: Work<void>;

  constructor(eachLine: (take: (line: EntityBase) => void) => Work<void>) {
    this.counting = eachLine((line) => {
      if (!this.changed.has(line._id)) this.count(line._id, line);
    });
  }

  /** Goes on with the first count; answers false when all are counted. */
  countNext(): boolean {
    if (this.isWhole) return false;
    if (this.counting.next().done) this.isWhole = true;
    return !this.isWhole;
  }

  change(id: string, line: EntityBase | undefined): void {
    if (!this.isWhole) this.changed.add(id);
    this.count(id, line);
  }

  private count(id: string, line: EntityBase | undefined): void {
    const [former, before] = this.counted.get(id) ?? [];
    if (former !== undefined) this.add(former, -before!);
    if (!line) return void this.counted.delete(id);
    const now: [string, number] = [String(line['participantRef']), amountOf(line)];
    this.counted.set(id, now);
    this.add(...now);
  }

  sumOf = (participantRef: string): number => (this.parts.get(participantRef) ?? 0) / PARTS;

  private add(participantRef: string, parts: number): void {
    this.parts.set(participantRef, (this.parts.get(participantRef) ?? 0) + parts);
  }
}

class SalesSums {
  private readonly tallies = new Map<string, Tally>();
  /** Incentives with their sums, until one of their lines changes. */
  private readonly complete = new WeakMap<EntityBase, EntityBase>();

  constructor(private readonly database: Database) {
    database.onChange('incentivesKpi', ({ before, after }) => {
      const { _id } = (after ?? before)!;
      // The line may have changed again by now.
      const line = database.collection('incentivesKpi').get(_id);
      for (const id of new Set([before, after, line].map((each) => String(each?.['incentiveRef'])))) {
        this.tallies.get(id)?.change(_id, line?.['incentiveRef'] === id ? line : undefined);
        const incentive = database.collection('incentives').get(id);
        if (incentive) this.complete.delete(incentive);
      }
    });
  }

  /** The incentives with the `sum` of each participant. The first time all lines are read: that rests for others. */
  *addTo(incentives: readonly EntityBase[]): Work<EntityBase[]> {
    const complete: EntityBase[] = [];
    for (const incentive of incentives) {
      const tally = this.tallyOf(incentive);
      while (tally.countNext()) yield;
      complete.push(this.withSums(incentive, tally));
    }
    return complete;
  }

  private withSums(incentive: EntityBase, { sumOf }: Tally): EntityBase {
    const known = this.complete.get(incentive);
    if (known) return known;
    const participants = participantsOf(incentive).map((entry) => ({ ...entry, sum: sumOf(entry.participantRef) }));
    const record = participants.length ? { ...incentive, participants } : incentive;
    this.complete.set(incentive, record);
    return record;
  }

  private tallyOf({ _id: incentiveRef, _tenantRef }: EntityBase): Tally {
    const known = this.tallies.get(incentiveRef);
    if (known) return known;
    const tally = new Tally((take) => this.database.collection('incentivesKpi').each({ incentiveRef }, _tenantRef, take));
    this.tallies.set(incentiveRef, tally);
    return tally;
  }
}

const sumsOf = oncePer((database: Database) => new SalesSums(database));

/** Adds the figures to records of this collection; most collections have none. */
export function* withFigures(database: Database, collectionName: string, records: EntityBase[]): Work<EntityBase[]> {
  return collectionName === 'incentives' ? yield* sumsOf(database).addTo(records) : records;
}

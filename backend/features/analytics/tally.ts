/** Counts what happened in a period: all of it, in the period before, and by day or month. */
import type { EntityBase } from '@contract/wire';
import type { Call } from '../../backend';
import { instantOf } from '../../query/values';
import { censusOf, isCounted } from '../../records/census';
import { readTest } from '../../rights/rights';
import type { Work } from '../../work/turns';
import { type Period, bucketAt } from './periods';

type Counts<Kind extends string> = Record<Kind, number>;

export class Tally<Kind extends string> {
  readonly current: Counts<Kind>;
  readonly previous: Counts<Kind>;
  readonly buckets: { start: Date; counts: Counts<Kind> }[];

  constructor(
    readonly period: Period,
    kinds: readonly Kind[],
  ) {
    const none = (): Counts<Kind> => Object.fromEntries(kinds.map((kind) => [kind, 0])) as Counts<Kind>;
    this.current = none();
    this.previous = none();
    this.buckets = period.buckets.map((start) => ({ start: new Date(start), counts: none() }));
  }

  /** The change since the period before, in per cent; undefined when nothing happened then. */
  get change(): number | undefined {
    const [now, before] = [this.current, this.previous].map(sumOf) as [number, number];
    return before ? (100 * (now - before)) / before : undefined;
  }

  add(kind: Kind, moment: number): void {
    const { start, end, previousStart, previousEnd, buckets } = this.period;
    if (moment >= start && moment < end) {
      this.current[kind]++;
      this.buckets[bucketAt(buckets, moment)]!.counts[kind]++;
    } else if (moment >= previousStart && moment < previousEnd) this.previous[kind]++;
  }
}

/**
 * Takes the records that the caller may read and whose date, in `field`, lies in the period or in the one before. Where years of work are
 * counted, `record` is what it has in common with others.
 */
export function* readIn(
  { previousStart, end }: Period,
  { backend: { database }, caller }: Call,
  [collectionName, field]: [string, string],
  take: (record: EntityBase, moment: number) => void,
  fits: (record: EntityBase) => boolean = () => true,
): Work<void> {
  const mayRead = readTest(database, caller, collectionName);
  const census = isCounted(collectionName) ? censusOf(database, collectionName) : undefined;
  // Rights are checked last: they take the most time.
  const isMeant = (record: EntityBase): boolean => fits(record) && mayRead(record);
  // Soon after a start the records are not counted yet. Then it is quicker to read those of some weeks.
  if (census && (yield* census.isReady(caller.tenantId))) {
    yield* census.each(caller.tenantId, { from: previousStart, until: end - 1 }, isMeant, take);
    return;
  }
  const where = { [field]: { gte: new Date(previousStart) } };
  yield* database.collection(collectionName).each(where, caller.tenantId, (record) => {
    const moment = instantOf(record[field]) ?? NaN;
    if (moment >= previousStart && moment < end && isMeant(record)) take(record, moment);
  });
}

export const sumOf = (counts: Record<string, number>): number => Object.values(counts).reduce((sum, count) => sum + count, 0);

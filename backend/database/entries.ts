/** The entries of the ways on disk; `ways.ts` says what they are. */
import type { EntityBase } from '@contract/wire';
import type { Database, RootDatabase, Transaction } from 'lmdb';
import { parseCollectionName } from './names';
import { type Entry, grows, type State, type Stretch, type Way, versionOf, waysTo } from './ways';

type Key = [collection: string, ...way: Way];

/** How far the entries of a collection have been made; `at` is missing once they are complete. */
interface Progress {
  version: string;
  at?: string;
}

const LAST = '\uffff';
/** How many entries are read at once. */
const PAGE = 500;
/** How many records get their entries in one transaction. */
const AT_ONCE = 2000;
/** Whoever waits for the first start with so many records reads why. */
const WORTH_A_WORD = 50 * AT_ONCE;

export class Entries {
  private readonly table: Database<Entry, Key>;
  private readonly progress: Database<Progress, string>;

  constructor(private readonly root: RootDatabase) {
    this.table = root.openDB({ name: 'ways', dupSort: true, encoding: 'ordered-binary' });
    this.progress = root.openDB({ name: 'waysMade' });
  }

  /** Within a transaction: what has led to the former state of a record leads to its next one. */
  change(collection: string, before: EntityBase | undefined, after: EntityBase | undefined): void {
    const { base } = parseCollectionName(collection);
    if (!grows(base)) return;
    const [former, next] = [before, after].map((record) => (record ? keysOf(collection, base, record) : new Map<string, Made>()));
    for (const [name, { key, entry }] of former!) if (!next!.has(name)) void this.table.remove(key, entry);
    for (const [name, { key, entry }] of next!) if (!former!.has(name)) void this.table.put(key, entry);
  }

  /** Within a transaction: the next look at each collection makes its entries anew. */
  forget(): void {
    for (const collection of [...this.progress.getKeys()]) this.progress.putSync(collection, { version: '' });
  }

  /** Makes the entries of records that were stored without any, or with others. After a crash it goes on where it was. */
  complete(collection: string, base: string, recordsFrom: (id: string, count: number) => EntityBase[]): void {
    const version = versionOf(base);
    let progress = this.progress.get(collection);
    if (progress?.version === version && progress.at === undefined) return;
    if (progress && progress.version !== version) {
      const old = this.table.getKeys({ start: [collection, '', '', null], end: [collection, LAST, LAST, LAST] });
      this.root.transactionSync(() => {
        for (const key of [...old]) this.table.removeSync(key);
      });
    }
    let count = 0;
    for (let at = (progress?.version === version && progress.at) || ''; ;) {
      const records = recordsFrom(at, AT_ONCE);
      count += records.length;
      if (count === WORTH_A_WORD) console.log(`The list "${collection}" is prepared for this version. That can take some minutes, and happens once.`); // prettier-ignore
      const last = records.at(-1)?._id;
      this.root.transactionSync(() => {
        for (const record of records)
          for (const { key, entry } of keysOf(collection, base, record).values()) this.table.putSync(key, entry);
        progress = { version, ...(last !== undefined && { at: last }) };
        this.progress.putSync(collection, progress);
      });
      if (last === undefined) return;
      at = last;
    }
  }

  /** The states in which the companies have records. */
  statesOfTenants(collection: string): Map<string, Set<State>> {
    const tenants = new Map<string, Set<State>>();
    for (const [, , tenantId, state] of this.table.getKeys({
      start: [collection, '_tenantRef', '', null],
      end: [collection, '_tenantRef', LAST, LAST],
    }))
      tenants.set(tenantId, (tenants.get(tenantId) ?? new Set()).add(state));
    return tenants;
  }

  countOf(collection: string, [field, value, state, since]: Stretch): number {
    const key: Key = [collection, field, value, state];
    return this.reading((transaction) =>
      this.table.getValuesCount(key, { transaction, ...(since > 0 && { start: [since, ''] }) }),
    );
  }

  /** The entries of several ways, the oldest first or the latest. It may rest in between. */
  *read(collection: string, ways: Stretch[], isLatestFirst: boolean): Generator<Entry, undefined> {
    const lists = ways.map(([field, value, state, since]) => this.pages([collection, field, value, state], since, isLatestFirst));
    const heads = lists.map((list) => list.next().value);
    const isBefore = (a: Entry, b: Entry): boolean => (isLatestFirst ? a[0] > b[0] : a[0] < b[0]);
    for (;;) {
      let first = -1;
      for (const [at, head] of heads.entries()) if (head && (first < 0 || isBefore(head, heads[first]!))) first = at;
      if (first < 0) return undefined;
      yield heads[first]!;
      heads[first] = lists[first]!.next().value;
    }
  }

  /** While a long write rests, the library would read from within it, and mistake the entries. */
  private reading<Found>(read: (transaction: Transaction) => Found): Found {
    const transaction = this.root.useReadTransaction();
    try {
      return read(transaction);
    } finally {
      transaction.done();
    }
  }

  private *pages(key: Key, since: number, reverse: boolean): Generator<Entry, undefined> {
    let [last, limit]: [Entry | undefined, number] = [undefined, 20];
    const bounds = { reverse, ...(since > 0 && (reverse ? { end: [since, ''] } : { start: [since, ''] })) };
    for (;;) {
      const range = { ...bounds, ...(last && { start: last }), limit: limit + 1 };
      const page: Entry[] = this.reading((transaction) => [...this.table.getValues(key, { ...range, transaction })]);
      // The page begins with the entry before it, unless that has gone meanwhile.
      if (last && page[0]?.[0] === last[0] && page[0][1] === last[1]) page.shift();
      yield* page;
      if (page.length < limit) return undefined;
      [last, limit] = [page.at(-1), PAGE];
    }
  }
}

interface Made {
  key: Key;
  entry: Entry;
}

function keysOf(collection: string, base: string, record: EntityBase): Map<string, Made> {
  const { ways, entry } = waysTo(base, record);
  return new Map(ways.map((way) => [[...way, entry[0]].join('\n'), { key: [collection, ...way], entry }]));
}

/** The entries on disk that lead to the records of collections that grow; `indexes.ts` says what they are. */
import type { EntityBase } from '@contract/wire';
import type { Database, RootDatabase, Transaction } from 'lmdb';
import type { Batch } from './write-queue';
import { LAST } from './keys';
import { parseCollectionName } from './names';
import type { Stretch } from './choose-index';
import { entriesOf, type Entry, isOfThisForm, TENANT, versionOf } from './indexes';

/** The collection and the place. */
type Key = string[];

/** How far the entries of a collection have been made; `at` is missing once they are complete. */
interface Progress {
  version: string;
  at?: string;
}

/** How many entries are read at once, and how many indexes are begun. */
const [PAGE, BEGUN] = [500, 32];
/** How many records get their entries in one transaction. */
const AT_ONCE = 2000;
/** With so many records the first start takes long, so the terminal says why. */
const WORTH_A_WORD = 50 * AT_ONCE;

export class IndexEntries {
  private readonly table: Database<Entry, Key>;
  private readonly progress: Database<Progress, string>;

  constructor(private readonly root: RootDatabase) {
    this.table = root.openDB({ name: 'ways', dupSort: true, encoding: 'ordered-binary' });
    this.progress = root.openDB({ name: 'waysMade' });
  }

  /** At the start: drops what a former version has written, and tells whether there was any. */
  dropFormer(): boolean {
    if ([...this.progress.getRange()].every(({ value }) => isOfThisForm(value.version))) return false;
    this.forget();
    return true;
  }

  /** Puts the entries of the next version of a record in the place of those of the stored one. */
  change(batch: Batch, collection: string, stored: EntityBase | undefined, next: EntityBase | undefined): void {
    const [former, later] = [stored, next].map((record) => (record ? entriesIn(collection, record) : NONE)) as [Made, Made];
    const isMoved = former.entry[0] !== later.entry[0];
    const [before, after] = [former, later].map(({ keys }) => new Set(isMoved ? [] : keys.map(nameOf))) as [Names, Names];
    for (const key of former.keys) if (!after.has(nameOf(key))) batch.remove(this.table, key, former.entry);
    for (const key of later.keys) if (!before.has(nameOf(key))) batch.put(this.table, key, later.entry);
  }

  /** The next look at each collection makes its entries anew. */
  forget(): void {
    // All at once, since keys with control characters are read as others, and could not be removed one by one.
    this.table.clearSync();
    this.progress.clearSync();
  }

  /** Makes the entries of records that were stored without any, or with others. After a crash it goes on where it was. */
  complete(collection: string, base: string, recordsFrom: (id: string, count: number) => EntityBase[]): void {
    const version = versionOf(base);
    let progress = this.progress.get(collection);
    if (progress?.version === version && progress.at === undefined) return;
    if (progress && progress.version !== version) this.clear(collection);
    let count = 0;
    for (let at = (progress?.version === version && progress.at) || ''; ;) {
      const records = recordsFrom(at, AT_ONCE);
      count += records.length;
      if (count === WORTH_A_WORD) console.log(`The list "${collection}" is prepared for this version. That can take some minutes, and happens once.`); // prettier-ignore
      const last = records.at(-1)?._id;
      this.root.transactionSync(() => {
        for (const record of records) {
          const { keys, entry } = entriesIn(collection, record);
          for (const key of keys) this.table.putSync(key, entry);
        }
        progress = { version, ...(last !== undefined && { at: last }) };
        this.progress.putSync(collection, progress);
      });
      if (last === undefined) return;
      at = last;
    }
  }

  private clear(collection: string): void {
    for (;;) {
      const keys = [...this.table.getKeys({ start: [collection], end: [collection, LAST], limit: AT_ONCE })];
      if (!keys.length) return;
      this.root.transactionSync(() => {
        for (const key of keys) this.table.removeSync(key);
      });
    }
  }

  /** The states in which the companies have records. */
  statesOfTenants(collection: string): Map<string, Set<string>> {
    const tenants = new Map<string, Set<string>>();
    const range = { start: [collection, TENANT], end: [collection, TENANT, LAST] };
    for (const [, , tenantId, state] of this.table.getKeys(range))
      tenants.set(tenantId!, (tenants.get(tenantId!) ?? new Set()).add(state!));
    return tenants;
  }

  countOf(collection: string, [index, value, state, since]: Stretch): number {
    return this.table.getValuesCount([collection, index, value, state], since > 0 ? { start: [since, ''] } : {});
  }

  /**
   * The entries of several indexes as they are in the transaction, the oldest first or the latest; nothing where others may be answered. For each
   * page, `transactionOf` is asked anew: it throws when the database has closed meanwhile.
   */
  *read(
    collection: string,
    indexes: readonly Stretch[],
    isLatestFirst: boolean,
    transactionOf: () => Transaction,
  ): Generator<Entry | undefined, undefined> {
    const sign = isLatestFirst ? -1 : 1;
    const lists = indexes.map(([index, value, state, since]) =>
      this.pages([collection, index, value, state], since, isLatestFirst, transactionOf),
    );
    /** The next entry of each list, in order; the first one at the end. */
    const heads: [Entry, Generator<Entry, undefined>][] = [];
    const insert = (list: Generator<Entry, undefined>): void => {
      const { value: entry } = list.next();
      if (!entry) return;
      let [from, to] = [0, heads.length];
      while (from < to) {
        const middle = (from + to) >> 1;
        if (sign * (heads[middle]![0][0] - entry[0]) > 0) from = middle + 1;
        else to = middle;
      }
      heads.splice(from, 0, [entry, list]);
    };
    for (const [at, list] of lists.entries()) {
      insert(list);
      if (at % BEGUN === BEGUN - 1) yield undefined;
    }
    for (let first = heads.pop(); first; first = heads.pop()) {
      yield first[0];
      insert(first[1]);
    }
    return undefined;
  }

  private *pages(key: Key, since: number, reverse: boolean, transactionOf: () => Transaction): Generator<Entry, undefined> {
    let [last, limit]: [Entry | undefined, number] = [undefined, 20];
    const bounds = { reverse, ...(since > 0 && (reverse ? { end: [since, ''] } : { start: [since, ''] })) };
    for (;;) {
      // A page begins with the entry before it.
      const page: Entry[] = [
        ...this.table.getValues(key, { ...bounds, ...(last && { start: last }), limit: limit + 1, transaction: transactionOf() }),
      ];
      if (last) page.shift();
      yield* page;
      if (page.length < limit) return undefined;
      [last, limit] = [page.at(-1), PAGE];
    }
  }
}

interface Made {
  keys: Key[];
  entry: Entry;
}
const NONE: Made = { keys: [], entry: [-1, ''] };
type Names = Set<string>;
const nameOf = (key: Key): string => key.join('\n');

function entriesIn(collection: string, record: EntityBase): Made {
  const { places, entry } = entriesOf(parseCollectionName(collection).base, record);
  return { keys: places.map((place) => [collection, ...place]), entry };
}

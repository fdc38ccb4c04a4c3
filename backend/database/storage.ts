/** The data on disk: one LMDB file for the records, the history of every record, and the messages of channels. */
import type { EntityBase } from '@contract/wire';
import { type Database, open, type RootDatabase } from 'lmdb';
import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { setImmediate as pause } from 'node:timers/promises';
import type { HistoryRow } from '../backend';
import { lockData } from './data-lock';
import { Entries } from './entries';
import { MessageLog } from './message-log';
import { parseCollectionName } from './names';
import { Versions } from './versions';
import { type Entry, grows, type State, type Stretch } from './ways';

type RecordKey = [collection: string, id: string];
/** The rows of one record lie together, in the order of writing. */
type HistoryKey = [collection: string, id: string, rowId: string];
type OrderKey = [collection: string, position: number];

export interface StoredWrite {
  collection: string;
  id: string;
  before?: EntityBase;
  /** Missing when the record is deleted. */
  record?: EntityBase;
  history?: HistoryRow;
  /** Written only where the record has no history yet. */
  former?: HistoryRow;
}

/** What a collection that grows reads from the disk. */
export interface Shelf {
  isEmpty(): boolean;
  get(id: string): EntityBase | undefined;
  statesOfTenants(): Map<string, Set<State>>;
  countOf(way: Stretch): number;
  entries(ways: Stretch[], isLatestFirst: boolean): Iterable<Entry>;
}

const LAST = '\uffff';
/** Versions that made no entries open this table, and so leave it behind, also when somebody goes back to one of them for a while. */
const FORMER_ORDER = 'order';
const AT_ONCE = 200;
/** A write rests after so long: a hundred records take that time, or a single very long one. */
const REST_AFTER_MS = 10;

export class Storage {
  readonly messages: MessageLog;
  private readonly unlock: () => Promise<void>;
  private readonly root: RootDatabase;
  private readonly records: Database<EntityBase, RecordKey>;
  private readonly history: Database<HistoryRow, HistoryKey>;
  private readonly entries: Entries;
  private readonly versions: Versions;
  /** The ids of demo data in their order: they do not sort by age, as those of all other records do. */
  private readonly order: Database<string[], OrderKey>;
  /** A long write that is resting, to let others be answered. */
  private resting?: Promise<void>;

  constructor(dataDir: string, { fresh = false } = {}) {
    const path = join(dataDir, 'database');
    this.unlock = lockData(dataDir);
    if (fresh) rmSync(path, { recursive: true, force: true });
    mkdirSync(path, { recursive: true });
    this.root = open({ path, maxDbs: 12, compression: false });
    const isOfFormer = [...this.root.getKeys()].includes(FORMER_ORDER);
    this.records = this.root.openDB({ name: 'records', sharedStructuresKey: Symbol.for('structures') });
    this.history = this.root.openDB({ name: 'history', sharedStructuresKey: Symbol.for('structures') });
    this.order = this.root.openDB({ name: 'seeded' });
    this.entries = new Entries(this.root);
    this.versions = new Versions(this.root, (collection, id, rowId) => this.history.get([collection, id, rowId]));
    if (isOfFormer) this.takeOver();
    this.messages = new MessageLog(this.root);
  }

  /** Such a version has written here: its records and rows are looked through anew. */
  private takeOver(): void {
    const former = this.root.openDB<string[], OrderKey>({ name: FORMER_ORDER });
    this.root.transactionSync(() => {
      for (const { key, value } of former.getRange()) if (!this.order.doesExist(key)) this.order.putSync(key, value);
      this.entries.forget();
      this.versions.isComplete = false;
    });
    former.dropSync();
  }

  /** The names of all collections; it jumps from one to the next without reading the records. */
  collectionNames(): string[] {
    const names: string[] = [];
    for (;;) {
      const start: RecordKey = [names.at(-1) ?? '', LAST];
      const [key] = this.records.getKeys({ start, limit: 1 });
      if (!Array.isArray(key)) return names;
      names.push(key[0]);
    }
  }

  shelfOf(collection: string): Shelf {
    const { base } = parseCollectionName(collection);
    const range = { end: [collection, LAST] } satisfies object;
    this.entries.complete(collection, base, (id, limit) =>
      [...this.records.getRange({ ...range, start: [collection, id], exclusiveStart: true, limit })].map(({ value }) => value),
    );
    return {
      isEmpty: () => ![...this.records.getKeys({ ...range, start: [collection, ''], limit: 1 })].length,
      get: (id) => this.records.get([collection, id]),
      statesOfTenants: () => this.entries.statesOfTenants(collection),
      countOf: (way) => this.entries.countOf(collection, way),
      entries: (ways, isLatestFirst) => this.entries.read(collection, ways, isLatestFirst),
    };
  }

  /** The records of a collection, the oldest first. */
  *recordsOf(collection: string): Generator<EntityBase, undefined> {
    const seeded = new Set([...this.seedingsOf(collection)].flatMap(({ value }) => value));
    for (const id of seeded) {
      const record = this.records.get([collection, id]);
      if (record) yield record;
    }
    for (const { key, value } of this.records.getRange({ start: [collection, ''], end: [collection, LAST] }))
      if (!seeded.has(key[1])) yield value;
    return undefined;
  }

  private seedingsOf(collection: string) {
    return this.order.getRange({ start: [collection, 0], end: [collection, Infinity] });
  }

  /** Writes all of it or nothing; resolves when a crash can no longer undo it. Readers need not wait for a long write. */
  async write(writes: Iterable<StoredWrite>): Promise<void> {
    // A write that begins while another one rests would become a part of that, and neither would end.
    while (this.resting) await this.resting;
    let own: Promise<void> | undefined;
    let goOn: (() => void) | undefined;
    try {
      await this.root.childTransaction(async () => {
        let start = performance.now();
        for (const { collection, id, before, record, history, former } of writes) {
          this.entries.change(collection, before, record);
          if (record) void this.records.put([collection, id], record);
          else void this.records.remove([collection, id]);
          for (const row of [former && !this.hasHistory(collection, id) ? former : undefined, history]) {
            if (!row) continue;
            void this.history.put([collection, id, row._id], row);
            this.versions.add(collection, row);
          }
          if (performance.now() - start < REST_AFTER_MS) continue;
          this.resting = own ??= new Promise((resolve) => (goOn = resolve));
          await pause();
          start = performance.now();
        }
      });
    } finally {
      if (this.resting === own) this.resting = undefined;
      goOn?.();
    }
  }

  /** Writes demo data, synchronously: a new database now and then refuses its second write when both are left to its own thread. */
  seed(collections: [name: string, records: EntityBase[]][]): void {
    this.root.transactionSync(() => {
      for (const [name, records] of collections) {
        const added = grows(parseCollectionName(name).base)
          ? []
          : records.flatMap(({ _id }) => (this.records.doesExist([name, _id]) ? [] : _id));
        if (added.length) this.order.putSync([name, [...this.seedingsOf(name)].length], added);
        for (const record of records) {
          this.entries.change(name, this.records.get([name, record._id]), record);
          this.records.putSync([name, record._id], record);
        }
      }
    });
  }

  /** The history of one record, latest first, or what was written after one of its rows; without an id, that of the whole collection. */
  historyOf(collection: string, id?: string, after = ''): HistoryRow[] {
    const start = id === undefined ? [collection, LAST] : [collection, id, LAST];
    const end = id === undefined ? [collection, ''] : [collection, id, after];
    return [...this.history.getRange({ start: start as HistoryKey, end: end as HistoryKey, reverse: true })].map(
      ({ value }) => value,
    );
  }

  /** What was written in a collection of this company, or of all: the latest first, part by part. */
  latestHistory(collection: string, tenantId?: string): Iterable<HistoryRow[]> {
    return this.versions.latest(collection, tenantId);
  }

  /** Lists the rows that were written before `latestHistory` had a list of its own, bit by bit. */
  async listFormerHistory(isClosed: () => boolean): Promise<void> {
    let start: HistoryKey | undefined = this.versions.isComplete ? undefined : ['', '', ''];
    while (start && !isClosed()) {
      const rows: { key: HistoryKey; value: HistoryRow }[] = [
        ...this.history.getRange({ start, exclusiveStart: true, limit: AT_ONCE }),
      ];
      start = rows.at(-1)?.key;
      await this.root.transaction(() => {
        for (const { key, value } of rows) this.versions.add(key[0], value);
        if (!rows.length) this.versions.isComplete = true;
      });
    }
  }

  private hasHistory(collection: string, id: string): boolean {
    return [...this.history.getKeys({ start: [collection, id, ''], end: [collection, id, LAST], limit: 1 })].length > 0;
  }

  idsWithHistory(collection: string): string[] {
    return [...this.history.getKeys({ start: [collection, '', ''], end: [collection, LAST, LAST] })].map(([, id]) => id);
  }

  /** Takes the rows of a tenant out of the history, bit by bit; `progress` is told how much is done, from 0 to 1. */
  async forgetHistoryOf(tenantId: string, progress: (part: number) => void): Promise<void> {
    const { entryCount } = this.history.getStats() as { entryCount: number };
    let [start, done]: [HistoryKey | undefined, number] = [['', '', ''], 0];
    while (start) {
      const rows: { key: HistoryKey; value: HistoryRow }[] = [
        ...this.history.getRange({ start, exclusiveStart: true, limit: AT_ONCE }),
      ];
      const gone = rows.filter(({ key: [collection], value }) =>
        collection === 'tenants' ? value.doc._id === tenantId : value._tenantRef === tenantId,
      );
      await this.root.transaction(() => {
        for (const { key, value } of gone) {
          void this.history.remove(key);
          this.versions.remove(key[0], value);
        }
      });
      start = rows.at(-1)?.key;
      done += rows.length;
      progress(done / Math.max(entryCount, done));
    }
  }

  /** Leaves one row without contents of a record's history: the id stays taken, and demo data do not come back. */
  async emptyHistory(collection: string, id: string): Promise<void> {
    const rows = this.historyOf(collection, id);
    const [latest] = rows;
    if (!latest) return;
    const { doc: _, operation, ...row } = latest;
    const emptied = { ...row, doc: { _id: id } as EntityBase, operation: { ...operation, currentInstance: 'null', where: '{}' } };
    await this.root.transaction(() => {
      for (const each of rows) {
        void this.history.remove([collection, id, each._id]);
        if (each !== latest) this.versions.remove(collection, each);
      }
      void this.history.put([collection, id, latest._id], emptied);
    });
  }

  async close(): Promise<void> {
    await this.root.close();
    await this.unlock();
  }
}

/** The data on disk: one LMDB file for the records, the history of every record, and the messages of channels. `write-queue.ts` writes all of it. */
import type { EntityBase } from '@contract/wire';
import { type Database, open, type RootDatabase, type Transaction } from 'lmdb';
import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { HistoryRow, WriteOrigin } from '../backend';
import { refuseLongRead } from '../work/heap';
import { lockData } from './data-lock';
import { IndexEntries } from './index-entries';
import { WriteQueue, type Batch } from './write-queue';
import { formerRow, historyRow } from './history';
import { isKey, LAST } from './keys';
import { LongWrites } from './long-writes';
import { MessageLog } from './message-log';
import { parseCollectionName } from './names';
import type { Stretch } from './choose-index';
import { Snapshots } from './snapshots';
import { Versions } from './versions';
import { type Entry, grows } from './indexes';

type RecordKey = [collection: string, id: string];
/** The rows of one record lie together, in the order of writing. */
type HistoryKey = [collection: string, id: string, rowId: string];
type OrderKey = [collection: string, position: number];

export interface StoredWrite {
  collection: string;
  before?: EntityBase | undefined;
  /** Missing when the record is deleted. */
  after?: EntityBase | undefined;
  /** Set where the write belongs into the history. */
  by?: WriteOrigin | undefined;
}

/** What a collection that grows reads from the disk. */
export interface DiskReader {
  readonly isEmpty: boolean;
  get(id: string): EntityBase | undefined;
  /** In bytes: how long the record is that was read last. */
  readonly lastSize: number;
  statesOfTenants(): Map<string, Set<string>>;
  countOf(index: Stretch): number;
  /** The disk as it is at this moment, until `done` is called. */
  moment(): Moment;
}
export interface Moment {
  entries(indexes: readonly Stretch[], isLatestFirst: boolean): Iterable<Entry | undefined>;
  get(id: string): EntityBase | undefined;
  done(): void;
}

/** Versions that made no entries open this table, and so leave it behind, also when somebody goes back to one of them for a while. */
const FORMER_ORDER = 'order';
const AT_ONCE = 200;
/** So many long readings may go on beside each other. */
const MOST_READERS = 4000;

export class Storage {
  readonly messages: MessageLog;
  readonly longWrites: LongWrites;
  readonly snapshots: Snapshots;
  private readonly queue: WriteQueue;
  private readonly unlock: () => Promise<void>;
  private readonly root: RootDatabase;
  private readonly records: Database<EntityBase, RecordKey>;
  private readonly history: Database<HistoryRow, HistoryKey>;
  private readonly entries: IndexEntries;
  private readonly versions: Versions;
  /** The ids of demo data in their order: they do not sort by age, as those of all other records do. */
  private readonly order: Database<string[], OrderKey>;
  /** The records that the queue has put since the disk answered last, and those among them that have a history now: reading shows neither. */
  private readonly onItsWay = new Map<string, EntityBase | undefined>();
  private readonly withHistory = new Set<string>();
  private readonly seedings = new Map<string, number>();
  private isClosed = false;
  /** They end the readings that are under way. */
  private readonly moments = new Set<() => void>();
  /** A reading that nobody finishes would hold its moment for ever, and the file would grow with each write. */
  private readonly forgotten = new FinalizationRegistry<() => void>((release) => release());

  constructor(dataDir: string, { fresh = false } = {}) {
    const path = join(dataDir, 'database');
    this.unlock = lockData(dataDir);
    if (fresh) rmSync(path, { recursive: true, force: true });
    mkdirSync(path, { recursive: true });
    // The queue decides which writes are one transaction. Otherwise the library would take all that are put in the same turn.
    this.root = open({ path, maxDbs: 12, compression: false, maxReaders: MOST_READERS, eventTurnBatching: false });
    const isOfFormer = [...this.root.getKeys()].includes(FORMER_ORDER);
    this.queue = new WriteQueue(this.root, () => {
      this.onItsWay.clear();
      this.withHistory.clear();
    });
    this.records = this.queue.openSharing('records');
    this.history = this.queue.openSharing('history');
    this.order = this.root.openDB({ name: 'seeded' });
    this.entries = new IndexEntries(this.root);
    const rowOf = (collection: string, id: string, rowId: string) => this.history.get([collection, id, rowId]);
    this.versions = new Versions(this.root, rowOf, () => lastSizeOf(this.history));
    const latestRowOf = (collection: string) => this.versions.latestRowOf(collection);
    this.snapshots = new Snapshots(this.root, this.queue, (...place) => this.recordOf(...place), latestRowOf);
    if (isOfFormer) this.takeOver();
    if (this.entries.dropFormer()) dropOddMessages(this.root);
    this.messages = new MessageLog(this.root, this.queue);
    this.longWrites = new LongWrites(this.root, this.queue);
  }

  /** A former version has written here meanwhile: its records and rows are looked through anew. */
  private takeOver(): void {
    const former = this.root.openDB<string[], OrderKey>({ name: FORMER_ORDER });
    this.root.transactionSync(() => {
      for (const { key, value } of former.getRange()) if (!this.order.doesExist(key)) this.order.putSync(key, value);
    });
    this.entries.forget();
    this.versions.beginAnew();
    this.snapshots.forget();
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

  /** Whoever still reads when the server ends hears it: the library would answer from a reading that is over. */
  private checkOpen(): void {
    if (this.isClosed) throw new Error('The database is closed');
  }

  recordOf(collection: string, id: string): EntityBase | undefined {
    this.checkOpen();
    return isKey(id) ? this.records.get([collection, id]) : undefined;
  }

  diskReaderOf(collection: string): DiskReader {
    const { base } = parseCollectionName(collection);
    const range = { end: [collection, LAST] } satisfies object;
    this.entries.complete(collection, base, (id, limit) =>
      [...this.records.getRange({ ...range, start: [collection, id], exclusiveStart: true, limit })].map(({ value }) => value),
    );
    const { records, entries } = this;
    return {
      get isEmpty() {
        return ![...records.getKeys({ ...range, start: [collection, ''], limit: 1 })].length;
      },
      get: (id) => this.recordOf(collection, id),
      get lastSize() {
        return lastSizeOf(records);
      },
      statesOfTenants: () => entries.statesOfTenants(collection),
      countOf: (index) => {
        this.checkOpen();
        return entries.countOf(collection, index);
      },
      moment: () => {
        this.checkOpen();
        const transaction = this.root.useReadTransaction();
        const release = (): void => void (this.moments.delete(release) && transaction.done());
        this.moments.add(release);
        const current = (): Transaction => {
          this.checkOpen();
          return transaction;
        };
        const moment: Moment = {
          entries: (indexes, isLatestFirst) => entries.read(collection, indexes, isLatestFirst, current),
          get: (id) => records.get([collection, id], { transaction: current() }),
          done: release,
        };
        this.forgotten.register(moment, release);
        return moment;
      },
    };
  }

  /** The records of a collection, the oldest first. After the end of the server, each further look at them fails. */
  recordsOf(collection: string): Iterator<EntityBase, undefined> {
    const records = this.reading(collection);
    return {
      next: () => {
        this.checkOpen();
        return records.next();
      },
    };
  }

  private *reading(collection: string): Generator<EntityBase, undefined> {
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

  /** Writes all of it or nothing, with what `more` puts; resolves when a crash can no longer undo it. */
  write(writes: readonly StoredWrite[], more: (batch: Batch) => void = () => undefined): Promise<void> {
    return this.queue.write((batch) => {
      more(batch);
      for (const { collection, before, after, by } of writes) {
        const { _id: id } = (after ?? before)!;
        this.writeRecord(batch, collection, id, after);
        if (!by) continue;
        const isFirst = before && !this.withHistory.has(nameOf(collection, id)) && !this.hasHistory(collection, id);
        this.withHistory.add(nameOf(collection, id));
        for (const row of [...(isFirst ? [formerRow(before)] : []), historyRow(before, after, by)]) {
          batch.put(this.history, [collection, id, row._id], row);
          this.versions.add(batch, collection, row);
          this.snapshots.noteRow(batch, collection, row._id);
        }
      }
    });
  }

  /** Index entries are replaced by what the disk has of the record, whatever the writer believed to be there. */
  private writeRecord(batch: Batch, collection: string, id: string, record: EntityBase | undefined): void {
    const name = nameOf(collection, id);
    if (grows(parseCollectionName(collection).base)) {
      const stored = this.onItsWay.has(name) ? this.onItsWay.get(name) : this.records.get([collection, id]);
      this.entries.change(batch, collection, stored, record);
      this.snapshots.note(batch, collection, record ?? stored);
    }
    if (record) batch.put(this.records, [collection, id], record);
    else batch.remove(this.records, [collection, id]);
    this.onItsWay.set(name, record);
  }

  /** Writes demo data. */
  seed(collection: string, records: readonly EntityBase[]): Promise<void> {
    return this.queue.write((batch) => {
      const isGrowing = grows(parseCollectionName(collection).base);
      const added = isGrowing ? [] : records.flatMap(({ _id }) => (this.records.doesExist([collection, _id]) ? [] : _id));
      const position = this.seedings.get(collection) ?? [...this.seedingsOf(collection)].length;
      if (added.length) batch.put(this.order, [collection, position], added);
      this.seedings.set(collection, position + 1);
      for (const record of records) this.writeRecord(batch, collection, record._id, record);
    });
  }

  /**
   * The history of one record, row by row, the latest first: from one of its rows on, or what was written after another one. Without an id, that
   * of the whole collection.
   */
  *historyOf(collection: string, id?: string, after = '', from = LAST): Generator<HistoryRow, void> {
    this.checkOpen();
    if (id !== undefined && !isKey(id)) return;
    const start = id === undefined ? [collection, LAST] : [collection, id, from];
    const end = id === undefined ? [collection, ''] : [collection, id, after];
    const haveRead = refuseLongRead();
    for (const { value } of this.history.getRange({ start: start as HistoryKey, end: end as HistoryKey, reverse: true })) {
      haveRead(lastSizeOf(this.history));
      yield value;
    }
  }

  /** What was written in a collection of this company, or of all: the latest first, part by part. */
  latestHistory(collection: string, tenantId?: string): Iterable<HistoryRow[]> {
    return this.versions.latest(collection, tenantId);
  }

  /** Lists the rows that were written before `latestHistory` had a list of its own, bit by bit. */
  async listFormerHistory(isClosed: () => boolean): Promise<void> {
    let start: HistoryKey | undefined = this.versions.isComplete ? undefined : ['', '', ''];
    while (start && !isClosed()) {
      const rows = this.rowsAfter(start);
      start = rows.at(-1)?.key;
      await this.queue.write((batch) => {
        for (const { key, value } of rows) this.versions.add(batch, key[0], value);
        if (!rows.length) this.versions.complete(batch);
      });
    }
  }

  private rowsAfter(start: HistoryKey): { key: HistoryKey; value: HistoryRow }[] {
    return [...this.history.getRange({ start, exclusiveStart: true, limit: AT_ONCE })];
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
      const rows = this.rowsAfter(start);
      const gone = rows.filter(({ key: [collection], value }) =>
        collection === 'tenants' ? value.doc._id === tenantId : value._tenantRef === tenantId,
      );
      await this.queue.write((batch) => {
        for (const { key, value } of gone) {
          batch.remove(this.history, key);
          this.versions.remove(batch, key[0], value._id);
        }
      });
      start = rows.at(-1)?.key;
      done += rows.length;
      progress(done / Math.max(entryCount, done));
    }
  }

  /** Leaves one row without contents of a record's history: the id stays taken, and demo data do not come back. */
  async emptyHistory(collection: string, id: string): Promise<void> {
    const [latest] = this.historyOf(collection, id);
    if (!latest) return;
    const earlier = [...this.history.getKeys({ start: [collection, id, ''], end: [collection, id, latest._id] })];
    const { doc: _, operation, ...row } = latest;
    const emptied = { ...row, doc: { _id: id } as EntityBase, operation: { ...operation, currentInstance: 'null', where: '{}' } };
    await this.queue.write((batch) => {
      for (const [, , _id] of earlier) {
        batch.remove(this.history, [collection, id, _id]);
        this.versions.remove(batch, collection, _id);
      }
      batch.put(this.history, [collection, id, latest._id], emptied);
    });
  }

  async close(): Promise<void> {
    await this.queue.close();
    this.isClosed = true;
    for (const release of this.moments) release();
    // The library ends its last reading in a turn of its own.
    await pause(1);
    const closed = this.root.close();
    // The library would wait for a refused transaction for ever. All that was confirmed is on the disk.
    if (!this.queue.hasFailed) await closed;
    await this.unlock();
  }
}

/** The parts of a key, and the bytes of control characters that are taken for others when they are read. */
const [PARTS, MISREAD] = [3, 5];

/**
 * Former versions let control characters into the names of channels. Nobody reaches such messages any more, some of them lie among those of
 * other channels, and whoever goes through all would find no end.
 */
function dropOddMessages(root: RootDatabase): void {
  for (const name of ['messages', 'sent']) {
    const table = root.openDB<unknown, Buffer>({ name, keyEncoding: 'binary' });
    const isOdd = (key: Buffer): boolean =>
      // The names of fields lie there as well.
      key[0]! >= MISREAD && (key.filter((byte) => !byte).length >= PARTS || key.some((byte) => byte > 0 && byte < MISREAD));
    const odd = [...table.getKeys()].map((key) => Buffer.from(key)).filter(isOdd);
    root.transactionSync(() => {
      for (const key of odd) table.removeSync(key);
    });
  }
}

const nameOf = (collection: string, id: string): string => `${collection}\n${id}`;

/** It is below 0 for a record that was not there, and missing before the first one. */
const lastSizeOf = (table: object): number => Math.max(0, (table as { lastSize?: number }).lastSize ?? 0);

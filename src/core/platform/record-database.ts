/**
 * Lists of records in the browser's database. What one call writes is stored as a whole or not at all, and a list that
 * another tab changed in the meantime is not written over.
 */
import { type DBSchema, type IDBPDatabase, openDB } from 'idb';

export interface StoredRecord {
  list: string;
  /** Its place in the list. */
  order: number;
  /** Outlasts `sweep`. */
  kept?: 1;
  value: unknown;
}

interface Records extends DBSchema {
  records: { key: [list: string, order: number]; value: StoredRecord; indexes: { kept: 1 } };
  /** How often each list was written. */
  revisions: { key: string; value: number };
}

const STORES: ('records' | 'revisions')[] = ['records', 'revisions'];

export class RecordDatabase {
  private opening?: Promise<IDBPDatabase<Records>>;

  constructor(private readonly name: string) {}

  async revision(list: string): Promise<number> {
    return (await (await this.open()).get('revisions', list)) ?? 0;
  }

  /** The records of a list in their order. */
  async read(list: string): Promise<{ revision: number; records: StoredRecord[] }> {
    const transaction = (await this.open()).transaction(STORES);
    const [revision, records] = await Promise.all([
      transaction.objectStore('revisions').get(list),
      transaction.objectStore('records').getAll(between(list)),
    ]);
    return { revision: revision ?? 0, records };
  }

  /**
   * Writes and removes records of a list that still stands at `revision`; answers false when it does not. With `durable`
   * the answer waits until the disk has them.
   */
  async write(list: string, revision: number, put: StoredRecord[], removed: number[], durable = false): Promise<boolean> {
    const database = await this.open();
    const transaction = database.transaction(STORES, 'readwrite', { durability: durable ? 'strict' : 'relaxed' });
    const records = transaction.objectStore('records');
    const revisions = transaction.objectStore('revisions');
    if (((await revisions.get(list)) ?? 0) !== revision) return false;
    const writing: Promise<unknown>[] = [transaction.done];
    try {
      for (const record of put) writing.push(records.put(record));
      for (const order of removed) writing.push(records.delete([list, order]));
      writing.push(revisions.put(revision + 1, list));
    } catch (error) {
      // A value that cannot be stored must not leave the others behind alone.
      transaction.abort();
      await Promise.allSettled(writing);
      throw error;
    }
    await Promise.all(writing);
    return true;
  }

  /** The lists that hold records which outlast `sweep`. */
  async keptLists(): Promise<string[]> {
    const keys = await (await this.open()).getAllKeysFromIndex('records', 'kept');
    return [...new Set(keys.map(([list]) => list))];
  }

  /** Removes everything from all lists but what is kept. */
  async sweep(): Promise<void> {
    const transaction = (await this.open()).transaction(STORES, 'readwrite');
    const records = transaction.objectStore('records');
    const revisions = transaction.objectStore('revisions');
    const [lists, counts, kept] = await Promise.all([
      revisions.getAllKeys(),
      revisions.getAll(),
      records.index('kept').getAllKeys(),
    ]);
    const writing: Promise<unknown>[] = [transaction.done];
    lists.forEach((list, index) => {
      // All that lies between two kept records goes at once.
      const orders = kept.filter((key) => key[0] === list).map(([, order]) => order);
      [-Infinity, ...orders].forEach((order, place) => {
        writing.push(records.delete(between(list, order, orders[place])));
      });
      writing.push(revisions.put(counts[index] + 1, list));
    });
    await Promise.all(writing);
  }

  private open(): Promise<IDBPDatabase<Records>> {
    const forget = (): void => void (this.opening = undefined);
    this.opening ??= openDB<Records>(this.name, 1, {
      upgrade(database) {
        database.createObjectStore('records', { keyPath: ['list', 'order'] }).createIndex('kept', 'kept');
        database.createObjectStore('revisions');
      },
      terminated: forget,
    });
    this.opening.catch(forget);
    return this.opening;
  }
}

const between = (list: string, after = -Infinity, before = Infinity): IDBKeyRange =>
  IDBKeyRange.bound([list, after], [list, before], true, true);

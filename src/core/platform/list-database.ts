/**
 * Lists in the browser's database, each in pieces. What one call writes is stored as a whole or not at all, and a list that
 * another tab changed in the meantime is not written over. Few large pieces are written much faster than many small ones.
 */
import { type DBSchema, type IDBPDatabase, openDB } from 'idb';
import { inTime } from './in-time';
import { endTransactionsWhenLeft } from './left-transactions';

export interface Piece {
  list: string;
  number: number;
  /** Set on pieces that `sweep` leaves in place. */
  kept?: 1;
  value: unknown;
}

/** A piece of a list as that was at `revision`. */
export type PieceKey = Pick<Piece, 'list' | 'number'> & { revision: number };

interface Lists extends DBSchema {
  pieces: { key: [list: string, number: number]; value: Piece; indexes: { kept: 1 } };
  /** How often each list was written, by its name. */
  revisions: { key: string; value: number };
}

const OPENING_TIMEOUT = 10_000;
/** Milliseconds within which a database opens even on a busy phone. */
const USUAL_OPENING = 1000;
const STORES: ('pieces' | 'revisions')[] = ['pieces', 'revisions'];

export class ListDatabase {
  private opening?: Promise<IDBPDatabase<Lists>>;
  private isLasting?: Promise<unknown>;
  private isHanging = false;

  constructor(private readonly name: string) {}

  /**
   * False when the database does not open in the usual time. Callers who can do without it then no longer wait, and later
   * calls answer false at once until it opens.
   */
  async isAtHand(): Promise<boolean> {
    const isOpen = this.open().then(
      () => true,
      () => false,
    );
    void isOpen.then((isNow) => (this.isHanging = !isNow));
    if (this.isHanging) return false;
    this.isHanging = !(await inTime(isOpen, USUAL_OPENING).catch(() => false));
    return !this.isHanging;
  }

  async revision(list: string): Promise<number> {
    return (await (await this.open()).get('revisions', list)) ?? 0;
  }

  async read(list: string): Promise<{ revision: number; pieces: Piece[] }> {
    const transaction = (await this.open()).transaction(STORES);
    const [revision, pieces] = await Promise.all([
      transaction.objectStore('revisions').get(list),
      transaction.objectStore('pieces').getAll(between(list)),
    ]);
    return { revision: revision ?? 0, pieces };
  }

  /**
   * Writes and removes pieces of a list, if that is still at `revision`; otherwise answers false. With `durable` it resolves
   * only when the data is on the disk.
   */
  async write(list: string, revision: number, put: Piece[], removed: number[], durable = false): Promise<boolean> {
    const database = await this.open();
    // Without this the browser may empty the database when it runs out of room.
    if (durable) this.isLasting ??= (navigator.storage as StorageManager | undefined)?.persist().catch(() => false);
    const transaction = database.transaction(STORES, 'readwrite', { durability: durable ? 'strict' : 'relaxed' });
    const pieces = transaction.objectStore('pieces');
    const revisions = transaction.objectStore('revisions');
    if (((await revisions.get(list)) ?? 0) !== revision) return false;
    const writing: Promise<unknown>[] = [transaction.done];
    try {
      for (const piece of put) writing.push(pieces.put(piece));
      for (const number of removed) writing.push(pieces.delete([list, number]));
      writing.push(revisions.put(revision + 1, list));
    } catch (error) {
      // When one value can't be stored, none of the others is written.
      transaction.abort();
      await Promise.allSettled(writing);
      throw error;
    }
    await Promise.all(writing);
    return true;
  }

  /** All lists that were ever written. */
  async lists(): Promise<string[]> {
    return (await this.open()).getAllKeys('revisions');
  }

  /** The lists that hold pieces which outlast `sweep`. */
  async keptLists(): Promise<string[]> {
    const keys = await (await this.open()).getAllKeysFromIndex('pieces', 'kept');
    return [...new Set(keys.map(([list]) => list))];
  }

  /**
   * Empties all lists, except for pieces that are marked as `kept`. Of these, too, the `needless` ones go, unless another tab has
   * written their list since.
   */
  async sweep(needless: readonly PieceKey[] = []): Promise<void> {
    const transaction = (await this.open()).transaction(STORES, 'readwrite');
    const pieces = transaction.objectStore('pieces');
    const revisions = transaction.objectStore('revisions');
    const [lists, counts, kept] = await Promise.all([
      revisions.getAllKeys(),
      revisions.getAll(),
      pieces.index('kept').getAllKeys(),
    ]);
    const writing: Promise<unknown>[] = [transaction.done];
    lists.forEach((list, index) => {
      const free = needless.filter((piece) => piece.list === list && piece.revision === counts[index]);
      const isFree = new Set(free.map(({ number }) => number));
      // Deletes the ranges between the kept pieces, each at once.
      const numbers = kept.filter(([name, number]) => name === list && !isFree.has(number)).map(([, number]) => number);
      [-Infinity, ...numbers].forEach((number, place) => {
        writing.push(pieces.delete(between(list, number, numbers[place])));
      });
      writing.push(revisions.put(counts[index] + 1, list));
    });
    await Promise.all(writing);
  }

  private async open(): Promise<IDBPDatabase<Lists>> {
    const forget = (): void => void (this.opening = undefined);
    endTransactionsWhenLeft();
    // Some browsers open no database at all until the page is left, so waiting ends after a while.
    this.opening ??= inTime(
      openDB<Lists>(this.name, 1, {
        upgrade(database) {
          database.createObjectStore('pieces', { keyPath: ['list', 'number'] }).createIndex('kept', 'kept');
          database.createObjectStore('revisions');
        },
        terminated: forget,
      }),
      OPENING_TIMEOUT,
      'The database does not open.',
    );
    this.opening.catch(forget);
    return this.opening;
  }
}

const between = (list: string, after = -Infinity, before = Infinity): IDBKeyRange =>
  IDBKeyRange.bound([list, after], [list, before], true, true);

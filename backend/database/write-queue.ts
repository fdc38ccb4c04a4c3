/**
 * All writes wait in this queue: those of records, their history, their index entries, and messages. Those that arrive together become one
 * transaction. `write` resolves when the disk has them; if that fails, none is stored.
 *
 * The next transaction is worked out after the last one is on the disk, so it reads what is stored. `work` must not wait for anything: others
 * would write into its transaction.
 */
import { asBinary, type Database, type Key, type RootDatabase } from 'lmdb';

// The tables hold different things, and the queue looks into none of them.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
type Table = Database<any, any>;
type Step = [table: Table, key: Key, value?: unknown, isRemoved?: boolean];

/** Where tables keep the names of fields that many of their records share. */
const SHARED = Symbol.for('structures');
/** In milliseconds: after so long, the other writes wait for the next transaction, and requests are answered in between. */
const LONGEST_TURN = 10;

/** What one write changes. */
export class Batch {
  readonly steps: Step[] = [];

  put<Value, Of extends Key>(table: Database<Value, Of>, key: Of, value: Value): void {
    this.steps.push([table, key, encoded(table, value)]);
  }

  /** Without a value, all that is stored under the key goes. */
  remove<Value, Of extends Key>(table: Database<Value, Of>, key: Of, value?: Value): void {
    this.steps.push([table, key, value, true]);
  }
}

interface Waiting {
  work: (batch: Batch) => void;
  done: () => void;
  failed: (error: unknown) => void;
}

export class WriteQueue {
  private readonly waiting: Waiting[] = [];
  private isBusy = false;
  isClosed = false;
  /** Whether the disk has refused the last transaction. */
  hasFailed = false;
  /** Names of fields that records on their way refer to, until the disk is known to have them. */
  private readonly unsaved = new Map<Table, Buffer>();
  private writing: Promise<void> = Promise.resolve();

  /** `onAnswer` is called whenever the disk has answered, before those who wait for it hear of it. */
  constructor(
    private readonly root: RootDatabase,
    private readonly onAnswer: () => void,
  ) {}

  /** Opens a table whose records share the names of their fields. */
  openSharing<Value, Of extends Key>(name: string): Database<Value, Of> {
    const table: Table = this.root.openDB({
      name,
      sharedStructuresKey: SHARED,
      // They are written with the first records that need them: the library's own way would be a write of its own, in the midst of others.
      saveStructures: (names: unknown) => void this.unsaved.set(table, Buffer.from(encoderOf(table)!.encode(names))),
    } as { name: string });
    return table as Database<Value, Of>;
  }

  /** Stores all that `work` puts and removes, or nothing. Resolves when no crash can undo it. */
  write(work: (batch: Batch) => void): Promise<void> {
    if (this.isClosed) return Promise.reject(new Error('The database is closed'));
    return new Promise((done, failed) => {
      this.waiting.push({ work, done, failed });
      if (!this.isBusy) this.writing = this.writeAll();
    });
  }

  /** Resolves when all is written that was to be. */
  close(): Promise<void> {
    this.isClosed = true;
    return this.writing;
  }

  private async writeAll(): Promise<void> {
    this.isBusy = true;
    // All writes of this turn belong to the first transaction.
    await null;
    while (this.waiting.length) {
      const [steps, writers] = this.next();
      try {
        await this.store(steps);
        this.hasFailed = false;
        this.onAnswer();
        for (const { done } of writers) done();
      } catch (error) {
        this.hasFailed = true;
        this.onAnswer();
        for (const { failed } of writers) failed(error);
      }
    }
    this.isBusy = false;
  }

  private next(): [Step[], Waiting[]] {
    const [steps, writers]: [Step[][], Waiting[]] = [[], []];
    const start = performance.now();
    let count = 0;
    for (; count < this.waiting.length && performance.now() - start < LONGEST_TURN; count++) {
      const writer = this.waiting[count]!;
      const batch = new Batch();
      try {
        writer.work(batch);
        steps.push(batch.steps);
        writers.push(writer);
      } catch (error) {
        writer.failed(error);
      }
    }
    this.waiting.splice(0, count);
    return [steps.flat(), writers];
  }

  private async store(steps: Step[]): Promise<void> {
    const names = [...this.unsaved];
    const put = (): void => {
      for (const [table, bytes] of names) void table.put(SHARED, asBinary(bytes));
      for (const [table, key, value, isRemoved] of steps) {
        if (!isRemoved) void table.put(key, value);
        else void (value === undefined ? table.remove(key) : table.remove(key, value));
      }
    };
    try {
      await this.root.batch(put);
    } catch (error) {
      // The library has printed the cause. Without this line, its rejected promise would count as an error that nobody handles.
      (error as { commitError?: Promise<unknown> }).commitError?.catch(() => undefined);
      throw new Error('The disk has not taken this write', { cause: error });
    }
    await this.root.flushed;
    for (const [table, bytes] of names) if (this.unsaved.get(table) === bytes) this.unsaved.delete(table);
  }
}

interface Encoder {
  encode(value: unknown): Uint8Array;
}
const encoderOf = (table: Table): Encoder | undefined => (table as unknown as { encoder?: Encoder }).encoder;

/** Records are encoded before anything is put, so that one which can't be stored keeps nothing else from it. */
function encoded(table: Table, value: unknown): unknown {
  const isSharing = (table as unknown as { sharedStructuresKey?: symbol }).sharedStructuresKey === SHARED;
  return isSharing ? asBinary(encoderOf(table)!.encode(value) as Buffer) : value;
}

/**
 * Figures that were worked out of all records of a collection are saved here, with notes of the records that were written since. After a start,
 * only those records are looked at. Each note is written in the same transaction as its record, so a crash or a copy of the database never parts
 * them.
 */
import type { EntityBase } from '@contract/wire';
import type { Database, RootDatabase } from 'lmdb';
import { setImmediate as pause } from 'node:timers/promises';
import type { WriteQueue, Batch } from './write-queue';
import { LAST } from './keys';

/**
 * `place` is the number of a part of the snapshot, or the id of a record that was written since. What was noted under a lower snapshot number
 * is part of the snapshot already.
 */
type Key = [collection: string, snapshot: number, place: number | string];

interface Saved {
  snapshot: number;
  /** Tells how the figures were worked out. Saved figures of another form are not used. */
  form: string;
  length: number;
}
interface State {
  /** Changes are noted under this number; none are before the first snapshot. */
  snapshot: number;
  /** The latest row in the history of the collection. */
  latest: string;
  saved: Saved | undefined;
}

export interface Written {
  tenantId: string;
  id: string;
  /** As the disk has it; nothing when it is gone. */
  record: EntityBase | undefined;
}

/** Under this number stands what is known of the snapshots themselves, which count from 1. */
const HEAD = 0;
/** How many notes are read or removed at once. */
const AT_ONCE = 500;

export class Snapshots {
  private readonly table: Database<unknown, Key>;
  private readonly states = new Map<string, State>();

  constructor(
    root: RootDatabase,
    private readonly queue: WriteQueue,
    private readonly recordOf: (collection: string, id: string) => EntityBase | undefined,
    private readonly latestRowOf: (collection: string) => string,
  ) {
    // Lists of numbers come back as such.
    this.table = root.openDB({ name: 'snapshots', encoder: { moreTypes: true } } as { name: string });
  }

  /** At the start: drops all of them. */
  forget(): void {
    this.table.clearSync();
  }

  /** What was saved last, part by part; nothing when it is of another form. */
  *parts(collection: string, form: string): Generator<unknown, undefined> {
    const { saved } = this.stateOf(collection);
    if (saved?.form !== form) return undefined;
    for (let at = 0; at < saved.length; at++) yield this.table.get([collection, saved.snapshot, at]);
    return undefined;
  }

  /** Each record that was written since then, as it is now. */
  *writtenSince(collection: string): Generator<Written, undefined> {
    const { saved } = this.stateOf(collection);
    const end: Key = [collection, Infinity, ''];
    for (let start: Key | undefined = saved && [collection, saved.snapshot, '']; start;) {
      const keys: Key[] = [...this.table.getKeys({ start, end, exclusiveStart: true, limit: AT_ONCE })];
      for (const key of keys) {
        const [, , id] = key;
        // There may be parts of a snapshot that was never finished.
        if (typeof id === 'string') yield { id, tenantId: this.table.get(key) as string, record: this.recordOf(collection, id) };
      }
      start = keys.at(-1);
    }
    return undefined;
  }

  /**
   * Saves what `copy` gives, part by part, once everybody has heard of all that is noted so far. What changes meanwhile has new notes. Until all
   * of it is saved, the last snapshot holds.
   */
  async save(collection: string, form: string, copy: () => Iterable<unknown>): Promise<void> {
    for (const step of this.steps(collection, form, copy)) {
      if (this.queue.isClosed) return;
      await this.queue.write(step);
      await pause();
    }
  }

  private *steps(collection: string, form: string, copy: () => Iterable<unknown>): Generator<(batch: Batch) => void, undefined> {
    const state = this.stateOf(collection);
    const snapshot = ++state.snapshot;
    yield () => undefined;
    let length = 0;
    for (const part of copy()) {
      const key: Key = [collection, snapshot, length++];
      yield (batch) => batch.put(this.table, key, part);
    }
    const saved = { snapshot, form, length };
    yield (batch) => {
      batch.put(this.table, [collection, HEAD, 'saved'], saved);
      batch.put(this.table, [collection, HEAD, 'latest'], state.latest);
    };
    state.saved = saved;
    const former = { start: [collection, HEAD, LAST] as Key, end: [collection, snapshot, 0] as Key, limit: AT_ONCE };
    for (let keys = [...this.table.getKeys(former)]; keys.length; keys = [...this.table.getKeys(former)])
      yield (batch) => keys.forEach((key) => batch.remove(this.table, key));
    return undefined;
  }

  /** Notes that a record is written, or deleted. */
  note(batch: Batch, collection: string, record: EntityBase | undefined): void {
    const { snapshot } = this.stateOf(collection);
    if (snapshot && record) batch.put(this.table, [collection, snapshot, record._id], String(record._tenantRef));
  }

  /** Notes that a row joins the history. */
  noteRow(batch: Batch, collection: string, rowId: string): void {
    const state = this.stateOf(collection);
    if (rowId < state.latest) return;
    state.latest = rowId;
    // Without a valid snapshot, this note would make the next start trust an invalid one.
    if (state.saved) batch.put(this.table, [collection, HEAD, 'latest'], rowId);
  }

  private stateOf(collection: string): State {
    const known = this.states.get(collection);
    if (known) return known;
    const saved = this.table.get([collection, HEAD, 'saved']) as Saved | undefined;
    const noted = (this.table.get([collection, HEAD, 'latest']) as string | undefined) ?? '';
    const latest = this.latestRowOf(collection);
    // Somebody may have gone back to a former version for a while, which makes no notes.
    const isWhole = latest <= noted;
    const state = { snapshot: saved?.snapshot ?? 0, latest: isWhole ? noted : latest, saved: isWhole ? saved : undefined };
    this.states.set(collection, state);
    return state;
  }
}

/**
 * Writes that are too long for one transaction, such as the copy of a company. First the changes are noted on the disk, part by part. When all of
 * them are noted, they are made part by part, and others are answered in between. After a crash, the next start makes the rest. So either all
 * changes are made or none.
 */
import type { Database, RootDatabase } from 'lmdb';
import { setTimeout as pause } from 'node:timers/promises';
import type { Change } from '../backend';
import type { CollectionChange, StoredCollection } from './collection';
import type { WriteQueue, Batch } from './write-queue';
import { newId } from './ids';
import type { MovedMessage } from './message-log';

interface Note {
  changes: (Change & { collection: string })[];
  messages: MovedMessage[];
}
type Key = [write: string, part: number];

/** Writes some of it, onto the records as they are by then. */
export interface PartWriter {
  begin(changes: readonly CollectionChange[]): CollectionChange[];
  /** Puts `more` in the same go. */
  write(changes: CollectionChange[], messages: MovedMessage[], more: (batch: Batch) => void): Promise<void>;
}

/** The place of the mark that all is noted. */
const WHOLE = -1;
const AT_ONCE = 200;
/** A disk that is full takes the rest once there is room. */
const AGAIN_AFTER_MS = 1000;

export class LongWrites {
  private readonly table: Database<Note, Key>;

  constructor(
    root: RootDatabase,
    private readonly queue: WriteQueue,
  ) {
    this.table = root.openDB({ name: 'longWrites' });
  }

  /** `progress` is told how much is done, from 0 to 1. */
  async write(
    changes: readonly CollectionChange[],
    messages: readonly MovedMessage[],
    writer: PartWriter,
    progress: (part: number) => void,
  ): Promise<void> {
    const id = newId();
    const count = Math.ceil(Math.max(changes.length, messages.length) / AT_ONCE);
    const partOf = <One>(all: readonly One[], part: number): One[] => all.slice(part * AT_ONCE, (part + 1) * AT_ONCE);
    try {
      for (let part = 0; part < count; part++) {
        progress(part / count / 2);
        const note = { changes: partOf(changes, part).map(noted), messages: partOf(messages, part) };
        await this.queue.write((batch) => batch.put(this.table, [id, part], note));
      }
      await this.queue.write((batch) => batch.put(this.table, [id, WHOLE], { changes: [], messages: [] }));
    } catch (error) {
      await this.forget(id).catch(() => undefined);
      throw error;
    }
    for (let part = 0; part < count; part++) {
      progress((1 + part / count) / 2);
      await this.finish([id, part], partOf(changes, part), partOf(messages, part), writer);
    }
    // All is written, so this is no failure of the caller's: the next start forgets it.
    await this.forget(id).catch(console.error);
  }

  /** At the start: what was noted as a whole is done, and what was not is forgotten. */
  async goOn(collectionOf: (name: string) => StoredCollection, writer: PartWriter): Promise<void> {
    for (const id of new Set([...this.table.getKeys()].map(([write]) => write))) {
      const parts = this.table.doesExist([id, WHOLE]) ? this.keysOf(id).filter(([, part]) => part !== WHOLE) : [];
      for (const key of parts) {
        const { changes, messages } = this.table.get(key)!;
        const given = changes.map((change) => ({ ...change, collection: collectionOf(change.collection) }));
        await this.finish(key, given, messages, writer);
      }
      await this.forget(id);
    }
  }

  /** All of it is noted, so it counts as written: this tries until it succeeds. */
  private async finish(key: Key, given: CollectionChange[], messages: MovedMessage[], writer: PartWriter): Promise<void> {
    let changes = writer.begin(given);
    for (;;) {
      try {
        return await writer.write(changes, messages, (batch) => batch.remove(this.table, key));
      } catch (error) {
        if (this.queue.isClosed) throw error;
        console.error(error);
        await pause(AGAIN_AFTER_MS);
        // Whoever has changed a record meanwhile writes it himself, with this change in it.
        changes = changes.filter(({ collection, before, after }) => collection.get((after ?? before)!._id) === after);
      }
    }
  }

  private keysOf(id: string): Key[] {
    return [...this.table.getKeys({ start: [id, WHOLE], end: [id, Infinity] })];
  }

  private async forget(id: string): Promise<void> {
    const keys = this.keysOf(id);
    await this.queue.write((batch) => {
      for (const key of keys) batch.remove(this.table, key);
    });
  }
}

const noted = ({ collection, ...change }: CollectionChange): Note['changes'][number] => ({
  ...change,
  collection: collection.name,
});

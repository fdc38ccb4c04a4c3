/** Every collection of every tenant. Nothing is checked here: `records/` does that for callers from outside. */
import { COLLECTION_NAMES } from '@contract/collections';
import type { EntityBase } from '@contract/wire';
import { AsyncLocalStorage } from 'node:async_hooks';
import { setImmediate as pause } from 'node:timers/promises';
import { isObject } from '../query/paths';
import type { Change, Database, EntityInput, HistoryRow, WriteOrigin } from '../backend';
import { StoredCollection, type Store } from './collection';
import { DOCUMENTS, DocumentsCollection } from './documents-collection';
import { formerRow, historyRow } from './history';
import type { MessageLog } from './message-log';
import { GrowingCollection } from './growing-collection';
import { parseCollectionName } from './names';
import { Storage, type StoredWrite } from './storage';
import { grows } from './ways';

/** How many records are read before other requests get their turn. */
const BIT = 300;

type Progress = (part: number) => void;
type Listener = (change: Change) => unknown;
type NoteOf = Parameters<Database['noteChanges']>[2];
/** A listener at work, and the record whose change it answers; `after` is the listener whose writes it was told of. */
interface Answer {
  listener: Listener;
  id: string;
  after?: Answer;
}
type CollectionChange = Change & { collection: StoredCollection };

export class LocalDatabase implements Database, Store {
  private readonly collections = new Map<string, StoredCollection>();
  private readonly listeners = new Map<string, Listener[]>();
  private readonly notes = new Map<string, { to: string; noteOf: NoteOf }[]>();
  private readonly answering = new AsyncLocalStorage<Answer>();
  private readonly storage: Storage;
  /** The collections that had records on disk at the start. */
  private readonly onDisk: ReadonlySet<string>;
  private isClosed = false;

  constructor(
    readonly dataDir: string,
    private readonly onListenerError: (error: unknown) => void,
    options: { fresh?: boolean } = {},
  ) {
    this.storage = new Storage(dataDir, options);
    this.onDisk = new Set(this.storage.collectionNames());
  }

  collection(given: string): StoredCollection {
    const known = this.collections.get(given);
    if (known) return known;
    const { name, base } = parseCollectionName(given);
    const collection = this.collections.get(name) ?? this.open(name, base);
    this.collections.set(name, collection);
    return collection;
  }

  collectionNames(): string[] {
    const names = new Set([...this.onDisk, ...this.collections.keys()].map((name) => this.collection(name).name));
    return [...names].filter((name) => !this.collection(name).isEmpty).sort();
  }

  private open(name: string, base: string): StoredCollection {
    if (name === DOCUMENTS) return new DocumentsCollection(this, this.collection('folders'), this.collection('files'));
    const isPublic = COLLECTION_NAMES.includes(base);
    if (grows(base)) return new GrowingCollection(name, base, isPublic, this, this.storage.shelfOf(name));
    const unread = this.onDisk.has(name) ? this.storage.recordsOf(name) : undefined;
    return new StoredCollection(name, isPublic, unread, this);
  }

  /** Reads the collections that nobody has asked for yet, bit by bit, so that nobody waits for it. */
  async readAll(): Promise<void> {
    for (const name of this.onDisk) {
      do await pause();
      while (!this.isClosed && this.collection(name).readOn(BIT));
    }
    await this.storage.listFormerHistory(() => this.isClosed);
  }

  onChange(collectionName: string, listener: Listener): void {
    const { name } = parseCollectionName(collectionName);
    this.listeners.set(name, [...(this.listeners.get(name) ?? []), listener]);
  }

  noteChanges(collectionName: string, to: string, noteOf: NoteOf): void {
    const { name } = parseCollectionName(collectionName);
    this.notes.set(name, [...(this.notes.get(name) ?? []), { to, noteOf }]);
  }

  private notesOf({ collection, ...change }: CollectionChange): CollectionChange[] {
    return (this.notes.get(collection.name) ?? []).flatMap(({ to, noteOf }) => {
      const note = noteOf(change);
      return note ? this.collection(to).prepare(note, {}) : [];
    });
  }

  /**
   * Takes records out of one collection and into another, both or neither, and never in place of one that is there already. `changed`: the
   * records as they are to be in the other collection.
   */
  async move(
    ids: string[],
    from: string,
    to: string,
    by: WriteOrigin,
    changed = (record: EntityBase): EntityInput => record,
  ): Promise<EntityBase[]> {
    const [source, target] = [this.collection(from), this.collection(to)];
    const moved = [...new Set(ids)].flatMap((id) => (target.get(id) ? [] : (source.get(id) ?? [])));
    const added = moved.map((record) => target.prepare(changed(record), by));
    await this.commit([...moved.map((before) => ({ collection: source, before, by })), ...added]);
    return added.map(({ after }) => after);
  }

  async putTogether(records: Record<string, EntityInput[]>, by: WriteOrigin): Promise<void> {
    const changes = Object.entries(records).flatMap(([name, inputs]) =>
      inputs.map((input) => this.collection(name).prepare(input, by)),
    );
    await this.commit(changes);
  }

  /** Writes many records as they are, without history and without telling anybody: for demo data. */
  async seed(records: Record<string, EntityBase[]>): Promise<void> {
    const seeded = Object.entries(records).map(([given, list]): [string, EntityBase[]] => {
      const collection = this.collection(given);
      for (const record of list) collection.remember(collection.get(record._id), record);
      return [collection.name, list];
    });
    this.storage.seed(seeded);
    for (const [name, list] of seeded) for (const record of list) this.collection(name).written(record._id, record);
    await pause();
  }

  /**
   * The records written or deleted since they were seeded. Collections that nobody reaches from outside have no history: there, all count.
   */
  touchedIdsOf(given: string): Set<string> {
    const collection = this.collection(given);
    if (!collection.isPublic) return new Set(collection.all().map(({ _id }) => _id));
    return new Set(this.storage.idsWithHistory(collection.name));
  }

  /** Makes all changes or none; `progress` is told how much is written, from 0 to 1. */
  async commit(given: CollectionChange[], progress?: Progress): Promise<void> {
    if (!given.length) return;
    const changes = [...given, ...given.flatMap((change) => this.notesOf(change))];
    for (const { collection, before, after } of changes) collection.remember(before, after);
    try {
      await this.storage.write(writesOf(changes, progress));
      for (const { collection, before, after } of changes) collection.written((after ?? before)!._id, after);
    } catch (error) {
      for (const { collection, before, after } of [...changes].reverse()) {
        const { _id } = (after ?? before)!;
        // Somebody may have changed the record again by now.
        if (collection.get(_id) !== after) continue;
        collection.remember(after, before);
        collection.written(_id, before);
      }
      throw error;
    }
    for (const { collection, ...change } of changes) this.tell(collection.name, change);
  }

  /** The messages of all channels. */
  get messages(): MessageLog {
    return this.storage.messages;
  }

  hasMessages(tenantId: string, channel: string): boolean {
    return this.messages.read(tenantId, channel, { count: 1 }).length > 0;
  }

  latestMessages(tenantId: string, channel: string): Record<string, unknown>[] {
    return this.messages.read(tenantId, channel, { count: 50 }).map(({ message }) => (isObject(message) ? message : {}));
  }

  historyOf(collectionName: string, id?: string, after?: string): HistoryRow[] {
    return this.storage.historyOf(collectionName, id, after);
  }

  latestHistory(collectionName: string, tenantId?: string): Iterable<HistoryRow[]> {
    return this.storage.latestHistory(collectionName, tenantId);
  }

  /** Deletes the history of a tenant that is gone: nobody can look at it any more. */
  forgetHistoryOf(tenantId: string, progress: Progress): Promise<void> {
    return this.storage.forgetHistoryOf(tenantId, progress);
  }

  /** Forgets what a deleted record held. */
  emptyHistory(collectionName: string, id: string): Promise<void> {
    return this.storage.emptyHistory(this.collection(collectionName).name, id);
  }

  close(): Promise<void> {
    this.isClosed = true;
    return this.storage.close();
  }

  private tell(name: string, change: Change): void {
    const { _id: id } = (change.after ?? change.before)!;
    const after = this.answering.getStore();
    const answer = async (listener: Listener): Promise<void> => {
      try {
        await listener(change);
      } catch (error) {
        this.onListenerError(error);
      }
    };
    for (const listener of this.listeners.get(name) ?? []) {
      if (!isAnswering(after, listener, id)) void this.answering.run({ listener, id, after }, () => answer(listener));
    }
  }
}

function isAnswering(answer: Answer | undefined, listener: Listener, id: string): boolean {
  for (let each = answer; each; each = each.after) if (each.listener === listener && each.id === id) return true;
  return false;
}

/** The writes are made one by one while they go to the disk: their history is as large as they are. */
function* writesOf(changes: CollectionChange[], progress?: Progress): Generator<StoredWrite> {
  for (const [at, { collection, before, after, by }] of changes.entries()) {
    progress?.(at / changes.length);
    yield {
      collection: collection.name,
      id: (after ?? before)?._id ?? '',
      ...(before && { before }),
      ...(after && { record: after }),
      ...(collection.isPublic &&
        !by.isSilent && { ...(before && { former: formerRow(before) }), history: historyRow(before, after, by) }),
    };
  }
}

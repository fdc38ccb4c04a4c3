/** Every collection of every tenant. Nothing is checked here: `records/` does that for callers from outside. */
import { COLLECTION_NAMES, rulesOf } from '@contract/collections';
import type { EntityBase } from '@contract/wire';
import { AsyncLocalStorage } from 'node:async_hooks';
import { setImmediate as pause } from 'node:timers/promises';
import { isObject } from '../query/paths';
import { areEqual } from '../query/values';
import { checkSize, sizeOf } from '../work/size-limits';
import { SMALL, takeDatabase } from '../work/disk-room';
import { currentUsage } from '../work/usage';
import { atOnce, eachOf, inTurns } from '../work/turns';
import { noteWritten } from '../work/written';
import type { Change, Collections, Database, Derivation, EntityInput, HistoryRow, WriteOrigin } from '../backend';
import { type CollectionChange, type CollectionInput, present, type Store, type StoredCollection } from './collection';
import { DOCUMENTS, DocumentsCollection } from './documents-collection';
import { GrowingCollection } from './growing-collection';
import { KeptCollection } from './kept-collection';
import type { PartWriter } from './long-writes';
import type { MessageLog, MovedMessage } from './message-log';
import { archiveName, parseCollectionName } from './names';
import type { Snapshots } from './snapshots';
import { Storage, type StoredWrite } from './storage';
import { grows } from './indexes';

/** How many records are read before other requests get their turn. */
const BIT = 300;
/** How many records are written in one go: with more, others would wait. */
const AT_ONCE = 250;
/** Nobody waits yet when demo data are written. */
const SEEDED_AT_ONCE = 2000;
const MOVED_AT_ONCE = 100;

type Progress = (part: number) => void;
type Listener = (change: Change) => unknown;
type NoteOf = Parameters<Database['noteChanges']>[2];
/**
 * A listener that is running, and the id of the record whose change it was told of. `after`: the listener that has made this change, if one
 * has.
 */
interface Answer {
  listener: Listener;
  id: string;
  after?: Answer;
}

export class LocalDatabase implements Database, Store {
  private readonly collections = new Map<string, StoredCollection>();
  private readonly listeners = new Map<string, Listener[]>();
  private readonly derivations = new Map<string, Derivation[]>();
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

  readonly collection = ((given: string) => this.stored(given)) as unknown as Collections;

  /** The same, with what belongs to the database and its tools. */
  stored(given: string): StoredCollection {
    const known = this.collections.get(given);
    if (known) return known;
    const { name, base } = parseCollectionName(given);
    const collection = this.collections.get(name) ?? this.open(name, base);
    this.collections.set(name, collection);
    return collection;
  }

  /** The records of a company in a collection that grows, as they are now; `done` is to be called once they are read. */
  frozen(given: string, tenantId: string): { records: Iterable<EntityBase>; done: () => void } {
    return (this.stored(given) as GrowingCollection).frozenFor(tenantId);
  }

  collectionNames(): string[] {
    const names = new Set([...this.onDisk, ...this.collections.keys()].map((name) => this.stored(name).name));
    return [...names].filter((name) => !this.stored(name).isEmpty).sort();
  }

  private open(name: string, base: string): StoredCollection {
    if (name === DOCUMENTS) return new DocumentsCollection(this, this.stored('folders'), this.stored('files'));
    const isPublic = COLLECTION_NAMES.includes(base);
    if (grows(base)) return new GrowingCollection(name, base, isPublic, this, this.storage.diskReaderOf(name));
    return new KeptCollection(name, isPublic, this, this.onDisk.has(name) ? this.storage.recordsOf(name) : undefined);
  }

  /** Reads the collections that nobody has asked for yet, bit by bit, so that nobody waits for it. */
  async readAll(): Promise<void> {
    for (const name of this.onDisk) {
      await pause();
      const collection = this.stored(name);
      while (!this.isClosed && collection instanceof KeptCollection && collection.readOn(BIT)) await pause();
    }
    await this.storage.listFormerHistory(() => this.isClosed);
  }

  onChange(collectionName: string, listener: Listener): void {
    const { name } = parseCollectionName(collectionName);
    this.listeners.set(name, [...(this.listeners.get(name) ?? []), listener]);
  }

  derive(collectionName: string, rule: Derivation): void {
    const { base } = parseCollectionName(collectionName);
    for (const name of [base, archiveName(base)]) this.derivations.set(name, [...(this.derivations.get(name) ?? []), rule]);
  }

  noteChanges(collectionName: string, to: string, noteOf: NoteOf): void {
    const { name } = parseCollectionName(collectionName);
    this.notes.set(name, [...(this.notes.get(name) ?? []), { to, noteOf }]);
  }

  private notesOf({ collection, ...change }: CollectionChange): CollectionChange[] {
    return (this.notes.get(collection.name) ?? []).flatMap(({ to, noteOf }) => {
      const note = noteOf(change);
      return note ? this.stored(to).prepare(note, {}) : [];
    });
  }

  /**
   * Takes records out of one collection and into another, each of them both or neither, and never in place of one that is there already.
   * `changed`: the records as they are to be in the other collection.
   */
  async move(
    ids: string[],
    from: string,
    to: string,
    by: WriteOrigin,
    changed = (record: EntityBase): EntityInput => record,
  ): Promise<EntityBase[]> {
    const [source, target] = [this.stored(from), this.stored(to)];
    const all: EntityBase[] = [];
    // Each part is read when it is its turn: what people change in the others meanwhile comes along.
    for (const some of inBatches([...new Set(ids)], MOVED_AT_ONCE)) {
      const moved = some.flatMap((id) => (target.get(id) ? [] : (source.get(id) ?? [])));
      const added = moved.map((record) => target.prepare(changed(record), by));
      // A full disk keeps nobody from deleting.
      if (this.isAsked && by.operation !== 'delete')
        takeDatabase(this, 2 * added.reduce((sum, { after }) => sum + sizeOf(after), 0));
      await this.commit([...moved.map((before) => ({ collection: source, before, by })), ...added]);
      all.push(...added.map(({ after }) => after));
    }
    return all;
  }

  /** Whether somebody writes this himself: what follows from it is the backend's own work, and neither bounded nor counted. */
  private get isAsked(): boolean {
    return !this.answering.getStore() && !currentUsage().isOwn;
  }

  async putTogether(records: Record<string, EntityInput[]>, by: WriteOrigin): Promise<void> {
    const all = Object.entries(records).flatMap(([name, inputs]) =>
      inputs.map((input) => ({ collection: this.stored(name), input })),
    );
    await this.putAll(all, by);
  }

  async putAll(inputs: CollectionInput[], by: WriteOrigin): Promise<EntityBase[]> {
    const given = inputs.map((each) => ({ ...each, before: each.collection.formerOf(each.input) }));
    const { isAsked } = this;
    let [written, kept, longest] = [0, 0, 0];
    const preparing = eachOf(given, ({ collection, input, before }) => {
      const derived = (this.derivations.get(collection.name) ?? []).reduce((record, rule) => rule(record, before), input);
      const change = collection.prepare(derived, by, before);
      const size = sizeOf(change.after);
      const growth = size - (before ? sizeOf(before) : 0);
      const isHis = isAsked && by.userId;
      // Only what grows is refused. The backend itself may write records twice as long, and always adds a little: if there were no room for it,
      // the records that are written with it would be refused, too.
      if (collection.isPublic && growth > (isHis ? 0 : SMALL)) checkSize('record', isHis ? size : size / 2);
      if (isAsked && collection instanceof KeptCollection) kept += growth;
      written += size;
      // What the backend notes by itself, such as the number of unread messages, goes on when the disk is full.
      if (!by.isSilent) longest = Math.max(longest, size);
      return change;
    });
    // Others may change some of these records meanwhile: see `remembered`.
    const changes = given.length > AT_ONCE ? await inTurns(preparing) : atOnce(preparing);
    if (isAsked && by.userId) checkSize('change', written);
    // The history keeps each record as well.
    if (isAsked) takeDatabase(this, 2 * written, kept, undefined, longest);
    await this.commit(changes);
    return changes.map(({ after }) => after);
  }

  /** Writes many records as they are, without history and without telling anybody: for demo data. */
  async seed(records: Record<string, EntityBase[]>): Promise<void> {
    for (const [given, list] of Object.entries(records)) {
      const collection = this.stored(given);
      for (const some of inBatches(list, SEEDED_AT_ONCE)) {
        for (const record of some) collection.remember(collection.get(record._id), record);
        await this.storage.seed(collection.name, some);
        for (const record of some) collection.written(record._id, record);
      }
    }
  }

  /**
   * The records written or deleted since they were seeded. Collections that nobody reaches from outside have no history: there, all count.
   */
  touchedIdsOf(given: string): Set<string> {
    const collection = this.stored(given);
    if (!collection.isPublic) return new Set([...present(collection.search({}))].map(([{ _id }]) => _id));
    return new Set(this.storage.idsWithHistory(collection.name));
  }

  /** Makes all changes or none, also very many; `progress` is told how much is written, from 0 to 1. */
  async commit(given: CollectionChange[], progress: Progress = () => undefined, messages: MovedMessage[] = []): Promise<void> {
    if (given.length + messages.length > AT_ONCE) return this.storage.longWrites.write(given, messages, this.writer, progress);
    const changes = this.begin(given);
    if (!changes.length && !messages.length) return undefined;
    try {
      return await this.write(changes, messages);
    } catch (error) {
      for (const { collection, before, after } of changes) {
        const { _id } = (after ?? before)!;
        // Somebody may have changed the record again by now.
        if (collection.get(_id) === after) collection.restore(_id, this.storage.recordOf(collection.name, _id));
      }
      throw error;
    }
  }

  /** Finishes long writes that the last end of the server has interrupted. */
  goOn(): Promise<void> {
    return this.storage.longWrites.goOn((name) => this.stored(name), this.writer);
  }

  /** Readers see the changes from now on, and the notes of them that others keep. */
  private begin(given: readonly CollectionChange[]): CollectionChange[] {
    for (const change of given) if (!isNote(change)) noteWritten(parseCollectionName(change.collection.name).base);
    const begun = given.flatMap((change) => remembered(change));
    return begun.flatMap((change) => [change, ...this.notesOf(change).flatMap((note) => remembered(note))]);
  }

  private readonly writer: PartWriter = {
    begin: (changes) => this.begin(changes),
    write: (changes, messages, more) => this.write(changes, messages, more),
  };

  private async write(
    changes: CollectionChange[],
    messages: MovedMessage[],
    more?: Parameters<Storage['write']>[1],
  ): Promise<void> {
    await this.storage.write(changes.map(writeOf), (batch) => {
      this.messages.move(batch, messages);
      more?.(batch);
    });
    for (const { collection, before, after } of changes) collection.written((after ?? before)!._id, after);
    for (const { collection, ...change } of changes) this.tell(collection.name, change);
  }

  /** The messages of all channels. */
  get messages(): MessageLog {
    return this.storage.messages;
  }

  get snapshots(): Snapshots {
    return this.storage.snapshots;
  }

  hasMessages(tenantId: string, channel: string): boolean {
    return this.messages.read(tenantId, channel, { count: 1 }).length > 0;
  }

  latestMessages(tenantId: string, channel: string): Record<string, unknown>[] {
    return this.messages.read(tenantId, channel, { count: 50 }).map(({ message }) => (isObject(message) ? message : {}));
  }

  historyOf(collectionName: string, id?: string, after?: string, from?: string): Iterable<HistoryRow> {
    return this.storage.historyOf(collectionName, id, after, from);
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
    return this.storage.emptyHistory(this.stored(collectionName).name, id);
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

/** If somebody changed the record meanwhile, we overwrite only the fields that we changed. If he deleted it, it stays deleted. */
function remembered(change: CollectionChange): CollectionChange[] {
  const { collection, before, after } = change;
  const now = collection.get((after ?? before)!._id);
  const next = after && (before && now !== before ? now && changedAlike(now, before, after) : after);
  if (!now && !next) return [];
  collection.remember(now, next);
  return [{ ...change, before: now, after: next }];
}

function changedAlike(now: EntityBase, before: EntityBase, after: EntityBase): EntityBase {
  return { ...now, ...Object.fromEntries(changedFields(before, after).map((field) => [field, after[field]])) };
}

const changedFields = (before: EntityBase, after: EntityBase): string[] =>
  Object.keys({ ...before, ...after }).filter((field) => !areEqual(before[field], after[field]));

/** Whether nobody has to read anything anew because of the change. */
function isNote({ collection, before, after, by }: CollectionChange): boolean {
  const notes = rulesOf(collection.name)?.notes;
  if (by.isSilent || !collection.isPublic || notes === true) return true;
  return !!notes && !!before && !!after && changedFields(before, after).every((field) => notes.includes(field));
}

function* inBatches<One>(all: readonly One[], size: number): Generator<One[]> {
  for (let at = 0; at < all.length; at += size) yield all.slice(at, at + size);
}

const writeOf = ({ collection, before, after, by }: CollectionChange): StoredWrite => ({
  collection: collection.name,
  before,
  after,
  ...(collection.isPublic && !by.isSilent && { by }),
});

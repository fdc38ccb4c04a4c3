/**
 * The records of a collection to which every day adds: missions, answers, photos. They stay on disk, and only those in use are kept in memory.
 * `indexes.ts` tells how they are found. Without an order, the oldest come first.
 */
import type { EntityBase, Where } from '@contract/wire';
import { WeakLRUCache } from 'weak-lru-cache';
import type { EntityInput, GrowingCollection as Offered, WriteOrigin } from '../backend';
import { refuseLongRead } from '../work/heap';
import { sizeOf, tooMuch } from '../work/size-limits';
import { compareKinds } from '../query/values';
import { wantedIds } from '../query/wanted';
import { whereTest } from '../query/where';
import { atOnce, inTurns, type Work } from '../work/turns';
import { type Found, frozen, present, type Search, type Store, StoredCollection } from './collection';
import { type Company, EVERY_COMPANY } from './companies';
import { chooseIndexes, type Stretch } from './choose-index';
import type { Moment, DiskReader } from './storage';
import { datesOf, timeOf } from './times';
import { entriesOf, stateOf, TENANT } from './indexes';

/** Whoever goes through more records than this keeps none of them in memory: that would push out those in use. */
const MOST_KEPT = 5000;
/** … and so does whoever looks up more than this by their ids, perhaps again and again. */
const MOST_KEPT_AT_ONCE = 100;
/** In bytes. There is room for thousands of records of this length, and a longer one takes the room of several. */
const PLACE = 4_096;
/** A task for everybody in a large company has as many entries that lead to it. With more, others would wait for its writing. */
const MOST_ENTRIES = 15_000;

export class GrowingCollection extends StoredCollection implements Offered<EntityBase, Where> {
  /** What is being written: the disk does not show it yet. */
  private readonly unwritten = new Map<string, EntityBase | undefined>();
  /** As long as anybody holds a record, everybody gets the same one. */
  private readonly kept = new WeakLRUCache<string, EntityBase>();
  /** In bytes: how long the longer ones of these are. */
  private readonly sizes = new WeakMap<EntityBase, number>();
  lastSize = 0;
  /** The states in which each company has records, or had them. */
  private readonly states;

  constructor(
    name: string,
    private readonly base: string,
    isPublic: boolean,
    store: Store,
    private readonly disk: DiskReader,
  ) {
    super(name, isPublic, store);
    this.states = disk.statesOfTenants();
  }

  override prepare(input: EntityInput, by: WriteOrigin, before = this.formerOf(input)) {
    const change = super.prepare(input, by, before);
    if (this.isPublic && by.userId && entriesOf(this.base, change.after).places.length > MOST_ENTRIES)
      throw tooMuch('What this record names is');
    return change;
  }

  get isEmpty(): boolean {
    return ![...this.unwritten.values()].some(Boolean) && this.disk.isEmpty;
  }

  get(id: string): EntityBase | undefined {
    return this.recordOf(id, true);
  }

  countFor(tenantId: string): number {
    return atOnce(this.lengthOf({ tenantId }));
  }

  find(where: Where, company: Company): EntityBase[] {
    return [...this.fitting(where, company)].filter((record) => record !== undefined).sort(byAge);
  }

  /** Everything at once, for specs alone: the server sees collections as `backend.ts` offers them, and there this one has no such method. */
  all(tenantId?: string): EntityBase[] {
    return this.find({}, tenantId ?? EVERY_COMPANY);
  }

  count(texts: Record<string, string>, company: Company): number {
    const tenantId = company === EVERY_COMPANY ? undefined : String(company);
    const isMeant = whereTest(texts);
    const { length } = atOnce(this.indexesFor({ where: texts, tenantId }));
    const fits = (record: EntityBase | undefined): number => Number(record !== undefined && isMeant(record));
    return [...this.unwritten].reduce((sum, [id, record]) => sum + fits(record) - fits(this.disk.get(id)), length);
  }

  latest(where: Where, company: Company, count: number): EntityBase[] {
    return atOnce(this.latestFor(where, company, count));
  }

  readLatest(where: Where, company: Company, count: number): Promise<EntityBase[]> {
    return inTurns(this.latestFor(where, company, count));
  }

  private *latestFor(where: Where, company: Company, count: number): Work<EntityBase[]> {
    const isMeant = whereTest(where);
    const found: EntityBase[] = [];
    const tenantId = company === EVERY_COMPANY ? undefined : String(company);
    for (const [record, until] of present(this.search({ where, tenantId, isLatestFirst: true }))) {
      yield;
      // What is being written comes first, whatever its date.
      if (found.length >= count && until < Infinity) break;
      if (isMeant(record)) found.push(record);
    }
    const dates = datesOf(this.base);
    return found.sort((a, b) => timeOf(b, dates) - timeOf(a, dates)).slice(0, count);
  }

  /** How many records a search has to look at. */
  *lengthOf(search: Search): Work<number> {
    const { length } = yield* this.indexesFor(search);
    return length + this.unwritten.size;
  }

  private indexesFor(search: Search): ReturnType<typeof chooseIndexes> {
    return chooseIndexes(this.base, search, this.states, (index) => this.disk.countOf(index));
  }

  /** Yields each record that was there at the beginning, once and as it is by then, whatever is changed meanwhile. */
  *search(search: Search): Generator<Found | undefined, void> {
    const haveRead = refuseLongRead();
    for (const found of this.searching(search)) {
      // Many may hold a long record that nobody has to read any more.
      if (found) haveRead((this.lastSize = this.sizes.get(found[0]) ?? this.disk.lastSize));
      yield found;
    }
  }

  private *searching(search: Search): Generator<Found | undefined, void> {
    const ids = wantedIds(search.where);
    if (ids) {
      const all = new Set(ids);
      for (const id of all) {
        const record = this.recordOf(id, all.size <= MOST_KEPT_AT_ONCE);
        yield record && isOf(search, record) ? [record, Infinity, all.size] : undefined;
      }
      return;
    }
    const { indexes, length } = yield* this.indexesFor(search);
    const [unwritten, moment] = [new Map(this.unwritten), this.disk.moment()];
    const read = (id: string): EntityBase | undefined => this.recordOf(id, length <= MOST_KEPT);
    try {
      for (const found of recordsIn(indexes, search, unwritten, moment, read)) yield found && [...found, length + unwritten.size];
    } finally {
      moment.done();
    }
  }

  /** All records of a company as they are now, however long somebody reads them. `done` is to be called in the end. */
  frozenFor(tenantId: string): { records: Iterable<EntityBase>; done: () => void } {
    const { indexes } = atOnce(this.indexesFor({ tenantId }));
    const [unwritten, moment] = [new Map(this.unwritten), this.disk.moment()];
    const read = (id: string) => (unwritten.has(id) ? unwritten.get(id) : moment.get(id));
    const found = recordsIn(indexes, { tenantId }, unwritten, moment, read);
    const records = (function* () {
      for (const [record] of present(found)) yield record;
    })();
    return { records, done: () => moment.done() };
  }

  private recordOf(id: string, isKept: boolean): EntityBase | undefined {
    if (this.unwritten.has(id)) return this.unwritten.get(id);
    const known = this.kept.getValue(id);
    if (known) return known;
    const record = this.disk.get(id);
    // What nobody else gets need not be frozen.
    if (record && isKept) this.keep(frozen(record));
    return record;
  }

  /** Long records take the place of many short ones. */
  private keep(record: EntityBase): void {
    const size = sizeOf(record);
    if (size > PLACE) this.sizes.set(record, size);
    this.kept.setValue(record._id, record, Math.floor(size / PLACE));
  }

  remember(before: EntityBase | undefined, after: EntityBase | undefined): void {
    const { _id } = (after ?? before)!;
    this.unwritten.set(_id, frozen(after));
    if (after) this.keep(after);
    else this.kept.delete(_id);
  }

  written(id: string, after: EntityBase | undefined): void {
    if (this.unwritten.get(id) === after) this.unwritten.delete(id);
    if (!after) return;
    const tenantId = String(after._tenantRef);
    this.states.set(tenantId, (this.states.get(tenantId) ?? new Set()).add(stateOf(this.base, after)));
  }

  restore(id: string): void {
    this.unwritten.delete(id);
    this.kept.delete(id);
  }
}

function* recordsIn(
  indexes: Stretch[],
  search: Search,
  unwritten: ReadonlyMap<string, EntityBase | undefined>,
  moment: Moment,
  read: (id: string) => EntityBase | undefined,
): Generator<readonly [EntityBase, number] | undefined> {
  for (const id of unwritten.keys()) {
    const record = read(id);
    if (record && isOf(search, record)) yield [record, Infinity];
  }
  // A record is of one company and in one state: then it comes once, and a year's records need not be remembered.
  const mayComeTwice = indexes.length > 1 && indexes.some(([index]) => index !== TENANT);
  const seen = mayComeTwice ? new Set<string>() : undefined;
  for (const entry of moment.entries(indexes, search.isLatestFirst === true)) {
    if (!entry) yield undefined;
    if (!entry || unwritten.has(entry[1]) || seen?.has(entry[1])) continue;
    const [until, id] = entry;
    seen?.add(id);
    const record = read(id);
    if (record && isOf(search, record)) yield [record, until];
  }
}

const isOf = ({ tenantId }: Search, { _tenantRef }: EntityBase): boolean =>
  tenantId === undefined || String(_tenantRef) === tenantId;

/** Records that were made in the same moment keep the order of their ids, which sort by age as well. */
const byAge = (a: EntityBase, b: EntityBase): number => compareKinds(a._ect, b._ect) || (a._id < b._id ? -1 : 1);

/**
 * The records of a collection to which every day adds: missions, answers, photos. They stay on disk, and only those in use are kept in memory.
 * `ways.ts` tells how they are found. Without an order, the oldest come first.
 */
import type { EntityBase, Where } from '@contract/wire';
import { WeakLRUCache } from 'weak-lru-cache';
import type { EntityInput, GrowingCollection as Offered, WriteOrigin } from '../backend';
import { tooMuch } from '../http/body-bounds';
import { compareKinds } from '../query/values';
import { wantedIds } from '../query/wanted';
import { whereTest } from '../query/where';
import { type Found, frozen, type Search, type Store, StoredCollection } from './collection';
import { type Company, EVERY_COMPANY } from './companies';
import { shortestWays, type Stretch } from './shortest-ways';
import type { Moment, Shelf } from './storage';
import { timeOf } from './times';
import { entriesOf, stateOf, TENANT } from './ways';

/** Whoever goes through more records than this keeps none of them in memory: that would push out those in use. */
const MOST_KEPT = 5000;
/** A task for everybody in a large company has as many entries that lead to it. With more, others would wait for its writing. */
const MOST_ENTRIES = 15_000;

export class GrowingCollection extends StoredCollection implements Offered<EntityBase, Where> {
  /** What is being written: the disk does not show it yet. */
  private readonly unwritten = new Map<string, EntityBase | undefined>();
  /** As long as anybody holds a record, everybody gets the same one. */
  private readonly kept = new WeakLRUCache<string, EntityBase>();
  /** The states in which each company has records, or had them. */
  private readonly states;

  constructor(
    name: string,
    private readonly base: string,
    isPublic: boolean,
    store: Store,
    private readonly shelf: Shelf,
  ) {
    super(name, isPublic, store);
    this.states = shelf.statesOfTenants();
  }

  override prepare(input: EntityInput, by: WriteOrigin) {
    const change = super.prepare(input, by);
    if (this.isPublic && by.userId && entriesOf(this.base, change.after).places.length > MOST_ENTRIES)
      throw tooMuch('What this record names is');
    return change;
  }

  get isEmpty(): boolean {
    return ![...this.unwritten.values()].some(Boolean) && this.shelf.isEmpty;
  }

  get(id: string): EntityBase | undefined {
    return this.recordOf(id, true);
  }

  countFor(tenantId: string): number {
    return this.search({ tenantId }).length;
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
    const { length } = shortestWays(this.base, { where: texts, tenantId }, this.states, (way) => this.shelf.countOf(way));
    const fits = (record: EntityBase | undefined): number => Number(record !== undefined && isMeant(record));
    return [...this.unwritten].reduce((sum, [id, record]) => sum + fits(record) - fits(this.shelf.get(id)), length);
  }

  latest(where: Where, company: Company, count: number): EntityBase[] {
    const isMeant = whereTest(where);
    const found: EntityBase[] = [];
    const tenantId = company === EVERY_COMPANY ? undefined : String(company);
    for (const [record, until] of this.search({ where, tenantId, isLatestFirst: true }).records) {
      // What is being written comes first, whatever its date.
      if (found.length >= count && until < Infinity) break;
      if (isMeant(record)) found.push(record);
    }
    return found.sort((a, b) => timeOf(b) - timeOf(a)).slice(0, count);
  }

  search(search: Search): Found {
    const ids = wantedIds(search.where);
    if (ids) {
      const found = [...new Set(ids)].flatMap((id) => this.get(id) ?? []);
      const own = found.filter(({ _tenantRef }) => search.tenantId === undefined || String(_tenantRef) === search.tenantId);
      return { length: own.length, records: own.map((record) => [record, Infinity]) };
    }
    const { ways, length } = shortestWays(this.base, search, this.states, (way) => this.shelf.countOf(way));
    return { length: length + this.unwritten.size, records: this.along(ways, length, search) };
  }

  /** Each record that was there when the reading began comes once, as it is when it comes, however much is changed meanwhile. */
  private *along(ways: Stretch[], length: number, search: Search): Generator<readonly [EntityBase, number]> {
    const [unwritten, moment] = [new Map(this.unwritten), this.shelf.moment()];
    const read = (id: string): EntityBase | undefined => this.recordOf(id, length <= MOST_KEPT);
    try {
      yield* recordsAlong(ways, search, unwritten, moment, read);
    } finally {
      moment.done();
    }
  }

  /** All records of a company as they are now, however long somebody reads them. `done` is to be called in the end. */
  frozenFor(tenantId: string): { records: Iterable<EntityBase>; done: () => void } {
    const { ways } = shortestWays(this.base, { tenantId }, this.states, (way) => this.shelf.countOf(way));
    const [unwritten, moment] = [new Map(this.unwritten), this.shelf.moment()];
    const read = (id: string) => (unwritten.has(id) ? unwritten.get(id) : moment.get(id));
    const found = recordsAlong(ways, { tenantId }, unwritten, moment, read);
    const records = (function* () {
      for (const [record] of found) yield record;
    })();
    return { records, done: () => moment.done() };
  }

  private recordOf(id: string, isKept: boolean): EntityBase | undefined {
    if (this.unwritten.has(id)) return this.unwritten.get(id);
    const known = this.kept.getValue(id);
    if (known) return known;
    const record = frozen(this.shelf.get(id));
    if (record && isKept) this.kept.setValue(id, record);
    return record;
  }

  remember(before: EntityBase | undefined, after: EntityBase | undefined): void {
    const { _id } = (after ?? before)!;
    this.unwritten.set(_id, frozen(after));
    if (after) this.kept.setValue(_id, after);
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

function* recordsAlong(
  ways: Stretch[],
  { tenantId, isLatestFirst = false }: Search,
  unwritten: ReadonlyMap<string, EntityBase | undefined>,
  moment: Moment,
  read: (id: string) => EntityBase | undefined,
): Generator<readonly [EntityBase, number]> {
  const isOfTenant = (record: EntityBase) => tenantId === undefined || String(record._tenantRef) === tenantId;
  for (const id of unwritten.keys()) {
    const record = read(id);
    if (record && isOfTenant(record)) yield [record, Infinity];
  }
  // A record is of one company and in one state: then it comes once, and a year's records need not be remembered.
  const mayComeTwice = ways.length > 1 && ways.some(([way]) => way !== TENANT);
  const seen = mayComeTwice ? new Set<string>() : undefined;
  for (const [until, id] of moment.entries(ways, isLatestFirst)) {
    if (unwritten.has(id) || seen?.has(id)) continue;
    seen?.add(id);
    const record = read(id);
    if (record && isOfTenant(record)) yield [record, until];
  }
}

/** Records that were made in the same moment keep the order of their ids, which sort by age as well. */
const byAge = (a: EntityBase, b: EntityBase): number => compareKinds(a._ect, b._ect) || (a._id < b._id ? -1 : 1);

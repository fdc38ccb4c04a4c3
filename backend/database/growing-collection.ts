/**
 * The records of a collection to which every day adds: missions, answers, photos. They stay on disk, and only those in use are kept in memory.
 * `ways.ts` tells how they are found. Without an order, the oldest come first.
 */
import type { EntityBase, Where } from '@contract/wire';
import { WeakLRUCache } from 'weak-lru-cache';
import { compareKinds } from '../query/values';
import { wantedIds, whereTest } from '../query/where';
import { frozen, type Search, type Store, StoredCollection } from './collection';
import { type Company, EVERY_COMPANY } from './companies';
import type { Shelf } from './storage';
import { timeOf } from './times';
import { shortestWays, stateOf, type Stretch } from './ways';

/** Whoever goes through more records than this keeps none of them in memory: that would push out those in use. */
const MOST_KEPT = 5000;

export class GrowingCollection extends StoredCollection {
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
    super(name, isPublic, undefined, store);
    this.states = shelf.statesOfTenants();
  }

  override get isEmpty(): boolean {
    return ![...this.unwritten.values()].some(Boolean) && this.shelf.isEmpty();
  }

  override get(id: string): EntityBase | undefined {
    return this.read(id, true);
  }

  override all(...ofCompany: [tenantId?: string]): EntityBase[] {
    return [...this.candidates({ tenantId: ofCompany.length ? String(ofCompany[0]) : undefined })].sort(byAge);
  }

  override countFor(tenantId: string): number {
    return this.search({ tenantId }).length;
  }

  override find(where: Where, company: Company): EntityBase[] {
    const isMeant = whereTest(where);
    const found: EntityBase[] = [];
    for (const record of this.candidates({ where, tenantId: company === EVERY_COMPANY ? undefined : String(company) }))
      if (isMeant(record)) found.push(record);
    return found.sort(byAge);
  }

  override latest(where: Where, company: Company, count: number): EntityBase[] {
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

  override holding(field: string, values: readonly string[]): EntityBase[] {
    return this.find({ [field]: { inq: [...values] } }, EVERY_COMPANY);
  }

  override *candidates(search: Search): Iterable<EntityBase> {
    for (const [record] of this.search(search).records) yield record;
  }

  /**
   * The same records, and how many they are at most. Each comes with a time that no date of it exceeds, nor one of those after it: the latest
   * come first where that is asked.
   */
  search(search: Search): { length: number; records: Iterable<[record: EntityBase, until: number]> } {
    const ids = wantedIds(search.where);
    if (ids) {
      const found = [...new Set(ids)].flatMap((id) => this.get(id) ?? []);
      const own = found.filter(({ _tenantRef }) => search.tenantId === undefined || String(_tenantRef) === search.tenantId);
      return { length: own.length, records: own.map((record) => [record, Infinity]) };
    }
    const { ways, length } = shortestWays(this.base, search, this.states, (way) => this.shelf.countOf(way));
    return { length: length + this.unwritten.size, records: this.along(ways, length, search) };
  }

  private *along(ways: Stretch[], length: number, { tenantId, isLatestFirst = false }: Search): Generator<[EntityBase, number]> {
    const isOfTenant = (record: EntityBase) => tenantId === undefined || String(record._tenantRef) === tenantId;
    const unwritten = new Map(this.unwritten);
    for (const record of unwritten.values()) if (record && isOfTenant(record)) yield [record, Infinity];
    const seen = ways.length > 1 ? new Set<string>() : undefined;
    for (const [until, id] of this.shelf.entries(ways, isLatestFirst)) {
      if (unwritten.has(id) || seen?.has(id)) continue;
      seen?.add(id);
      const record = this.read(id, length <= MOST_KEPT);
      if (record && isOfTenant(record)) yield [record, until];
    }
  }

  private read(id: string, isKept: boolean): EntityBase | undefined {
    if (this.unwritten.has(id)) return this.unwritten.get(id);
    const known = this.kept.getValue(id);
    if (known) return known;
    const record = frozen(this.shelf.get(id));
    if (record && isKept) this.kept.setValue(id, record);
    return record;
  }

  override remember(before: EntityBase | undefined, after: EntityBase | undefined): void {
    const { _id } = (after ?? before)!;
    this.unwritten.set(_id, frozen(after));
    if (after) this.kept.setValue(_id, after);
    else this.kept.delete(_id);
  }

  override written(id: string, record: EntityBase | undefined): void {
    if (this.unwritten.get(id) === record) this.unwritten.delete(id);
    if (!record) return;
    const tenantId = String(record._tenantRef);
    this.states.set(tenantId, (this.states.get(tenantId) ?? new Set()).add(stateOf(this.base, record)));
  }
}

/** Records that were made in the same moment keep the order of their ids, which sort by age as well. */
const byAge = (a: EntityBase, b: EntityBase): number => compareKinds(a._ect, b._ect) || (a._id < b._id ? -1 : 1);

/** The records of a small collection, all in memory; the database sees to it that they are on disk, too. */
import type { EntityBase, Where } from '@contract/wire';
import type { Collection } from '../backend';
import { wantedIds, wantedValues } from '../query/wanted';
import { whereTest } from '../query/where';
import { type Found, frozen, type Search, type Store, StoredCollection } from './collection';
import { type Company, EVERY_COMPANY } from './companies';
import { MemoryIndex, LOOKUP_FIELDS } from './memory-index';
import { timeOf } from './times';

export class KeptCollection extends StoredCollection implements Collection {
  /**
   * Keyed by the text of `_tenantRef`, so records without a company stand together under the text
   * 'undefined'.
   */
  private readonly tenants = new Map<string, Map<string, EntityBase>>();
  /**
   * The index shares this map: it holds ids and looks the records up here, so the map has to be
   * created first.
   */
  private readonly known = new Map<string, EntityBase>();
  private readonly index = new MemoryIndex(this.known);

  readonly lastSize = 0;

  constructor(
    name: string,
    isPublic: boolean,
    store: Store,
    private unread: Iterator<EntityBase, undefined> | undefined,
  ) {
    super(name, isPublic, store);
  }

  get isEmpty(): boolean {
    // Before the first read nothing is known yet, so a collection with something left to read does
    // not count as empty.
    return !this.unread && this.known.size === 0;
  }

  /**
   * Whoever goes through this getter gets the rest read first. Code that takes `known` or the
   * index directly sees just what has been read so far.
   */
  private get records(): Map<string, EntityBase> {
    this.readOn();
    return this.known;
  }

  /** Reads from disk what is not in memory yet, all of it or a little, and tells whether there is more. */
  readOn(count = Infinity): boolean {
    // The end shows when `next` is asked once more: with three records left, `readOn(3)` keeps all
    // three and still answers true.
    while (this.unread && count-- > 0) {
      const { done, value } = this.unread.next();
      if (done) this.unread = undefined;
      else this.keep(undefined, value);
    }
    return this.unread !== undefined;
  }

  get(id: string): EntityBase | undefined {
    return this.records.get(id);
  }

  /** All records, or those of one company. `undefined` means those without a company: a record without any must not get everybody's. */
  all(...ofCompany: [tenantId?: string]): EntityBase[] {
    // The number of arguments decides: `all()` passes no company on, while `all(undefined)` looks
    // under the text 'undefined'.
    return [...this.of(ofCompany.length ? String(ofCompany[0]) : undefined)];
  }

  countFor(tenantId: string): number {
    this.readOn();
    return this.tenants.get(tenantId)?.size ?? 0;
  }

  find(where: Where, company: Company): EntityBase[] {
    const tenantId = company === EVERY_COMPANY ? undefined : String(company);
    return this.candidates({ where, tenantId }).filter(whereTest(where));
  }

  latest(where: Where, company: Company, count: number): EntityBase[] {
    return this.find(where, company).sort((a, b) => timeOf(b) - timeOf(a)).slice(0, count); // prettier-ignore
  }

  holding(field: string, values: readonly string[]): EntityBase[] {
    this.readOn();
    return this.index.find(field, values);
  }

  search(search: Search): Iterable<Found | undefined> {
    const found = this.candidates(search);
    return found.map((record) => [record, Infinity, found.length]);
  }

  protected candidates({ where, tenantId }: Search): EntityBase[] {
    const inTenant = (record: EntityBase) => tenantId === undefined || String(record._tenantRef) === tenantId;
    const ids = wantedIds(where);
    // Ids named twice count once, and unknown ones drop out.
    if (ids) return [...new Set(ids)].flatMap((id) => this.records.get(id) ?? []).filter(inTenant);
    // This has to come before the counting: it reads the rest from disk, while the index looks at
    // `known` as it stands.
    const all = this.of(tenantId);
    const ways = LOOKUP_FIELDS.flatMap((field) => {
      const values = wantedValues(where, field);
      return values ? { field, values, count: this.index.count(field, values) } : [];
    });
    // The field with the fewest hits wins: with 40 for `missionRef` and 3 for `ownerRef`, three
    // records are looked at instead of 40. They meet this one condition; `find` tests the whole of
    // `where` afterwards.
    const [shortest] = ways.sort((a, b) => a.count - b.count);
    // The index spans all companies, so its hits still have to be narrowed to the one asked for.
    return shortest ? this.index.find(shortest.field, shortest.values).filter(inTenant) : [...all];
  }

  remember(before: EntityBase | undefined, after: EntityBase | undefined): void {
    // Otherwise an older state still waiting in `unread` could later overwrite this change.
    this.readOn();
    this.keep(before, after);
  }

  written(): void {
    // Nothing to do: all records are in memory.
  }

  restore(id: string, stored: EntityBase | undefined): void {
    this.keep(this.known.get(id), stored);
  }

  private keep(before: EntityBase | undefined, after: EntityBase | undefined): void {
    if (after) this.known.set(after._id, frozen(after));
    else if (before) this.known.delete(before._id);
    if (before && before._tenantRef !== after?._tenantRef) this.tenants.get(String(before._tenantRef))?.delete(before._id);
    if (after) this.tenantOf(String(after._tenantRef)).set(after._id, after);
    this.index.update(before, after);
  }

  private of(tenantId: string | undefined): Iterable<EntityBase> {
    const { records } = this;
    return tenantId === undefined ? records.values() : (this.tenants.get(tenantId)?.values() ?? []);
  }

  private tenantOf(tenantId: string): Map<string, EntityBase> {
    const known = this.tenants.get(tenantId) ?? new Map<string, EntityBase>();
    this.tenants.set(tenantId, known);
    return known;
  }
}

/** The records of one collection, all in memory; the database sees to it that they are on disk too. */
import { SECRET_FIELDS } from '@contract/collections';
import type { EntityBase, Where } from '@contract/wire';
import type { Change, Collection, EntityInput, HistoryRow, WriteOrigin } from '../backend';
import { checkRecord } from '../http/body-bounds';
import { invalid } from '../http/errors';
import { wantedIds, wantedValues, whereTest } from '../query/where';
import { type Company, EVERY_COMPANY } from './companies';
import { newId } from './ids';
import { Lookup, LOOKUP_FIELDS } from './lookup';
import { timeOf } from './times';

const MAX_ID_LENGTH = 200;
/** In these collections the tenant names the fields, or a field only sounds like a secret. */
const WITHOUT_SECRETS = ['missiondatas', 'custommodelinstances', 'publicAPITokens'];

/** What a query looks for. `readers`: as whom the caller reads, where he reads nothing but what names one of these. */
export interface Search {
  where?: Where | null;
  tenantId?: string;
  readers?: readonly string[];
  isLatestFirst?: boolean;
}

/** What the database does for its collections. */
export interface Store {
  /** Remembers the changes, writes them to disk and tells the listeners. */
  commit(changes: (Change & { collection: StoredCollection })[]): Promise<void>;
  historyOf(collectionName: string, id?: string, after?: string): HistoryRow[];
  latestHistory(collectionName: string, tenantId?: string): Iterable<HistoryRow[]>;
}

export class StoredCollection implements Collection {
  private readonly tenants = new Map<string, Map<string, EntityBase>>();
  private readonly known = new Map<string, EntityBase>();
  private readonly lookup = new Lookup(this.known);

  constructor(
    readonly name: string,
    /** Whether callers from outside can reach it; then it keeps a history, and no secrets. */
    readonly isPublic: boolean,
    private unread: Iterator<EntityBase, undefined> | undefined,
    private readonly store: Store,
  ) {}

  /** Tells whether there are records without reading the whole collection. */
  get isEmpty(): boolean {
    return !this.unread && this.known.size === 0;
  }

  private get records(): Map<string, EntityBase> {
    this.readOn();
    return this.known;
  }

  /** Reads from disk what is not in memory yet, all of it or a little, and tells whether there is more. */
  readOn(count = Infinity): boolean {
    while (this.unread && count-- > 0) {
      const { done, value } = this.unread.next();
      if (done) this.unread = undefined;
      else this.remember(undefined, value);
    }
    return this.unread !== undefined;
  }

  get(id: string): EntityBase | undefined {
    return this.records.get(id);
  }

  /** All records, or those of one company. `undefined` means those without a company: a record without any must not get everybody's. */
  all(...ofCompany: [tenantId?: string]): EntityBase[] {
    return [...this.of(ofCompany.length ? String(ofCompany[0]) : undefined)];
  }

  /** How many records a company has, or a little more. */
  countFor(tenantId: string): number {
    this.readOn();
    return this.tenants.get(tenantId)?.size ?? 0;
  }

  find(where: Where, company: Company): EntityBase[] {
    const isMeant = whereTest(where);
    if (company === EVERY_COMPANY) return [...this.candidates({ where })].filter(isMeant);
    return [...this.candidates({ where, tenantId: company })].filter(
      (record) => record._tenantRef === company && isMeant(record),
    );
  }

  latest(where: Where, company: Company, count: number): EntityBase[] {
    return this.find(where, company).sort((a, b) => timeOf(b) - timeOf(a)).slice(0, count); // prettier-ignore
  }

  holding(field: string, values: readonly string[]): EntityBase[] {
    this.readOn();
    return this.lookup.find(field, values);
  }

  /** Answers a list, or in a collection that grows, reads one after the other. */
  candidates({ where, tenantId }: Search): Iterable<EntityBase> {
    const inTenant = (record: EntityBase) => tenantId === undefined || record._tenantRef === tenantId;
    const ids = wantedIds(where);
    if (ids) return [...new Set(ids)].flatMap((id) => this.records.get(id) ?? []).filter(inTenant);
    const all = this.of(tenantId);
    const ways = LOOKUP_FIELDS.flatMap((field) => {
      const values = wantedValues(where, field);
      return values ? { field, values, count: this.lookup.count(field, values) } : [];
    });
    const [shortest] = ways.sort((a, b) => a.count - b.count);
    return shortest ? this.lookup.find(shortest.field, shortest.values).filter(inTenant) : all;
  }

  /** Writes the records. Readers see the new state before the disk has it, so that two changes of one record never cross. */
  async put(inputs: EntityInput[], by: WriteOrigin = {}): Promise<EntityBase[]> {
    const changes = inputs.map((input) => this.prepare(input, by));
    await this.store.commit(changes);
    return changes.map(({ after }) => after);
  }

  async delete(ids: string[], by: WriteOrigin = {}): Promise<EntityBase[]> {
    const gone = [...new Set(ids)].flatMap((id) => this.get(id) ?? []);
    await this.store.commit(gone.map((before) => ({ collection: this, before, by })));
    return gone;
  }

  history(id?: string, after?: string): HistoryRow[] {
    return this.store.historyOf(this.name, id, after);
  }

  latestHistory(tenantId?: string): Iterable<HistoryRow[]> {
    return this.store.latestHistory(this.name, tenantId);
  }

  prepare(input: EntityInput, by: WriteOrigin) {
    const before = input._id === undefined ? undefined : this.get(input._id);
    const now = new Date();
    const _lmt = (by.isSilent && before?._lmt) || now;
    const _id = input._id ?? newId();
    if (typeof _id !== 'string' || !_id || _id.length > MAX_ID_LENGTH) throw invalid('This is no id');
    const after = { ...this.withoutSecrets(input), _id, _ect: before?._ect ?? input._ect ?? now, _lmt } as EntityBase;
    if (this.isPublic && by.userId) checkRecord(after);
    return { collection: this, ...(before && { before }), after, by };
  }

  /** Changes the record in the memory alone. */
  remember(before: EntityBase | undefined, after: EntityBase | undefined): void {
    if (after) this.known.set(after._id, frozen(after));
    else if (before) this.known.delete(before._id);
    if (before && before._tenantRef !== after?._tenantRef) this.tenants.get(String(before._tenantRef))?.delete(before._id);
    if (after) this.tenantOf(String(after._tenantRef)).set(after._id, after);
    this.lookup.update(before, after);
  }

  /** Called when the disk has the record as well, or has refused it and keeps the one before. */
  written(_id: string, _record: EntityBase | undefined): void {
    // Nothing to do: all records are in memory.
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

  private withoutSecrets(input: EntityInput): EntityInput {
    if (!this.isPublic || WITHOUT_SECRETS.includes(this.name) || !SECRET_FIELDS.some((field) => field in input)) return input;
    return Object.fromEntries(Object.entries(input).filter(([field]) => !SECRET_FIELDS.includes(field)));
  }
}

/** Whoever reads gets the stored records themselves, so they are frozen in depth: nobody can change them. */
export function frozen<Value>(value: Value): Value {
  if (typeof value !== 'object' || value === null || ArrayBuffer.isView(value)) return value;
  for (const member of Object.values(value)) frozen(member);
  return Object.freeze(value);
}

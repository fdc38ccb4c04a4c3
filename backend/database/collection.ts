/** What all collections do alike: writing, and the history. How records are kept and found is said by those that extend it. */
import { SECRET_FIELDS } from '@contract/collections';
import type { EntityBase, Where } from '@contract/wire';
import type { AnyCollection, Change, EntityInput, HistoryRow, WriteOrigin } from '../backend';
import { whereTest } from '../query/where';
import { MUCH_READ } from '../work/heap';
import { inTurns, rest, type Work } from '../work/turns';
import { type Company, EVERY_COMPANY } from './companies';
import { newId } from './ids';
import { asKey } from './keys';

/** In these collections the tenant names the fields, or a field only sounds like a secret. */
const WITHOUT_SECRETS = ['missiondatas', 'custommodelinstances', 'publicAPITokens'];
/** How many records `parts` reads at once. */
const PART = 200;

/** What a query looks for. `readers`: as whom the caller reads, where he reads nothing but what names one of these. */
export interface Search {
  where?: Where | null | undefined;
  tenantId?: string | undefined;
  readers?: readonly string[] | undefined;
  isLatestFirst?: boolean;
}

/**
 * A record that may fit, and is still to be tested. `until`: neither this record nor any that follows is newer. `length`: at most so many
 * records come in all.
 */
export type Found = readonly [record: EntityBase, until: number, length: number];

/** What the database does for its collections. */
export interface Store {
  /** Creates or replaces these records, all of them or none. */
  putAll(inputs: CollectionInput[], by: WriteOrigin): Promise<EntityBase[]>;
  /** Remembers the changes, writes them to disk and tells the listeners. */
  commit(changes: CollectionChange[]): Promise<void>;
  historyOf(collectionName: string, id?: string, after?: string, from?: string): Iterable<HistoryRow>;
  latestHistory(collectionName: string, tenantId?: string): Iterable<HistoryRow[]>;
}
export type CollectionChange = Change & { collection: StoredCollection };
export interface CollectionInput {
  collection: StoredCollection;
  input: EntityInput;
}

export abstract class StoredCollection implements AnyCollection {
  constructor(
    readonly name: string,
    /** Whether callers from outside can reach it; then it keeps a history, and no secrets. */
    readonly isPublic: boolean,
    protected readonly store: Store,
  ) {}

  /** In bytes: how long the record is that a search has found last; 0 where all stay in memory. */
  abstract readonly lastSize: number;
  /** Tells whether there are records without reading the whole collection. */
  abstract readonly isEmpty: boolean;
  abstract get(id: string): EntityBase | undefined;
  abstract latest(where: Where, company: Company, count: number): EntityBase[];
  /** How many records a company has, or a little more. */
  abstract countFor(tenantId: string): number;
  /** Yields `undefined` now and then, where others may be answered. */
  abstract search(search: Search): Iterable<Found | undefined>;
  /** Changes what readers see; the disk follows. */
  abstract remember(before: EntityBase | undefined, after: EntityBase | undefined): void;
  /** Called when the disk has the record as well, or has lost it. */
  abstract written(id: string, after: EntityBase | undefined): void;
  /** The disk has refused a change, and holds this. */
  abstract restore(id: string, stored: EntityBase | undefined): void;

  async read(where: Where, company: Company): Promise<EntityBase[]> {
    const found: EntityBase[] = [];
    await inTurns(this.each(where, company, (record) => found.push(record)));
    return found;
  }

  *each(where: Where, company: Company, take: (record: EntityBase) => unknown): Work<void> {
    for (const record of this.fitting(where, company)) {
      if (record) take(record);
      yield;
    }
  }

  async *parts(where: Where, company: Company): AsyncGenerator<EntityBase[], void> {
    let part: EntityBase[] = [];
    let [looked, bytes] = [0, 0];
    for (const record of this.fitting(where, company)) {
      if (record) part.push(record);
      bytes += this.lastSize;
      if (++looked < PART && bytes < MUCH_READ) continue;
      if (part.length) yield part;
      [part, looked, bytes] = [[], 0, 0];
      await rest();
    }
    if (part.length) yield part;
  }

  /** The records that fit. In the place of each other one it yields `undefined`, so that the reader can rest there, too. */
  protected *fitting(where: Where, company: Company): Generator<EntityBase | undefined, void> {
    const isMeant = whereTest(where);
    const tenantId = company === EVERY_COMPANY ? undefined : String(company);
    for (const found of this.search({ where, tenantId })) yield found && isMeant(found[0]) ? found[0] : undefined;
  }

  /** Writes the records. Readers see the new state before the disk has it, so that two changes of one record never cross. */
  put(inputs: EntityInput[], by: WriteOrigin = {}): Promise<EntityBase[]> {
    return this.store.putAll(inputs.map((input) => ({ collection: this, input })), by); // prettier-ignore
  }

  async delete(ids: string[], by: WriteOrigin = {}): Promise<EntityBase[]> {
    const gone = [...new Set(ids)].flatMap((id) => this.get(id) ?? []);
    await this.store.commit(gone.map((before) => ({ collection: this, before, by })));
    return gone;
  }

  history(id?: string, after?: string, from?: string): Iterable<HistoryRow> {
    return this.store.historyOf(this.name, id, after, from);
  }

  latestVersion(id: string): HistoryRow | undefined {
    const [latest] = this.history(id);
    return latest;
  }

  latestHistory(tenantId?: string): Iterable<HistoryRow[]> {
    return this.store.latestHistory(this.name, tenantId);
  }

  formerOf({ _id }: EntityInput): EntityBase | undefined {
    return _id === undefined ? undefined : this.get(_id);
  }

  prepare(input: EntityInput, by: WriteOrigin, before = this.formerOf(input)) {
    const now = new Date();
    const _lmt = (by.isSilent && before?._lmt) || now;
    const _id = before?._id ?? (input._id === undefined ? newId() : asKey(input._id, 'id'));
    const after = { ...this.withoutSecrets(input), _id, _ect: before?._ect ?? input._ect ?? now, _lmt } as EntityBase;
    return { collection: this, ...(before && { before }), after, by };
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

/** What a search finds, without the moments in which others may be answered. */
export function* present<One>(found: Iterable<One | undefined>): Generator<One, void> {
  for (const one of found) if (one !== undefined) yield one;
}

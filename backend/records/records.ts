/** Reads records for a caller. Writing is in `writer.ts`. */
import type { EntityBase, EntityQuery } from '@contract/wire';
import { traitsOf } from '@models/form-definition/campaign-types';
import type { CredentialStore } from '../accounts/credentials';
import type { Caller, EntityInput, LongList, Records } from '../backend';
import type { LocalDatabase } from '../database/database';
import { datesOf } from '../database/times';
import { invalid } from '../http/errors';
import { sayTo } from '../outbox/dictionary';
import { fieldPicker } from '../query/fields';
import { matchOrder } from '../query/best-match';
import { inOrder, sortKeys } from '../query/order';
import { ownCopies } from '../query/own-copies';
import { isObject } from '../query/paths';
import { compareForOrder, compareKinds, instantOf } from '../query/values';
import { distanceOrder } from '../query/where';
import { FairQueue } from '../work/fair-queue';
import { refuseWhenFull } from '../work/heap';
import { atOnce, inTurns, type Work } from '../work/turns';
import { Joiner } from './joiner';
import {
  AGE,
  counting,
  isOfYears,
  knownCount,
  knownCollection,
  matches,
  matching,
  matchingFew,
  type Reached,
  reading,
  type Selection,
} from './matches';
import { mayName } from './references';
import { relationOf } from './relations';
import { Writer } from './writer';

/** How many records of a list without an end are held at once. */
const PART = 200;
/** A longer list of years of work is read twice: once for the order of its records, and again while they are sent. */
const MOST_HELD = 2000;
/** For the order of a list some values of each record are held: those of a year's work take 100 MB. */
const longLists = new FairQueue(4);

type Compute = Parameters<Records['compute']>[2];
export type Query = Partial<EntityQuery>;
interface Page {
  rows: EntityBase[];
  count: number;
}
interface StoredList extends LongList {
  /** Those from `first` on, up to the one before `end`. */
  parts(first?: number, end?: number): AsyncGenerator<EntityBase[]>;
}
/** A page of any length. */
interface LongPage {
  rows: EntityBase[] | AsyncIterable<EntityBase[]>;
  count: number;
}

/** How many records a long list looks at before it estimates how many there are. */
const COUNTED = 512;
/** How many records are kept beside those of the page before the worst of them are dropped. */
const KEPT = 4096;

/** The date by which the latest records are asked for, if they are. */
function latestBy(collectionName: string, [first]: readonly string[]): string | undefined {
  const [field = '', direction] = String(first).trim().split(/\s+/);
  return direction?.toLowerCase() === 'desc' && datesOf(knownCollection(collectionName).base).includes(field) ? field : undefined;
}

/** Of years of work, the latest come first among those that fit equally well. */
const bestFirst = (read: (row: never) => unknown, collectionName: string) => [
  { read, direction: 1 as const },
  ...(isOfYears(collectionName) ? AGE.map((key) => ({ ...key, direction: -1 as const })) : []),
];

export class CallerRecords implements Records {
  readonly writer: Writer;
  private readonly computed = new Map<string, { names: readonly string[]; work: Compute }[]>();

  constructor(
    private readonly database: LocalDatabase,
    credentials: CredentialStore,
    private readonly onComputeError: (error: unknown) => void,
  ) {
    this.writer = new Writer(database, credentials);
  }

  find(caller: Caller, collectionName: string, query: Query): EntityBase[] {
    return atOnce(this.paging(caller, collectionName, query, true))!.rows;
  }

  async findInTurns(caller: Caller, collectionName: string, query: Query): Promise<EntityBase[]> {
    return (await this.pageInTurns(caller, collectionName, query, true)).rows;
  }

  async findAll(caller: Caller, collectionName: string, query: Query): Promise<StoredList> {
    const ids = await inTurns(this.idsInOrder(caller, collectionName, query));
    const isOfIds = query.fields?.length === 1 && query.fields[0] === '_id' && !query.include?.length;
    const read = function* (this: CallerRecords, some: readonly string[]): Work<EntityBase[]> {
      if (isOfIds) return some.map((_id) => ({ _id }));
      const found = yield* matching(this.database, caller, collectionName, { where: { _id: { inq: [...some] } } });
      const byId = new Map(found.map((record) => [record._id, record]));
      const rows = some.flatMap((id) => byId.get(id) ?? []);
      return yield* this.completing(caller, collectionName, rows, query);
    }.bind(this);
    async function* parts(first = 0, end = ids.length): AsyncGenerator<EntityBase[]> {
      for (let at = first; at < end; at += PART) yield await inTurns(read(ids.slice(at, Math.min(at + PART, end))));
    }
    return { length: ids.length, parts };
  }

  /** The ids of all that fit. Nothing else is held of the records than what decides about their order. */
  private *idsInOrder(caller: Caller, collectionName: string, query: Query): Work<string[]> {
    checkQuery(query);
    const say = sayTo(this.database, caller);
    const natural = query.order?.length ? undefined : (distanceOrder(query.where) ?? matchOrder(query.where, say));
    const keys = natural ? bestFirst(natural, collectionName) : sortKeys(query.order ?? [], say);
    const [made, byId] = isOfYears(collectionName) ? [AGE.slice(0, 1), AGE.slice(1)] : [[], []];
    const kept = [...keys, ...made];
    const [found, copy] = [[] as { _id: string; values: unknown[] }[], ownCopies()];
    yield* reading([this.database, caller, collectionName, query], (some) => {
      for (const record of some) found.push({ _id: copy(record._id), values: kept.map(({ read }) => copy(read(record))) });
    });
    const columns = kept.map(({ direction }, at) => ({
      read: (row: unknown) => (row as (typeof found)[0]).values[at],
      direction,
    }));
    return (yield* inOrder(found, [...columns, ...byId], compareForOrder)).map(({ _id }) => _id);
  }

  /** One page of records, and how many fit altogether. `isLoose`: the count of a long list may be an estimate. */
  async pageInTurns(caller: Caller, collectionName: string, query: Query, isLoose = false): Promise<Page> {
    const { rows, count } = await this.pageInParts(caller, collectionName, query, isLoose);
    if (Array.isArray(rows)) return { rows, count };
    const [all, copy] = [[] as EntityBase[], ownCopies()];
    for await (const some of rows) for (const row of some) all.push(copy(row));
    return { rows: all, count };
  }

  /** The same, for callers that pass the rows on: only a part of a long page is in memory at a time. */
  async pageInParts(caller: Caller, collectionName: string, query: Query, isLoose = false): Promise<LongPage> {
    const page = await inTurns(this.paging(caller, collectionName, query, isLoose, MOST_HELD));
    if (page) return page;
    const all = await longLists.run(() => this.findAll(caller, collectionName, query));
    const [first, limit] = [Math.max(0, query.skip ?? 0), query.limit ?? 0];
    return { rows: all.parts(first, limit > 0 ? Math.min(first + limit, all.length) : undefined), count: all.length };
  }

  /** Answers nothing if more than `mostHeld` records of a year's work would be in memory. */
  private *paging(
    caller: Caller,
    collectionName: string,
    query: Query,
    isLoose = false,
    mostHeld = Infinity,
  ): Work<Page | undefined> {
    checkQuery(query);
    const { where } = query;
    const [first, limit, order] = [Math.max(0, query.skip ?? 0), query.limit ?? 0, query.order ?? []];
    const say = sayTo(this.database, caller);
    const natural = order.length ? undefined : (distanceOrder(where) ?? matchOrder(where, say));
    // Of years of work, no more is held than the page.
    const isByAge = !natural && !order.length && limit > 0 && isOfYears(collectionName);
    const keys = natural ? bestFirst(natural, collectionName) : isByAge ? AGE : sortKeys(order, say);
    const compare = isByAge ? compareKinds : compareForOrder;
    // Records that are equal in this order stay in their places, also when one of them is changed.
    const stable = !isByAge && isOfYears(collectionName) ? [...keys, ...AGE] : keys;
    const search = [this.database, caller, collectionName, query] as const;
    const end = first + limit;
    if (limit <= 0 || !keys.length || (end > mostHeld && isOfYears(collectionName))) {
      const found = yield* matchingFew([...search], mostHeld);
      if (!found) return undefined;
      const rows = yield* inOrder(found, keys, compareForOrder, first, limit > 0 ? limit : undefined);
      return { rows: yield* this.completing(caller, collectionName, rows, query), count: found.length };
    }
    const byDate = latestBy(collectionName, order);
    const total = byDate && !isLoose ? yield* knownCount([...search]) : undefined;
    const latest = isLoose || total !== undefined ? byDate : undefined;
    let [best, count]: [EntityBase[], number] = [[], 0];
    const take = (some: EntityBase[], { until, looked, length }: Reached): boolean => {
      best = best.length ? [...best, ...some] : some;
      count += some.length;
      const isEnough = latest !== undefined && looked >= COUNTED && best.length >= end;
      const isLong = looked < length && best.length > end + KEPT;
      if (isEnough || isLong) best = atOnce(inOrder(best, stable, compare, 0, end));
      if (!isEnough || (instantOf(best[end - 1]![latest]) ?? 0) <= until) return false;
      count = Math.round((count * length) / looked);
      return true;
    };
    yield* reading([...search], take, latest !== undefined);
    const rows = yield* inOrder(best, stable, compare, first, limit);
    return { rows: yield* this.completing(caller, collectionName, rows, query), count: total ?? count };
  }

  count(caller: Caller, collectionName: string, selection: Selection): number {
    return atOnce(counting(this.database, caller, collectionName, selection));
  }

  countInTurns(caller: Caller, collectionName: string, selection: Selection): Promise<number> {
    return inTurns(counting(this.database, caller, collectionName, selection));
  }

  get(caller: Caller, collectionName: string, id: string, query: Query = {}): EntityBase | undefined {
    checkQuery(query);
    const found =
      matches(this.database, caller, collectionName, { where: { _id: id } })[0] ??
      this.ownAccount(caller, collectionName, id) ??
      this.formOfWork(caller, collectionName, id);
    return found && atOnce(this.completing(caller, collectionName, [found], query))[0];
  }

  async create(
    caller: Caller,
    collectionName: string,
    records: EntityInput[],
    complete?: (record: EntityInput) => EntityInput,
    together?: (records: EntityInput[]) => Record<string, EntityInput[]>,
  ): Promise<EntityBase[]> {
    return this.writer.save(caller, collectionName, records, 'create', complete, together);
  }

  async patch(caller: Caller, collectionName: string, id: string, changes: Record<string, unknown>): Promise<EntityBase> {
    return this.writer.patch(caller, collectionName, id, changes);
  }

  async delete(caller: Caller, collectionName: string, ids: string[]): Promise<number> {
    return this.writer.delete(caller, collectionName, { where: { _id: { inq: ids } } });
  }

  compute(collectionName: string, names: readonly string[], work: Compute): void {
    const { base } = knownCollection(collectionName);
    this.computed.set(base, [...(this.computed.get(base) ?? []), { names, work }]);
  }

  /** The form of a mission or request that the caller can read: its groups may have changed while that is under way. */
  private formOfWork(caller: Caller, collectionName: string, id: string): EntityBase | undefined {
    const { name, base, kind } = knownCollection(collectionName);
    if (base !== 'missiondescriptions' || kind === 'history' || caller.link) return undefined;
    const form = this.database.collection(name).get(id);
    const isWork = form?._tenantRef === caller.tenantId && Boolean(traitsOf({ type: String(form['type']) }).start);
    return isWork && mayName(this.database, caller, base, id) ? form : undefined;
  }

  /** The caller's own account, also while he runs another tenant as an operator: a client that does not find its user signs him out. */
  private ownAccount({ userId }: Caller, collectionName: string, id: string): EntityBase | undefined {
    const isOwn = id === userId && knownCollection(collectionName).name === 'user';
    return isOwn ? this.database.collection('user').get(id) : undefined;
  }

  /** The computed fields of a record; nothing when they cannot be worked out, so that the other records of the list are still shown. */
  private *computedBy(compute: Compute, row: EntityBase, caller: Caller): Work<Record<string, unknown> | undefined> {
    try {
      const fields = compute(row, caller);
      return isWork(fields) ? yield* fields : fields;
    } catch (error) {
      this.onComputeError(error);
      return undefined;
    }
  }

  /** Adds the computed fields and related records, then keeps only the fields that were asked for. */
  private *completing(caller: Caller, collectionName: string, rows: EntityBase[], query: Query): Work<EntityBase[]> {
    const { base, kind } = knownCollection(collectionName);
    if (kind === 'history') return rows;
    const { include = [], fields } = query;
    const joiner = new Joiner(this.database, caller);
    // Visitors with a link see no computed fields.
    const isAsked = (name: string): boolean =>
      !fields?.length || fields.some((field) => field === '*' || field === name || field.startsWith(`${name}.`));
    const computes = caller.link ? [] : (this.computed.get(base) ?? []).filter(({ names }) => names.some(isAsked));
    const included = new Set(include.map((item) => (typeof item === 'string' ? item : item.relation)));
    /** A field such as "users._id" asks for the users, even when `include` does not name them. */
    const implied = [...new Set(fields?.flatMap((field) => (field.includes('.') ? field.slice(0, field.lastIndexOf('.')) : [])))];
    const all = [...include, ...implied.filter((name) => !included.has(name) && name !== '_acl')];
    const pick = fieldPicker(fields, (name, record) => relationOf(record, name) !== undefined);
    const completed: EntityBase[] = [];
    for (const row of rows) {
      let complete = row;
      for (const { work } of computes) complete = { ...complete, ...(yield* this.computedBy(work, row, caller)) };
      completed.push(pick(joiner.join(complete, all)));
      yield;
      refuseWhenFull(completed.length);
    }
    return completed;
  }
}

const isWork = (fields: ReturnType<Compute>): fields is Work<Record<string, unknown>> => Symbol.iterator in fields;

/** The most relations in one query: each is looked up for each row. */
const MOST_INCLUDED = 100;
/** The most fields in one query: those of the longest forms fit in. */
const MOST_FIELDS = 5000;

function checkQuery(query: unknown): asserts query is Query {
  if (!isObject(query)) throw invalid('A query is a record');
  const { skip, limit, order, fields, include } = query;
  const isCount = (value: unknown) => value === undefined || value === null || Number.isInteger(value);
  const isList = (value: unknown, test: (entry: unknown) => boolean) =>
    value === undefined || value === null || (Array.isArray(value) && value.every(test));
  const isText = (value: unknown) => typeof value === 'string';
  const isInclude = (value: unknown) =>
    isText(value) ||
    (isObject(value) && isText(value['relation']) && (!isObject(value['scope']) || isList(value['scope']['fields'], isText)));
  if (!isCount(skip) || !isCount(limit)) throw invalid('"skip" and "limit" are numbers');
  if (!isList(order, isText) || !isList(fields, isText)) throw invalid('"order" and "fields" are lists of texts');
  if (!isList(include, isInclude)) throw invalid('"include" is a list of relations');
  const countOf = (list: unknown) => (Array.isArray(list) ? list.length : 0);
  if (countOf(include) > MOST_INCLUDED || countOf(fields) > MOST_FIELDS) throw invalid('These are too many fields');
}

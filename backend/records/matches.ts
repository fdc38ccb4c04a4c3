/** The records that fit a query and that the caller may read: what lists, counts, sub-queries and bulk changes start from. */
import { COLLECTION_NAMES } from '@contract/collections';
import type { EntityBase, EntityQuery, SubQuery, Where } from '@contract/wire';
import type { AtOnce, Caller, Database } from '../backend';
import { archiveName, type CollectionName, parseCollectionName } from '../database/names';
import { grows } from '../database/indexes';
import { forbidden, invalid, notFound } from '../http/errors';
import { withFigures } from '../features/incentives/sales-sums';
import { Budget, during, TooMuchAtOnce } from '../query/budget';
import { inBits } from '../query/in-bits';
import { inOrder } from '../query/order';
import { ownCopies } from '../query/own-copies';
import { isObject, reader } from '../query/paths';
import { compareKinds } from '../query/values';
import { wantedIds } from '../query/wanted';
import { checkConditions, hasPattern, type RecordTest, whereTest } from '../query/where';
import { hasTenant, isOpen as isKnown, rightsOf } from '../rights/collection-rights';
import { readsAs } from '../rights/listed-readers';
import { readTest } from '../rights/rights';
import { visiblePart } from '../rights/visible-part';
import { MUCH_READ } from '../work/heap';
import { atOnce, type Work } from '../work/turns';
import { historyMatcher, historyParts } from './history-rows';
import { type Census, censusOf, isCounted, readable } from './census';
import type { Kind } from './company-census';
import { Joiner } from './joiner';

const MOST_SUB_QUERIES = 20;

export type Selection = Partial<Pick<EntityQuery, 'where' | 'subQuery'>>;

export function knownCollection(given: unknown): CollectionName {
  const parsed = typeof given === 'string' ? parseCollectionName(given) : undefined;
  if (!parsed || !COLLECTION_NAMES.includes(parsed.base)) throw notFound(`There is no collection "${String(given)}"`);
  if (!isKnown(parsed.base)) throw forbidden(`"collection-rights.ts" does not say yet who reads and writes "${parsed.base}"`);
  return parsed;
}

export type Search = [
  database: Database,
  caller: Caller,
  collectionName: string,
  selection: Selection,
  isWanted?: RecordTest,
  budget?: Budget,
];

export const matches = <Name extends string>(
  database: Database,
  caller: Caller,
  collectionName: Name,
  selection: AtOnce<Name> & Selection,
): EntityBase[] => atOnce(matching(database, caller, collectionName, selection));

/** Finds these records. `isWanted` is asked first: it is quick, and most records need no look at the rights then. */
export function* matching(...search: Search): Work<EntityBase[]> {
  const lists: EntityBase[][] = [];
  yield* reading(search, (some) => void lists.push(some));
  const found = lists.length === 1 ? lists[0]! : lists.flat();
  return isOfYears(search[2]) ? yield* inAge(found) : found;
}

/** The same, or nothing where more of a year's work fits than `most`. */
export function* matchingFew(search: Search, most: number): Work<EntityBase[] | undefined> {
  if (most === Infinity || !isOfYears(search[2])) return yield* matching(...search);
  const found: EntityBase[] = [];
  yield* reading(search, (some) => {
    for (const record of some) found.push(record);
    return found.length > most;
  });
  return found.length > most ? undefined : yield* inAge(found);
}

/** Whether a collection holds the work of years. */
export function isOfYears(collectionName: string): boolean {
  const { base, kind } = knownCollection(collectionName);
  return grows(base) && kind !== 'history';
}

/** Without another order, the oldest records come first. Only collections that grow are read in another way. */
export const AGE = ['_ect', '_id'].map((field) => ({
  read: (record: unknown) => (record as EntityBase)[field],
  direction: 1 as const,
}));

export const inAge = (records: EntityBase[]): Work<EntityBase[]> => inOrder(records, AGE, compareKinds);

/** How far a search has come: no record after these has a later date than `until`, and it has looked at `looked` of `length`. */
export interface Reached {
  until: number;
  looked: number;
  length: number;
}
/** Gets what was found, part by part, and answers whether that is enough. */
type Take = (some: EntityBase[], reached: Reached) => boolean | void;

/** How many records are read from the disk at once, unless they are long. */
const PART = 256;

/** Reads the records that fit without keeping them all. With `isLatestFirst` the latest come first in collections that grow. */
export function* reading(search: Search, take: Take, isLatestFirst = false): Work<void> {
  const [database, caller, collectionName, selection, isWanted = () => true, budget = new Budget()] = search;
  const { name, base, kind } = knownCollection(collectionName);
  const { where } = selection;
  const joiner = new Joiner(database, caller);
  const isOpen = readTest(database, caller, base, kind);
  // In some collections a record is open to whoever knows its id. Without an id, the caller finds only his own.
  const { isNamed } = rightsOf(base);
  const isAsked = !isNamed || (kind !== 'history' && wantedIds(where) !== undefined) || caller.isAdmin;
  const isOffered = (record: EntityBase): boolean => !isNamed!(record) || record._acl?.creator === caller.userId;
  const mayRead = isAsked ? isOpen : (record: EntityBase) => isOffered(record) && isOpen(record);
  checkConditions(where);
  const fitsWhere = during(budget, () => whereTest(where, joiner));
  const subQueries = yield* subQueryTests(database, caller, selection.subQuery);
  const fits = [isWanted, fitsWhere, ...subQueries.map(({ test }) => test)];
  const collection = database.collection(name);
  const tenantId = hasTenant(base) ? caller.tenantId : undefined;
  const show = visiblePart(database, caller, name);
  if (kind === 'history') {
    const isWhole = (record: EntityBase) => mayRead(record) && (!show || show(record) === record);
    const fittingRows = historyMatcher(collection, isWhole, fits);
    let found = 0;
    for (const part of historyParts(collection, where, tenantId, () => found)) {
      const rows = yield* inBits(part, budget, (some) => withoutEndless(some, fittingRows));
      found += rows.length;
      take(rows, { until: Infinity, looked: found, length: found });
      yield;
    }
    return;
  }
  // Conditions come before the rights: they are quicker, and leave most records out. Patterns are not quick, so then the rights come first.
  const tests = hasPattern(where) ? [mayRead, ...fits] : [...fits, mayRead];
  const fitting = (records: readonly EntityBase[]): EntityBase[] =>
    show
      ? records.filter(mayRead).map(show).filter((record) => fits.every((test) => test(record))) // prettier-ignore
      : records.filter((record) => tests.every((test) => test(record)));
  const look = function* (records: readonly EntityBase[]): Work<EntityBase[]> {
    budget.countLookups(records.length, false);
    return yield* withFigures(database, base, yield* inBits(records, budget, (some) => withoutEndless(some, fitting)));
  };
  // Small collections are gone through quickly, and keep their order.
  const leading = grows(base) ? subQueries.flatMap((subQuery) => subQuery.leading ?? []) : [];
  const asked = {
    where: leading.length ? { and: [where ?? {}, ...leading] } : where,
    tenantId,
    readers: readsAs(caller, base, where),
    isLatestFirst,
  };
  let [part, looked, bytes]: [EntityBase[], number, number] = [[], 0, 0];
  for (const found of collection.search(asked)) {
    // Others read, too, while this rests.
    bytes += collection.lastSize;
    yield;
    if (!found) continue;
    if (part.push(found[0]) < PART && bytes < MUCH_READ) continue;
    looked += part.length;
    if (take(yield* look(part), { until: found[1], looked, length: found[2] })) return;
    [part, bytes] = [[], 0];
  }
  looked += part.length;
  take(yield* look(part), { until: -Infinity, looked, length: looked });
}

/** How many records fit. Those to which every day adds are counted already, and read only for conditions on anything else. */
export function* counting(...search: Search): Work<number> {
  let count = yield* knownCount(search);
  if (count === undefined) yield* reading(search, (some) => void (count = (count ?? 0) + some.length));
  return count ?? 0;
}

/** If fewer records may fit, reading them is just as quick. */
const FEW = 1000;

/** The census that knows these fields of the records; nothing if the query needs other fields, or if few records may fit. */
export function* countedFor(search: Search, fields?: readonly string[]): Work<Census | undefined> {
  const [database, caller, collectionName, { where, subQuery }] = search;
  const { base, kind } = knownCollection(collectionName);
  const { tenantId, link } = caller;
  if (!isCounted(base) || kind !== 'records' || [subQuery ?? []].flat().length || link || !hasTenant(base)) return undefined;
  const census = censusOf(database, base);
  if (!census.knows(where, fields && [census.date])) return undefined;
  if (fields && (!census.holds(fields) || visiblePart(database, caller, collectionName))) return undefined;
  if (!(yield* census.isReady(tenantId))) return undefined;
  const asked = { where, tenantId, readers: readsAs(caller, base, where) };
  if ((yield* database.collection(base).lengthOf(asked)) < FEW) return undefined;
  checkConditions(where);
  return census;
}

/** How many records fit, where that can be told without reading them. */
export function* knownCount(search: Search): Work<number | undefined> {
  const [database, caller, collectionName, { where, subQuery }] = search;
  const { base, kind } = knownCollection(collectionName);
  const { tenantId, link, isAdmin } = caller;
  if (!grows(base) || kind !== 'records' || [subQuery ?? []].flat().length || link || !hasTenant(base)) return undefined;
  if (isAdmin && isObject(where) && !Object.keys(where).length) return database.collection(base).count({}, tenantId);
  const census = yield* countedFor(search);
  if (!census) return undefined;
  const budget = new Budget();
  const fits = during(budget, () => whereTest(where, new Joiner(database, caller)));
  const isMeant = (kinds: readonly Kind[]) => kinds.filter(({ record }) => fits(record));
  const meant = yield* inBits([...(yield* census.kinds(tenantId))], budget, (some) => withoutEndless(some, isMeant));
  const open = yield* readable(meant, readTest(database, caller, base));
  if (census.isPersonal && open.length < meant.length) return undefined;
  return open.reduce((sum, { count }) => sum + count, 0);
}

/** When a single record takes too long, it counts as not found, so that it does not hide the others. */
function withoutEndless<Row>(records: readonly Row[], fitting: (records: readonly Row[]) => Row[]): Row[] {
  try {
    return fitting(records);
  } catch (error) {
    if (error instanceof TooMuchAtOnce && records.length === 1) return [];
    throw error;
  }
}

/** Where a sub-query finds no more values than this, they lead to the records that hold one. */
const MOST_LEADING = 2000;

interface SubQueryTest {
  test: RecordTest;
  /** What every record fulfils that passes the test. */
  leading?: Where;
}

/** A test for each sub-query. It runs with the caller's own rights, and its values are gathered only once. */
function* subQueryTests(database: Database, caller: Caller, given: Selection['subQuery']): Work<SubQueryTest[]> {
  const tests: SubQueryTest[] = [];
  const list = Array.isArray(given) ? given : given ? [given] : [];
  const copy = ownCopies();
  if (list.length > MOST_SUB_QUERIES) throw invalid('These are too many sub-queries');
  for (const subQuery of list) {
    const { collectionName, where, field, values, exclude, withArchived } = (subQuery ?? {}) as Partial<SubQuery>;
    if (!isObject(subQuery) || typeof field !== 'string' || typeof values !== 'string') {
      throw invalid('A sub-query names a collection, a field and its values');
    }
    const readValues = reader(values);
    const found = new Set<unknown>();
    // Only the values are held: there may be years of such records. Whole lists and records equal nothing, and may be large.
    const names = [String(collectionName)];
    if (withArchived === true) names.push(archiveName(knownCollection(collectionName).base));
    for (const name of names)
      yield* reading([database, caller, name, { where: where ?? {} }], (some) => {
        for (const value of some.flatMap((record) => readValues(record) ?? []))
          if (typeof value !== 'object') found.add(copy(value));
      });
    const read = reader(field);
    const test = (record: EntityBase): boolean => {
      const value = read(record);
      const isAmong = Array.isArray(value) ? value.some((entry) => found.has(entry)) : found.has(value);
      return isAmong !== (exclude === true);
    };
    const leads = exclude !== true && found.size <= MOST_LEADING && [...found].every((value) => typeof value === 'string');
    tests.push({ test, ...(leads && { leading: { [field]: { inq: [...found] } } }) });
  }
  return tests;
}

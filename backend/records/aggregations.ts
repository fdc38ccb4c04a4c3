/** Pipelines over the records that the caller may read. The same holds for records of other collections that a pipeline looks up. */
import type { AggregateParams, EntityBase } from '@contract/wire';
import type { Caller, Database, ProcedureTable } from '../backend';
import { gone, invalid } from '../http/errors';
import { present } from '../database/collection';
import { datesOf } from '../database/times';
import { grows } from '../database/indexes';
import { Budget } from '../query/budget';
import type { Resolve } from '../query/library';
import { ownCopies } from '../query/own-copies';
import { AFTER_PAGING, aggregating, aggregatingWithCount } from '../query/pipeline';
import { choosingFew, usedFields } from '../query/used-fields';
import { instantOf } from '../query/values';
import { readTest } from '../rights/rights';
import { businessCard, visiblePart } from '../rights/visible-part';
import { checkShape } from '../http/shapes';
import { currentUsage } from '../work/usage';
import { inTurns, type Work } from '../work/turns';
import { countedRows } from './counted-rows';
import { inAge, isOfYears, knownCollection, matching, reading } from './matches';

const MAX_QUERIES = 100;
const LONGEST_KNOWN = 5000;

/** `asker`: nothing more is worked out once he has gone. */
export const aggregateFor = (
  database: Database,
  caller: Caller,
  params: AggregateParams,
  asker?: { destroyed: boolean },
): Promise<unknown[]> => {
  const budget = new Budget(0, currentUsage().queries);
  return inTurns(unlessGone(aggregatingFor(database, caller, params, budget), asker)).finally(() => budget.end());
};

function* unlessGone<Result>(work: Work<Result>, asker?: { destroyed: boolean }): Work<Result> {
  yield;
  for (let step = work.next(); ; step = work.next()) {
    if (step.done) return step.value;
    if (asker?.destroyed) work.throw(gone());
    yield step.value;
  }
}

function* aggregatingFor(database: Database, caller: Caller, params: AggregateParams, budget: Budget): Work<unknown[]> {
  checkShape(params, { collectionName: 'text', options: 'list', where: 'record?', includeCount: 'flag?' });
  const { collectionName, where, subQuery, options, includeCount } = params;
  const search: Parameters<typeof matching> = [
    database,
    caller,
    collectionName,
    { where: where ?? {}, ...(subQuery && { subQuery }) },
  ];
  const used = grows(knownCollection(collectionName).base) ? usedFields(options) : undefined;
  const few = isOfYears(collectionName) && !used ? choosingFew(options) : undefined;
  // A page of whole records is chosen by some of their fields, and only then read.
  const later = options.slice(few?.stages.length);
  const isPage = few && (!includeCount || later.every((stage) => AFTER_PAGING.includes(Object.keys(stage ?? {})[0]!)));
  const rows = yield* rowsFor(search, options, isPage ? few.fields : used, includeCount === true);
  budget.records = rows.length;
  const known = new Map<string, EntityBase[]>();
  function* resolve(...[name, where = {}, isWanted, budget, fields]: Parameters<Resolve>): Work<EntityBase[]> {
    if (isWanted) return yield* related([database, caller, name, { where }, isWanted, budget], fields);
    const key = JSON.stringify([name, where, [...(fields ?? [])]]);
    const found = known.get(key) ?? (yield* related([database, caller, name, { where }, undefined, budget], fields));
    // Long lists of ids don't come again.
    if (key.length <= LONGEST_KNOWN) known.set(key, found);
    return found;
  }
  if (isPage) {
    const { count, data } = yield* aggregatingWithCount(rows, few.stages, resolve, budget);
    const ids = data.map(({ _id }) => String(_id));
    const found = yield* matching(database, caller, collectionName, { where: { _id: { inq: ids } } });
    const byId = new Map(found.map((record) => [record._id, record]));
    const whole = ids.flatMap((id) => byId.get(id) ?? []);
    const made = yield* aggregating(whole, later, resolve, budget);
    return includeCount ? [{ count, data: made }] : made;
  }
  return includeCount
    ? [yield* aggregatingWithCount(rows, options, resolve, budget)]
    : yield* aggregating(rows, options, resolve, budget);
}

/** The records with which a pipeline begins. Of collections that grow, no more is held of them than it needs. */
function* rowsFor(
  search: Parameters<typeof matching>,
  pipeline: unknown,
  fields: ReadonlySet<string> | undefined,
  isCounted: boolean,
): Work<EntityBase[]> {
  const { base } = knownCollection(search[2]);
  if (!fields) return yield* matching(...search);
  const counted = yield* countedRows(search, pipeline);
  if (counted) return counted;
  const rows: EntityBase[] = [];
  const cutDown = cutterTo(fields);
  const latest = (datesOf(base).includes('_lmt') && !isCounted ? latestOf(pipeline) : undefined) ?? Infinity;
  let next = latest;
  /** Whether no later record follows. Only checked now and then, because it goes through all rows. */
  const isEnough = (until: number): boolean => {
    if (rows.length < next) return false;
    next = 1.2 * rows.length;
    return rows.filter(({ _lmt }) => (instantOf(_lmt) ?? 0) >= until).length >= latest;
  };
  yield* reading(
    search,
    (some, { until }) => {
      rows.push(...some.map(cutDown));
      return isEnough(until);
    },
    latest < Infinity,
  );
  return yield* inAge(rows);
}

/** Copies only these fields of a record, and those that tell its age. */
function cutterTo(fields: ReadonlySet<string>): (record: EntityBase) => EntityBase {
  const [names, copy] = [[...new Set([...fields, '_ect'])], ownCopies()];
  return (record) =>
    Object.fromEntries(names.flatMap((name) => (name in record ? [[name, copy(record[name])]] : []))) as EntityBase;
}

/** How many records a pipeline begins with, when these are the latest. */
function latestOf(pipeline: unknown): number | undefined {
  const [first, second] = (Array.isArray(pipeline) ? pipeline : []) as [{ $sort?: object }?, { $limit?: number }?];
  return JSON.stringify(first?.$sort) === '{"_lmt":-1}' && Number(second?.$limit) > 0 ? second?.$limit : undefined;
}

/** The records that a lookup may show. Colleagues whom the caller may not read still have a name, as in any other relation. */
function* related(search: Parameters<typeof matching>, fields?: ReadonlySet<string>): Work<EntityBase[]> {
  const [database, caller, name, selection] = search;
  if (fields && isOfYears(name)) {
    const [found, cutDown] = [[] as EntityBase[], cutterTo(fields)];
    yield* reading(search, (some) => void found.push(...some.map(cutDown)));
    return yield* inAge(found);
  }
  if (knownCollection(name).name !== 'user' || caller.link) return yield* matching(...search);
  const mayRead = readTest(database, caller, 'user');
  const show = visiblePart(database, caller, 'user');
  const people = [...present(database.collection('user').search({ where: selection.where, tenantId: caller.tenantId }))];
  return people.map(([user]) => (mayRead(user) ? (show?.(user) ?? user) : businessCard(user)));
}

export const aggregations = {
  aggregateQuery: (params, { backend, caller, reply }) => aggregateFor(backend.database, caller, params, reply.raw),
  aggregateQueries: async (queries, { backend, caller, reply }) => {
    if (!Array.isArray(queries) || queries.length > MAX_QUERIES) throw invalid('A list of queries is expected');
    const answers: { index: number; doc: unknown }[] = [];
    const budget = new Budget();
    let size = 0;
    for (const [index, params] of queries.entries()) {
      const found = (await aggregateFor(backend.database, caller, params, reply.raw)) as EntityBase[];
      size = await inTurns(budget.checkAnswer(found, size));
      for (const doc of found) answers.push({ index, doc });
    }
    return answers;
  },
  /** How often each call was answered, for administrators. */
  aggregateLogs: ({ pipeline }, { backend, caller }) =>
    aggregateFor(backend.database, caller, { collectionName: 'operation', options: pipeline }) as Promise<EntityBase[]>,
  getInternalId: async (params, { backend, caller }) => {
    const field = params.collectionName === 'locations' ? 'clientid' : 'externalId';
    const where = { [field]: params.externalId };
    const [found] = await inTurns(matching(backend.database, caller, params.collectionName, { where }));
    return found?._id ?? null;
  },
} satisfies ProcedureTable;

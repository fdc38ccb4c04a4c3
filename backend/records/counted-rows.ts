/**
 * Charts add up a year's work by what many records have in common: their campaign, store, state, day. All that is counted already, so nothing
 * is read for them.
 */
import type { EntityBase } from '@contract/wire';
import { Budget, during } from '../query/budget';
import { isObject } from '../query/paths';
import { whereTest } from '../query/where';
import { readTest } from '../rights/rights';
import type { Work } from '../work/turns';
import { Joiner } from './joiner';
import { countedFor, type Search } from './matches';

/** Sums that are the same in whatever order the rows come. */
const SUMS = ['$sum', '$avg', '$min', '$max'];

/** What an expression names, such as "$status" or "$score.value"; nothing where it asks for whole records. */
function namedIn(expression: unknown): string[] | undefined {
  if (typeof expression === 'string') {
    if (/^\$\$(ROOT|CURRENT)/.test(expression)) return undefined;
    return /^\$[^$]/.test(expression) ? [expression.slice(1)] : [];
  }
  return together(isObject(expression) || Array.isArray(expression) ? Object.values(expression).map(namedIn) : []);
}

function together(lists: (string[] | undefined)[]): string[] | undefined {
  const known = lists.filter((list) => list !== undefined);
  return known.length === lists.length ? known.flat() : undefined;
}

/** The same for the conditions of "$match". */
const askedIn = (where: unknown): string[] | undefined =>
  together(
    Object.entries(isObject(where) ? where : {}).map(([key, value]) => {
      if (key === '$expr') return namedIn(value);
      if (!key.startsWith('$')) return [key];
      return Array.isArray(value) ? together(value.map(askedIn)) : undefined;
    }),
  );

const IS_TAKEN: unknown[] = [1, true];
const IS_LEFT_OUT: unknown[] = [0, false];
/** Whether a part of "$project" takes or leaves out a field within another. */
const isWithin = (part: unknown): boolean =>
  isObject(part) &&
  Object.entries(part).some(([key, value]) => !key.startsWith('$') && (IS_TAKEN.includes(value) || isWithin(value)));

/** What stands in the records by which a pipeline adds them up; nothing where it does anything else with them. */
function summedUp(pipeline: unknown): string[] | undefined {
  const names = new Set<string>();
  const made = new Set<string>();
  for (const stage of Array.isArray(pipeline) ? pipeline : []) {
    const [[name, body] = [], ...others] = Object.entries(isObject(stage) ? stage : {});
    const parts = Object.entries(isObject(body) ? body : {});
    const sums = parts.filter(([key]) => key !== '_id').flatMap(([, sum]) => Object.keys(isObject(sum) ? sum : { sum }));
    if (others.length || (name === '$group' && !sums.every((sum) => SUMS.includes(sum)))) return undefined;
    const taken = name === '$project' ? parts.map(([key, value]) => (IS_TAKEN.includes(value) ? `$${key}` : value)) : body;
    const used = name === '$match' ? askedIn(body) : ['$project', '$addFields', '$group'].includes(name!) && namedIn(taken);
    if (!used || (name === '$project' && parts.some(([, value]) => IS_LEFT_OUT.includes(value) || isWithin(value))))
      return undefined;
    for (const each of used) if (!made.has(each.split('.')[0]!)) names.add(each);
    if (name === '$group') return [...names];
    if (name !== '$match') for (const [key] of parts) made.add(key);
  }
  return undefined;
}

/** The rows with which a pipeline begins, with the fields that it uses; nothing where the records have to be read for it. */
export function* countedRows(search: Search, pipeline: unknown): Work<EntityBase[] | undefined> {
  const [database, caller, , { where }] = search;
  const names = summedUp(pipeline);
  const census = names && (yield* countedFor(search, names));
  if (!census) return undefined;
  const { date, amount } = census;
  const fits = during(new Budget(), () => whereTest(where, new Joiner(database, caller)));
  const isDated = !census.knows(where);
  const [hasDate, hasAmount] = [names.includes(date), amount !== undefined && names.includes(amount)];
  const path = amount?.split('.') ?? [];
  const fields = new Set(names.map((name) => name.split('.')[0]!));
  const mayRead = readTest(database, caller, search[2]);
  const shared = new Map<EntityBase, EntityBase>();
  const commonOf = (kind: EntityBase): EntityBase => {
    const known =
      shared.get(kind) ??
      (Object.fromEntries([...fields].flatMap((name) => (name in kind ? [[name, kind[name]]] : []))) as EntityBase);
    shared.set(kind, known);
    return known;
  };
  const rows: EntityBase[] = [];
  const isMeant = (kind: EntityBase): boolean => (isDated || fits(kind)) && mayRead(kind);
  yield* census.each(caller.tenantId, {}, isMeant, (kind, moment, number) => {
    const dated = Number.isNaN(moment) ? {} : { [date]: new Date(moment) };
    if (isDated && !fits({ ...kind, ...dated })) return;
    const numbered = hasAmount && !Number.isNaN(number) && path.reduceRight<unknown>((value, key) => ({ [key]: value }), number);
    rows.push(hasDate || numbered ? { ...commonOf(kind), ...(hasDate && dated), ...(numbered as object) } : commonOf(kind));
  });
  return rows;
}

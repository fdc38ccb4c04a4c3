/**
 * Finds for each row the records that a lookup can mean, without looking at all of them: they are sorted once, by the field that has to
 * equal one of the row. When the lookup has a pipeline, that field usually stands in its first conditions: "this field equals that
 * variable, and those fields equal these values".
 */
import type { Where } from '@contract/wire';
import type { Work } from '../work/turns';
import { type Budget, during, countEntries, countMade } from './budget';
import { compile, type ValueOf } from './compile';
import { inBits } from './in-bits';
import { fitTest, type Options, type Resolve, type Row } from './library';
import { isObject, reader } from './paths';
import { compareKinds } from './values';

interface Plan {
  candidatesOf(row: Row): Row[];
  /** The pipeline without the conditions that all candidates fulfil already. */
  pipeline: Row[];
}

/** With more values than this, it is no faster to look them up than to read all records. */
const MOST_VALUES = 1000;
/** So many values of a list are taken in one step. */
const FEW = 16;

export function* planLookup(expression: Row, rows: readonly Row[], options: Options, budget: Budget): Work<Plan> {
  const { from, localField, foreignField, let: variables, fields } = expression;
  const pipeline = (expression['pipeline'] ?? []) as Row[];
  const resolve = options.collectionResolver as Resolve | undefined;
  function* related(where?: Where, isWanted?: (record: Row) => boolean): Work<Row[]> {
    const found = resolve?.(String(from), where, isWanted, budget, fields as ReadonlySet<string> | undefined) ?? [];
    return Array.isArray(found) ? found : yield* found;
  }
  /** Each value that the rows have, once. */
  function* gathered(read: ValueOf): Work<Set<unknown>> {
    const values = new Set<unknown>();
    yield* inBits(rows, budget, (bit) => {
      for (const row of bit) {
        const value = read(row);
        if (Array.isArray(value)) for (const entry of countEntries(value as unknown[], FEW)) values.add(entry);
        else values.add(value);
      }
      return [];
    });
    return values;
  }
  const having = (field: string, values: ReadonlySet<unknown>, fixed: Where = {}): Where => {
    const areFew = isPlain(field) && values.size <= MOST_VALUES && [...values].every((value) => typeof value === 'string');
    return areFew ? { ...fixed, [field]: { inq: [...values] } } : fixed;
  };
  if (typeof localField === 'string' && typeof foreignField === 'string') {
    const read = reader(localField);
    const values = yield* gathered(read);
    const candidatesWith = yield* sortedOut(yield* related(having(foreignField, values)), foreignField);
    return { candidatesOf: (row) => candidatesWith(read(row)), pipeline };
  }
  const [first, ...stages] = pipeline;
  const conditions = conditionsOf(first);
  const key = conditions.map(asVariable).find((pair) => pair !== undefined);
  if (!first || !isObject(variables) || !key || !(key.variable in variables)) {
    const all = yield* related();
    return { candidatesOf: () => all, pipeline };
  }

  const valueOf = compile(variables[key.variable], options);
  const fixed = conditions.flatMap((condition) => asConstant(condition) ?? []);
  const tests = conditions.flatMap((condition) => asTest(condition) ?? []);
  const isWanted = (record: Row) => tests.every((test) => test(record));
  const texts = fixed.filter(({ field, value, isEqual }) => isEqual && isPlain(field) && typeof value === 'string');
  const where = { ...Object.fromEntries(texts.map(({ field, value }) => [field, value])), ...plainPart(first['$match'] as Row) };
  const others = conditions.filter((condition) => !asTest(condition) && asVariable(condition)?.variable !== key.variable);
  const byValue = new Map<unknown, Row[]>();
  const read = reader(key.field);
  const { $expr: _, ...rest } = first['$match'] as Row;
  const match = others.length ? { ...rest, $expr: { $and: others } } : rest;
  const values = yield* gathered(valueOf);
  const known = yield* related(having(key.field, values, where), isWanted);
  const candidates = yield* inBits(known, budget, (bit) => bit.filter(isWanted));
  const isSameForAll = !JSON.stringify(match).includes('$$');
  const fits = isSameForAll && during(budget, () => fitTest(match, options));
  const fitting = fits ? yield* inBits(candidates, budget, (bit) => bit.filter(fits)) : candidates;
  for (const record of fitting) {
    add(byValue, read(record), record);
    yield;
  }
  return {
    candidatesOf: (row) => byValue.get(valueOf(row)) ?? [],
    pipeline: isSameForAll ? stages : [{ $match: match }, ...stages],
  };
}

/** Operators that mean the same in the conditions of any other call. */
const PLAIN = ['$gt', '$gte', '$in', '$ne', '$nin'];

/** Those conditions of a `$match` by which the records are found sooner. All of them are checked once more. */
function plainPart(match: Row): Where {
  const parts = Object.entries(match).flatMap(([key, value]): Where[] => {
    const some = Array.isArray(value) ? value.filter(isObject).map(plainPart) : [];
    if (key === '$and') return some;
    if (key === '$or') return some.length && some.every(({ and }) => and) ? [{ or: some }] : [];
    const operators = isPlain(key) && isObject(value) ? Object.entries(value) : [];
    const isKnown = operators.length > 0 && operators.every(([operator]) => PLAIN.includes(operator));
    return isKnown ? [{ [key]: Object.fromEntries(operators.map(([operator, operand]) => [operator.slice(1), operand])) }] : [];
  });
  return parts.length ? { and: parts } : {};
}

/** Answers the records that hold a value, or one of a list of values. A missing value fits records without the field. */
function* sortedOut(records: Row[], field: string): Work<(value: unknown) => Row[]> {
  const read = reader(field);
  const byValue = new Map<unknown, Row[]>();
  const recordsOf = (value: unknown): Row[] => byValue.get(value ?? null) ?? [];
  for (const record of records) {
    for (const value of new Set([read(record) ?? null].flat())) add(byValue, value, record);
    yield;
  }
  return (value) => (Array.isArray(value) ? countMade([...new Set([...new Set(value)].flatMap(recordsOf))]) : recordsOf(value));
}

function add(byValue: Map<unknown, Row[]>, value: unknown, record: Row): void {
  const list = byValue.get(value);
  if (list) list.push(record);
  else byValue.set(value, [record]);
}

function conditionsOf(stage: Row | undefined): unknown[] {
  const match = stage?.['$match'];
  const expression = isObject(match) ? match['$expr'] : undefined;
  if (!isObject(expression)) return [];
  return Array.isArray(expression['$and']) && Object.keys(expression).length === 1 ? expression['$and'] : [expression];
}

function sidesOf(condition: unknown, operator = '$eq'): unknown[] {
  const sides = isObject(condition) ? condition[operator] : undefined;
  return Array.isArray(sides) && sides.length === 2 ? sides : [];
}
const isPlain = (field: string): boolean => /^\w+$/.test(field);
const isField = (side: unknown): side is string => typeof side === 'string' && /^\$[^$]/.test(side);
const isVariable = (side: unknown): side is string => typeof side === 'string' && /^\$\$\w+$/.test(side);

/** Reads a condition such as `{$eq: ["$storeRef", "$$store"]}`. */
function asVariable(condition: unknown): { field: string; variable: string } | undefined {
  const sides = sidesOf(condition);
  const field = sides.find(isField);
  const variable = sides.find(isVariable);
  return field && variable ? { field: field.slice(1), variable: variable.slice(2) } : undefined;
}

/** Reads a condition such as `{$eq: ["$status", "booked"]}`, or the same with `$ne`. */
function asConstant(condition: unknown) {
  const isEqual = sidesOf(condition).length > 0;
  const sides = sidesOf(condition, isEqual ? '$eq' : '$ne');
  const field = sides.find(isField)?.slice(1);
  const value = sides.find(
    (side) => typeof side === 'number' || typeof side === 'boolean' || (typeof side === 'string' && !side.startsWith('$')),
  );
  return field && value !== undefined ? { field, read: reader(field), value, isEqual } : undefined;
}

const COMPARISONS: Record<string, (difference: number) => boolean> = {
  $gt: (difference) => difference > 0,
  $gte: (difference) => difference >= 0,
  $lt: (difference) => difference < 0,
  $lte: (difference) => difference <= 0,
};

/** A test for conditions that need the record alone: a field compared with a constant, or several of these joined by `$or`. */
function asTest(condition: unknown): ((record: Row) => boolean) | undefined {
  const constant = asConstant(condition);
  if (constant) return (record) => (constant.read(record) === constant.value) === constant.isEqual;
  const parts = isObject(condition) && Object.keys(condition).length === 1 ? condition['$or'] : undefined;
  if (Array.isArray(parts)) {
    const tests = parts.map(asTest);
    return tests.every((test) => test !== undefined) ? (record) => tests.some((test) => test(record)) : undefined;
  }
  const operator = Object.keys(COMPARISONS).find((name) => sidesOf(condition, name).length);
  const [field, value] = operator ? sidesOf(condition, operator) : [];
  const moment = momentOf(value);
  if (!operator || !isField(field) || !moment) return undefined;
  const [read, holds] = [reader(field.slice(1)), COMPARISONS[operator]!];
  return (record) => holds(compareKinds(read(record), moment));
}

/** The moment in `{$dateFromString: {dateString: …}}`, whose text has already become a date. */
function momentOf(value: unknown): Date | undefined {
  const settings = isObject(value) ? value['$dateFromString'] : undefined;
  const moment = isObject(settings) && Object.keys(settings).length === 1 ? settings['dateString'] : value;
  return moment instanceof Date ? moment : undefined;
}

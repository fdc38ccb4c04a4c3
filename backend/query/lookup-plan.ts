/**
 * Finds for each row the records that a lookup can mean, without looking at all of them: they are sorted out once, by
 * the field that is to equal one of the row. Inside a pipeline that field usually stands in the first conditions: "this
 * field equals that variable, and those fields equal these values".
 */
import { evalExpr } from 'mingo/core';
import type { Options, Row } from './library';
import { isObject, reader } from './paths';

interface Plan {
  candidatesOf(row: Row): Row[];
  /** The pipeline without what the candidates fulfil already. */
  pipeline: Row[];
}

export function planLookup(expression: Row, related: Row[], options: Options): Plan {
  const { localField, foreignField, let: variables } = expression;
  const pipeline = (expression['pipeline'] ?? []) as Row[];
  if (typeof localField === 'string' && typeof foreignField === 'string') {
    const read = reader(localField);
    const candidatesWith = sortedOut(related, foreignField);
    return { candidatesOf: (row) => candidatesWith(read(row)), pipeline };
  }
  const [first, ...stages] = pipeline;
  const conditions = conditionsOf(first);
  const key = conditions.map(asVariable).find((pair) => pair !== undefined);
  if (!first || !isObject(variables) || !key || !(key.variable in variables)) return { candidatesOf: () => related, pipeline };

  const fixed = conditions.flatMap((condition) => asConstant(condition) ?? []);
  const others = conditions.filter((condition) => !asConstant(condition) && asVariable(condition)?.variable !== key.variable);
  const byValue = new Map<unknown, Row[]>();
  const read = reader(key.field);
  for (const record of related) {
    if (fixed.every((condition) => condition.read(record) === condition.value)) add(byValue, read(record), record);
  }
  const { $expr: _, ...rest } = first['$match'] as Row;
  const match = others.length ? { ...rest, $expr: { $and: others } } : rest;
  return {
    candidatesOf: (row) => byValue.get(evalExpr(row, variables[key.variable], options)) ?? [],
    pipeline: Object.keys(match).length ? [{ $match: match }, ...stages] : stages,
  };
}

/** The records that hold the value, or one of a list; a missing value fits a missing value. */
function sortedOut(records: Row[], field: string): (value: unknown) => Row[] {
  const read = reader(field);
  const byValue = new Map<unknown, Row[]>();
  const eachOf = (value: unknown): unknown[] => (Array.isArray(value) ? [...new Set(value)] : [value ?? null]);
  for (const record of records) for (const value of eachOf(read(record))) add(byValue, value, record);
  return (value) => [...new Set(eachOf(value).flatMap((entry) => byValue.get(entry) ?? []))];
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

const sidesOf = (condition: unknown): unknown[] =>
  isObject(condition) && Array.isArray(condition['$eq']) && condition['$eq'].length === 2 ? condition['$eq'] : [];
const isField = (side: unknown): side is string => typeof side === 'string' && /^\$[^$]/.test(side);
const isVariable = (side: unknown): side is string => typeof side === 'string' && /^\$\$\w+$/.test(side);

/** `{$eq: ["$storeRef", "$$store"]}` */
function asVariable(condition: unknown): { field: string; variable: string } | undefined {
  const sides = sidesOf(condition);
  const field = sides.find(isField);
  const variable = sides.find(isVariable);
  return field && variable ? { field: field.slice(1), variable: variable.slice(2) } : undefined;
}

/** `{$eq: ["$status", "booked"]}` */
function asConstant(condition: unknown): { read: (record: Row) => unknown; value: unknown } | undefined {
  const sides = sidesOf(condition);
  const field = sides.find(isField);
  const value = sides.find(
    (side) => typeof side === 'number' || typeof side === 'boolean' || (typeof side === 'string' && !side.startsWith('$')),
  );
  return field && value !== undefined ? { read: reader(field.slice(1)), value } : undefined;
}

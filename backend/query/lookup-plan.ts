/**
 * A pipeline inside a lookup usually begins with "this field equals that variable, and those fields equal these values".
 * With the records sorted out by that field once, each row looks only at those with its value instead of at all.
 */
import { evalExpr } from 'mingo/core';
import type { Options, Row } from './library';
import { isObject, reader } from './paths';

interface Plan {
  candidatesOf(row: Row): Row[];
  /** The pipeline without what the candidates fulfil already. */
  pipeline: Row[];
}

export function planLookup(expression: Row, related: Row[], options: Options): Plan | undefined {
  const [first, ...stages] = Array.isArray(expression['pipeline']) ? (expression['pipeline'] as Row[]) : [];
  const variables = expression['let'];
  const conditions = conditionsOf(first);
  const key = conditions.map(asVariable).find((pair) => pair !== undefined);
  if (!first || !isObject(variables) || !key || !(key.variable in variables)) return undefined;

  const fixed = conditions.flatMap((condition) => asConstant(condition) ?? []);
  const others = conditions.filter((condition) => !asConstant(condition) && asVariable(condition)?.variable !== key.variable);
  const byValue = new Map<unknown, Row[]>();
  const read = reader(key.field);
  for (const record of related) {
    if (!fixed.every((condition) => condition.read(record) === condition.value)) continue;
    const value = read(record);
    const list = byValue.get(value);
    if (list) list.push(record);
    else byValue.set(value, [record]);
  }
  const { $expr: _, ...rest } = first['$match'] as Row;
  const match = others.length ? { ...rest, $expr: { $and: others } } : rest;
  return {
    candidatesOf: (row) => byValue.get(evalExpr(row, variables[key.variable], options)) ?? [],
    pipeline: Object.keys(match).length ? [{ $match: match }, ...stages] : stages,
  };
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

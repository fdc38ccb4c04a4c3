/**
 * Reads an expression once for all records of a stage. Charts ask about a hundred thousand records with only a few operators, which are
 * worked out here. The aggregation library does the others, and reads them anew for each record.
 */
import { evalExpr } from 'mingo/core';
import { resolve as valueAt } from 'mingo/util';
import { OPERATORS } from './expressions';
import type { Options, Row } from './library';
import { isObject, splitPath } from './paths';

export type ValueOf = (row: Row) => unknown;

const isTrue = (value: unknown): boolean => Boolean(value) || value === '';

/** These operators only calculate the parts that they need. */
const BRANCHES: Record<string, (parts: ValueOf[]) => ValueOf> = {
  $and: (parts) => (row) => parts.every((part) => isTrue(part(row))),
  $or: (parts) => (row) => parts.some((part) => isTrue(part(row))),
  $cond:
    ([condition, then, otherwise]) =>
    (row) =>
      (isTrue(condition!(row)) ? then : otherwise)!(row),
  $ifNull: (parts) => (row) => {
    let value: unknown;
    for (const part of parts) if ((value = part(row) ?? null) !== null) break;
    return value;
  },
};

export function compile(expression: unknown, options: Options): ValueOf {
  const partsOf = (list: unknown[]): ValueOf[] => list.map((part) => compile(part, options));
  const asBefore: ValueOf = (row) => evalExpr(row, expression, options);
  if (typeof expression === 'string' && expression.startsWith('$')) {
    return expression.startsWith('$$') ? asBefore : fieldOf(expression.slice(1));
  }
  if (Array.isArray(expression)) {
    const parts = partsOf(expression);
    return (row) => parts.map((part) => part(row));
  }
  if (!isObject(expression)) return () => expression;
  const names = Object.keys(expression);
  const [name = ''] = names;
  if (!name.startsWith('$')) {
    const parts = partsOf(Object.values(expression));
    return (row) => {
      const record: Row = {};
      for (const [at, member] of names.entries()) record[member] = parts[at]!(row);
      return record;
    };
  }
  const operand = expression[name];
  if (names.length > 1) return asBefore;
  if (name === '$literal') return () => operand;
  if (Object.hasOwn(BRANCHES, name) && Array.isArray(operand)) return BRANCHES[name]!(partsOf(operand));
  if (!Object.hasOwn(OPERATORS, name)) return asBefore;
  const [operator, given] = [OPERATORS[name]!, compile(operand, options)];
  return (row) => operator(given(row));
}

function fieldOf(path: string): ValueOf {
  const keys = splitPath(path);
  const [only = ''] = keys;
  if (keys.length === 1 && !(only in Object.prototype)) return (row) => row[only];
  return (row) => valueAt(row, path);
}

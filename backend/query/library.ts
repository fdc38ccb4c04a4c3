/** What we take from the aggregation library, with plain types: its own describe each operator apart. */
import type { Where } from '@contract/wire';
import * as accumulators from 'mingo/operators/accumulator';
import * as expressions from 'mingo/operators/expression';
import { $replaceRoot } from 'mingo/operators/pipeline';
import * as queries from 'mingo/operators/query';
import type { Iterator } from 'mingo/lazy';
import { Query } from 'mingo/query';
import type { Options } from 'mingo/types';
import type { Work } from '../turns';
import { type Budget, spend } from './budget';

export type Row = Record<string, unknown>;
export type Rows = Iterator;
/** The records of another collection: all, or at least those that fit the condition and the test. */
export type Resolve = (
  collectionName: string,
  where?: Where,
  isWanted?: (record: Row) => boolean,
  budget?: Budget,
) => Row[] | Work<Row[]>;
export type { Options };
export type Expression = (row: Row, expression: unknown, options: Options) => unknown;
/** Makes each row of one before it, or leaves it out. Its expression is read once for all of them. */
export type Stage = (expression: Row, options: Options) => (rows: Rows) => Rows;
export type Condition = (path: string, operand: unknown, options: Options) => (row: Row) => boolean;

/**
 * Rows are the stored records themselves, and whoever has a link may ask. So an operator joins these lists only after a look at
 * its code: it writes into nothing that it is given, runs neither code nor patterns from outside, and is done in a moment.
 */
const only = <Library extends object>(library: Library, names: (keyof Library)[]): object =>
  Object.fromEntries(names.map((name) => [name, library[name]]));

// prettier-ignore
export const libraryExpressions = only(expressions, [
  '$and', '$or', '$not', '$cond', '$switch', '$ifNull', '$in', '$literal', '$type', '$add', '$subtract', '$multiply', '$divide',
  '$mod', '$abs', '$ceil', '$floor', '$round', '$concat', '$toLower', '$toUpper', '$toString', '$mergeObjects', '$arrayElemAt',
  '$first', '$last', '$slice', '$size', '$isArray', '$filter', '$map', '$reduce',
]) as Record<string, Expression>;

// prettier-ignore
export const libraryAccumulators = only(accumulators, [
  '$avg', '$count', '$first', '$last', '$max', '$mergeObjects', '$min', '$push', '$sum',
]) as Record<string, Expression>;

// prettier-ignore
export const libraryConditions = only(queries, [
  '$and', '$or', '$nor', '$not', '$expr', '$eq', '$ne', '$all', '$elemMatch', '$exists', '$size', '$type',
]) as Record<string, Condition>;

/** In a step. */
const CONDITIONS = 16;

/** Conditions as in `$match`. */
export function fitTest(conditions: unknown, options: Options): (row: Row) => boolean {
  const query = new Query(conditions as object, options);
  const steps = countParts(conditions) / CONDITIONS;
  return (row) => {
    spend(steps);
    return query.test(row);
  };
}

/** The records of which an expression is made. */
export function countParts(value: unknown): number {
  if (typeof value !== 'object' || value === null || value instanceof Date) return 0;
  const members: unknown[] = Array.isArray(value) ? value : Object.values(value);
  return members.reduce<number>((sum, member) => sum + countParts(member), Array.isArray(value) ? 0 : 1);
}

export const replaceRoot: Stage = (expression, options) => (rows) =>
  $replaceRoot(rows, expression as Parameters<typeof $replaceRoot>[1], options);

/** The parts of the aggregation library that are used here, with plain types: the library's own types describe each operator apart. */
import type { Where } from '@contract/wire';
import * as accumulators from 'mingo/operators/accumulator';
import * as expressions from 'mingo/operators/expression';
import { $replaceRoot } from 'mingo/operators/pipeline';
import * as queries from 'mingo/operators/query';
import type { Iterator } from 'mingo/lazy';
import { Query } from 'mingo/query';
import type { Options } from 'mingo/types';
import type { Work } from '../work/turns';
import { type Budget, spend } from './budget';

export type Row = Record<string, unknown>;
export type Rows = Iterator;
/** Finds the records of another collection: all, or at least those that fit the condition and the test; with `fields` these may be all that they have. */
export type Resolve = (
  collectionName: string,
  where?: Where,
  isWanted?: (record: Row) => boolean,
  budget?: Budget,
  fields?: ReadonlySet<string>,
) => Row[] | Work<Row[]>;
export type { Options };
export type Expression = (row: Row, expression: unknown, options: Options) => unknown;
/** Turns each row into another one, or leaves it out. The stage's expression is read once for all rows. */
export type Stage = (expression: Row, options: Options) => (rows: Rows) => Rows;
export type Condition = (path: string, operand: unknown, options: Options) => (row: Row) => boolean;

/**
 * Picks operators that are safe. Rows are the stored records themselves, and anybody with a link may send a pipeline. So an operator joins
 * these lists only after a look at its code: it must change nothing that it is given, run neither code nor patterns from outside, and be
 * done in a moment.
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

/** How many parts of a condition are checked in one step. */
const CONDITIONS = 16;

/** A test for rows by conditions such as those of `$match`. */
export function fitTest(conditions: unknown, options: Options): (row: Row) => boolean {
  const query = new Query(conditions as object, options);
  const steps = countParts(conditions) / CONDITIONS;
  return (row) => {
    spend(steps);
    return query.test(row);
  };
}

/** How many records an expression consists of. */
export function countParts(value: unknown): number {
  if (typeof value !== 'object' || value === null || value instanceof Date) return 0;
  const members: unknown[] = Array.isArray(value) ? value : Object.values(value);
  return members.reduce<number>((sum, member) => sum + countParts(member), Array.isArray(value) ? 0 : 1);
}

export const replaceRoot: Stage = (expression, options) => (rows) =>
  $replaceRoot(rows, expression as Parameters<typeof $replaceRoot>[1], options);

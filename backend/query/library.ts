/** The parts of the aggregation library that are used here, with plain types: the library's own types describe each operator apart. */
import type { Where } from '@contract/wire';
import type { Taker } from '@helpers/taker';
import { Context, evalExpr } from 'mingo/core';
import * as accumulators from 'mingo/operators/accumulator';
import * as expressions from 'mingo/operators/expression';
import * as queries from 'mingo/operators/query';
import type { Iterator } from 'mingo/lazy';
import { Query } from 'mingo/query';
import type { Options } from 'mingo/types';
import type { Work } from '../work/turns';
import { invalid } from '../http/errors';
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
type Expression = (row: Row, expression: unknown, options: Options) => unknown;
/** An operator that needs only the values that it is given, not their record. `isList`: they were given as a list. */
export type Operator = Taker<[given: unknown, isList: boolean]>;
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
const libraryExpressions = only(expressions, [
  '$not', '$in', '$type', '$add', '$subtract', '$multiply', '$divide', '$mod', '$abs', '$ceil', '$floor', '$round', '$concat', '$toLower',
  '$toUpper', '$toString', '$mergeObjects', '$arrayElemAt', '$first', '$last', '$slice', '$size', '$isArray',
]) as Record<string, Expression>;

/** These add up a list. */
const libraryAccumulators = only(accumulators, ['$avg', '$push', '$sum']) as Record<string, Expression>;

/** The library sets these only for pipelines that it runs itself. What cannot be worked out for one record is null, and spoils no chart. */
export const SETTINGS = { scriptEnabled: false, idKey: '_id', useStrictMode: true, failOnError: false, processingMode: 0 };

/** Two operators of our own: one tells the library's form of the settings, which it would else make anew for each value. */
const HELPERS: Record<`$${string}`, Expression> = { $literal: (_, value) => value, $settings: (_, __, options) => options };
const OWN = evalExpr({}, { $settings: 0 }, { ...SETTINGS, context: Context.init({ expression: HELPERS }) }) as Options;

const asItIs = (value: unknown): unknown =>
  typeof value === 'string' || (typeof value === 'object' && value !== null) ? { $literal: value } : value;

/** The library's operators for values that are worked out already. */
export const ofLibrary: Record<string, Operator> = {
  ...Object.fromEntries(
    Object.entries(libraryExpressions).map(([name, work]): [string, Operator] => [
      name,
      (given: unknown, isList) => work({}, isList ? (given as unknown[]).map(asItIs) : asItIs(given), OWN),
    ]),
  ),
  ...Object.fromEntries(
    Object.entries(libraryAccumulators).map(([name, work]): [string, Operator] => [
      name,
      (list: unknown) => {
        if (!Array.isArray(list)) throw invalid(`"${name}" takes a list`);
        return work(list as unknown as Row, null, OWN);
      },
    ]),
  ),
};

// prettier-ignore
export const libraryConditions = only(queries, [
  '$and', '$or', '$nor', '$not', '$eq', '$ne', '$elemMatch', '$exists', '$size', '$type',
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

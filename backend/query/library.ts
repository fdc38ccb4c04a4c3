/** What we take from the aggregation library, with plain types: its own describe each operator apart. */
import type { Where } from '@contract/wire';
import * as accumulators from 'mingo/operators/accumulator';
import * as expressions from 'mingo/operators/expression';
import * as stages from 'mingo/operators/pipeline';
import * as projections from 'mingo/operators/projection';
import * as queries from 'mingo/operators/query';
import type { Iterator } from 'mingo/lazy';
import type { Options } from 'mingo/types';

export type Row = Record<string, unknown>;
export type Rows = Iterator;
/** The records of another collection: all, or at least those that fit the condition and the test. */
export type Resolve = (collectionName: string, where?: Where, isWanted?: (record: Row) => boolean) => Row[];
export type { Options };
export type Expression = (row: Row, expression: unknown, options: Options) => unknown;
/** Makes each row of one before it, or leaves it out. */
export type Stage = (rows: Rows, expression: Row, options: Options) => Rows;
export type Condition = (path: string, operand: unknown, options: Options) => (row: Row) => boolean;

/** These run code or patterns from outside, or fill the memory. */
const REFUSED = [
  ...['$accumulator', '$function', '$where', '$jsonSchema'],
  ...['$range', '$regexFind', '$regexFindAll', '$regexMatch'],
];
const safe = <T>(operators: object) =>
  Object.fromEntries(Object.entries(operators).filter(([name]) => !REFUSED.includes(name))) as Record<string, T>;

export const libraryExpressions = safe<Expression>(expressions);
export const libraryAccumulators = safe<Expression>(accumulators);
export const libraryConditions = safe<Condition>(queries);
export const libraryProjections = safe<Expression>(projections);
export const libraryStages = stages;

/**
 * What the aggregation library gets wrong about expressions, put right: values of different kinds compare in the order
 * missing, number, text, record, yes or no, date; missing values do not spoil a maximum; dates have a text.
 */
import { evalExpr } from 'mingo/core';
import { invalid } from '../errors';
import { dateToString } from './date-texts';
import { type Expression, libraryExpressions, type Row } from './library';
import { compareKinds } from './values';

const comparing =
  (accept: (difference: number) => boolean): Expression =>
  (record, expression, options) => {
    const [a, b] = evalExpr(record, expression, options) as unknown[];
    return accept(compareKinds(a, b));
  };

const extreme =
  (direction: 1 | -1): Expression =>
  (record, expression, options) =>
    [evalExpr(record, expression, options)]
      .flat()
      .filter((value) => value !== null && value !== undefined)
      .reduce<unknown>((best, value) => (best === null || compareKinds(value, best) * direction > 0 ? value : best), null);

/** A pipeline of a few lines could double a list until the memory is full. */
const LONGEST_LIST = 1_000_000;

const concatArrays: Expression = (record, expression, options) => {
  const lists = evalExpr(record, expression, options) as unknown[];
  if (!lists.every(Array.isArray)) return null;
  if (lists.reduce((sum, list) => sum + list.length, 0) > LONGEST_LIST) throw invalid('A list grows too long');
  return lists.flat();
};

const substring: Expression = (record, expression, options) => {
  const [value, start, length] = evalExpr(record, expression, options) as [unknown, number, number];
  const text = value instanceof Date ? value.toISOString() : String(value ?? '');
  return length < 0 ? text.slice(start) : text.slice(start, start + length);
};

/** Moments in the text of a body have become dates before the pipeline sees them. */
const dateFromString: Expression = (record, expression, options) => {
  const settings = expression as Row;
  const value = evalExpr(record, settings['dateString'], options);
  return value instanceof Date ? value : libraryExpressions['$dateFromString']!(record, settings, options);
};

export const EXPRESSIONS: Record<string, Expression> = {
  ...libraryExpressions,
  $gt: comparing((difference) => difference > 0),
  $gte: comparing((difference) => difference >= 0),
  $lt: comparing((difference) => difference < 0),
  $lte: comparing((difference) => difference <= 0),
  $max: extreme(1),
  $min: extreme(-1),
  $concatArrays: concatArrays,
  $dateFromString: dateFromString,
  $dateToString: dateToString,
  $substr: substring,
  $substrBytes: substring,
  $substrCP: substring,
  /** Ids are texts here. */
  $toObjectId: (record, expression, options) => evalExpr(record, expression, options),
};

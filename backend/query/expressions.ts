/**
 * Expressions that the aggregation library gets wrong. Here, values of different kinds compare in the order missing, number, text, record,
 * yes or no, date; missing values do not spoil a maximum; and dates can be written as texts.
 */
import { evalExpr } from 'mingo/core';
import { invalid } from '../http/errors';
import { metered } from './budget';
import { dateToString } from './date-texts';
import { type Expression, libraryExpressions, type Row } from './library';
import { isObject } from './paths';
import { areEqual, compareKinds, instantOf } from './values';
import type { Taker } from '@design-system/foundation/helpers/taker';

/** An operator that needs only the values that it is given, not their record. */
type Operator = Taker<[given: unknown]>;

const comparing =
  (accept: (difference: number) => boolean): Operator =>
  ([a, b]: unknown[]) =>
    accept(compareKinds(a, b));

const extreme =
  (direction: 1 | -1): Operator =>
  (values: unknown) =>
    [values]
      .flat()
      .filter((value) => value !== null && value !== undefined)
      .reduce<unknown>((best, value) => (best === null || compareKinds(value, best) * direction > 0 ? value : best), null);

/** The longest list that an operator may make: a pipeline of a few lines could double a list until the memory is full. */
const LONGEST_LIST = 1_000_000;

function concatArrays(lists: unknown[]): unknown[] | null {
  if (!lists.every(Array.isArray)) return null;
  if (lists.reduce((sum, list) => sum + list.length, 0) > LONGEST_LIST) throw invalid('A list grows too long');
  return lists.flat();
}

function substring([value, start, length]: [unknown, number, number]): string {
  const text = value instanceof Date ? value.toISOString() : String(value ?? '');
  return length < 0 ? text.slice(start) : text.slice(start, start + length);
}

/** The date in a value; null for anything else, so that one odd record does not spoil a chart. */
function toDate(value: unknown): Date | null {
  const date = value instanceof Date || ['string', 'number'].includes(typeof value) ? new Date(value as string) : undefined;
  return date && !Number.isNaN(date.getTime()) ? date : null;
}

/** A moment in the text of a request has become a date before the pipeline sees it. Dates in any other form are not read. */
function dateFromString({ dateString, ...more }: Row): Date | null {
  if (Object.keys(more).length) throw invalid('"$dateFromString" takes a "dateString" alone');
  const time = instantOf(dateString);
  return time === undefined ? null : new Date(time);
}

/** A part of a date, such as its month, by the clock of the time zone that is given with the date. */
const datePart =
  (format: string): Operator =>
  (given: unknown) => {
    const text = dateToString({ ...(isObject(given) ? given : { date: given }), format });
    return text === null ? null : Number(text);
  };

export const OPERATORS: Record<string, Operator> = {
  $eq: ([a, b]: unknown[]) => areEqual(a, b),
  $ne: ([a, b]: unknown[]) => !areEqual(a, b),
  $gt: comparing((difference) => difference > 0),
  $gte: comparing((difference) => difference >= 0),
  $lt: comparing((difference) => difference < 0),
  $lte: comparing((difference) => difference <= 0),
  $cmp: ([a, b]: unknown[]) => Math.sign(compareKinds(a, b)),
  $max: extreme(1),
  $min: extreme(-1),
  $concatArrays: concatArrays,
  $dateFromString: dateFromString,
  $dateToString: dateToString,
  $year: datePart('%Y'),
  $month: datePart('%m'),
  $dayOfMonth: datePart('%d'),
  $dayOfWeek: datePart('%w'),
  $dayOfYear: datePart('%j'),
  $hour: datePart('%H'),
  $minute: datePart('%M'),
  $isoWeek: datePart('%V'),
  $isoWeekYear: datePart('%G'),
  $isoDayOfWeek: datePart('%u'),
  $substr: substring,
  $substrBytes: substring,
  $substrCP: substring,
  $toDate: toDate,
  /** Ids are stored as texts. */
  $toObjectId: (id: unknown) => id,
};

const ofRecord =
  (operator: Operator): Expression =>
  (record, expression, options) =>
    operator(evalExpr(record, expression, options));

/** An operator around the expression that is worked out for each entry of a list, so that each time is counted, even for a plain value. */
const EACH = '$each';
const forEach =
  (name: '$filter' | '$map' | '$reduce', part: 'cond' | 'in'): Expression =>
  (record, expression, options) =>
    libraryExpressions[name]!(record, { ...(expression as Row), [part]: { [EACH]: (expression as Row)[part] } }, options);

const ALL: Record<string, Expression> = {
  ...libraryExpressions,
  ...Object.fromEntries(Object.entries(OPERATORS).map(([name, operator]) => [name, ofRecord(operator)])),
  $filter: forEach('$filter', 'cond'),
  $map: forEach('$map', 'in'),
  $reduce: forEach('$reduce', 'in'),
  [EACH]: (record, expression, options) => evalExpr(record, expression, options),
};

export const EXPRESSIONS: Record<string, Expression> = Object.fromEntries(
  Object.entries(ALL).map(([name, work]) => [name, (record, expression, options) => metered(work(record, expression, options))]),
);

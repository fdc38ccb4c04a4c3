/**
 * Expressions that the aggregation library gets wrong. Here, values of different kinds compare in the order missing, number, text, record,
 * yes or no, date; missing values do not spoil a maximum; and dates can be written as texts.
 */
import { invalid } from '../http/errors';
import { dateToString } from './date-texts';
import { ofLibrary, type Operator, type Row } from './library';
import { isObject } from './paths';
import { areEqual, compareKinds, instantOf } from './values';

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

function concatArrays(lists: unknown[]): unknown[] | null {
  if (!lists.every(Array.isArray)) return null;
  return ([] as unknown[]).concat(...(lists as unknown[][]));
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
  ...ofLibrary,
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

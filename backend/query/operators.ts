/** The operators of conditions. Each makes a test for a value; a list fits when one of its entries does. */
import { WHERE_OPERATORS, type WhereOperator } from '@contract/wire';
import { isWithinDays } from '@helpers/dates';
import { plainText } from '@helpers/plain-text';
import { invalid } from '../http/errors';
import { countEntries } from './budget';
import { isObject } from './paths';
import { patternTest } from './patterns';
import { metresBetween, positionOf } from './places';
import { searchable } from './search';
import { areEqual, compareAlike, instantOf, textOf } from './values';

export type Test = (value: unknown) => boolean;
/**
 * The second argument is the whole condition, so that an operator can read its neighbours: "regex"
 * takes its flags from "options" there.
 */
type MakeTest = (operand: unknown, condition: Record<string, unknown>) => Test;

/** The most dates and records in a list of wanted values: each is compared for itself, while texts and numbers are found at once. */
const MOST_MOMENTS = 1000;

const never: Test = () => false;
const not =
  (test: Test): Test =>
  (value) =>
    !test(value);
/**
 * Opens one level of a list only, and an empty list fits no test. Each entry is tested for itself,
 * so one entry has to meet the whole test.
 */
const anyEntry =
  (test: Test): Test =>
  (value) =>
    Array.isArray(value) ? countEntries(value).some(test) : test(value);

export function listOf(operand: unknown, name: string): unknown[] {
  if (!Array.isArray(operand)) throw invalid(`"${name}" takes a list`);
  return operand;
}

/** A list in a condition means any one of its entries. A field that holds a list itself has to hold exactly this one. */
export function equals(operand: unknown): Test {
  // With the operand [1, 2], the value 1 fits through `oneOf`, while a list is compared as a
  // whole: [1] does not pass merely because 1 is wanted.
  if (Array.isArray(operand)) {
    const oneOf = isAmong(operand, 'eq');
    return (value) => (Array.isArray(value) ? areEqual(value, operand) : oneOf(value));
  }
  // Null and a missing field count as the same here, and a list fits when null is one of its
  // entries.
  if (operand === null || operand === undefined) {
    return (value) => value === null || value === undefined || (Array.isArray(value) && value.includes(null));
  }
  // Only a text that is no moment may be compared by `===`. One that `instantOf` can read goes on
  // to `areEqual`, as numbers, dates and records do.
  if (typeof operand === 'string' && instantOf(operand) === undefined) {
    return (value) => value === operand || (Array.isArray(value) && countEntries(value, 1024).includes(operand));
  }
  return anyEntry((value) => areEqual(value, operand));
}

function isAmong(operand: unknown, operator: string): Test {
  const list = listOf(operand, operator);
  const simple = new Set(list.filter((entry) => typeof entry !== 'object'));
  // Null lands here too, since its `typeof` is "object". Through `equals` it then also finds
  // missing fields. A text that reads as a moment stands in both `simple` and `others`.
  const others = list.filter((entry) => typeof entry === 'object' || instantOf(entry) !== undefined).map(equals);
  if (others.length > MOST_MOMENTS) throw invalid(`"${operator}" takes at most ${MOST_MOMENTS} dates and records`);
  const test: Test = (value) => simple.has(value) || countEntries(others).some((other) => other(value));
  // The second half compares the list itself with the wanted values: `in: [[1, 2]]` has to find
  // the value [1, 2], of which no single entry is that list.
  return (value) => (Array.isArray(value) ? countEntries(value).some(test) || others.some((other) => other(value)) : test(value));
}

function compares(accept: (difference: number) => boolean, acceptNull = false): MakeTest {
  return (operand) => {
    // With a null bound, "gte" and "lte" fit null and missing values alone, and "gt" and "lt" fit
    // nothing.
    if (operand === null) return (value) => acceptNull && (value === null || value === undefined);
    return anyEntry((value) => {
      const difference = compareAlike(value, operand);
      // An undefined difference means that the two cannot be compared, and such a value does not
      // fit.
      return difference !== undefined && accept(difference);
    });
  };
}

const isAtLeast = compares((difference) => difference >= 0, true);
const isAtMost = compares((difference) => difference <= 0, true);

/** Whether the searched text stands anywhere in what people read of the value, in capitals or not, with accents or not. */
function isLike(operand: unknown): Test {
  const searched = plainText(textOf(operand));
  const fits = (text: string): boolean => searchable(text).includes(searched);
  return anyEntry((value) => value !== null && value !== undefined && fits(textOf(value)));
}

const TESTS: Record<Exclude<WhereOperator, 'options'>, MakeTest> = {
  eq: equals,
  // The whole answer is turned round: a list fits only when none of its entries is equal, and a
  // missing field fits unless the operand asks for null.
  ne: (operand) => not(equals(operand)),
  neq: (operand) => not(equals(operand)),
  in: (operand) => isAmong(operand, 'in'),
  inq: (operand) => isAmong(operand, 'inq'),
  nin: (operand) => not(isAmong(operand, 'nin')),
  all: (operand) => {
    const tests = listOf(operand, 'all').map(equals);
    // Different entries may meet the different tests: `all: [1, 2]` fits [2, 3, 1]. `every` would
    // accept any value for an empty list, hence `never`.
    return tests.length ? (value) => tests.every((test) => test(value)) : never;
  },
  gt: compares((difference) => difference > 0),
  gte: isAtLeast,
  lt: compares((difference) => difference < 0),
  lte: isAtMost,
  between: (operand, condition) => {
    const [from, to] = listOf(operand, 'between');
    if (from === undefined || to === undefined) throw invalid('"between" takes two bounds');
    const tests = [isAtLeast(from, condition), isAtMost(to, condition)];
    // Both bounds have to hold for the same entry. `between: [3, 5]` refuses [1, 9], but `{gte: 3,
    // lte: 5}` accepts it: 9 meets the first, 1 the second.
    return anyEntry((value) => tests.every((test) => test(value)));
  },
  days: (operand) => {
    const bounds = listOf(operand, 'days');
    return anyEntry((value) => isWithinDays(value, bounds));
  },
  // A field that holds null does exist here; only undefined counts as missing.
  exists: (operand) => (value) => (value !== undefined) === Boolean(operand),
  like: isLike,
  nlike: (operand) => not(isLike(operand)),
  regex: (operand, { options }) => {
    if (typeof operand !== 'string') throw invalid('"regex" takes a text');
    // The pattern is built once for the condition, so a bad one is refused before any value is
    // tested.
    const test = patternTest(operand, typeof options === 'string' ? options : '');
    return anyEntry((value) => value !== null && value !== undefined && test(textOf(value)));
  },
  size: (operand) => (value) => Array.isArray(value) && value.length === operand,
  nearSphere: (operand) => {
    const { position, maxDistance } = circleOf(operand);
    return (value) => {
      const place = positionOf(value);
      return place !== undefined && metresBetween(place, position) <= maxDistance;
    };
  },
};

/** Centre and radius of the circle in which "nearSphere" looks. */
export function circleOf(operand: unknown) {
  const { $geometry: geometry, $maxDistance: maxDistance } = isObject(operand) ? operand : {};
  const position = positionOf(geometry);
  if (!position) throw invalid('"nearSphere" takes a point with its longitude and latitude');
  // Without a number as distance the circle has no edge, and every value with a position fits.
  return { position, maxDistance: typeof maxDistance === 'number' ? maxDistance : Infinity };
}

/** The test for `{operator: operand, …}`: all of them must hold. An empty condition fits nothing. */
export function conditionTest(condition: Record<string, unknown>): Test {
  const tests = Object.entries(condition).flatMap(([operator, operand]) => {
    // This has to come before the look-up in `TESTS`, where a name such as "constructor" would
    // find an inherited function.
    if (!(WHERE_OPERATORS as readonly string[]).includes(operator)) throw invalid(`There is no operator "${operator}"`);
    return operator === 'options' ? [] : [TESTS[operator as keyof typeof TESTS](operand, condition)];
  });
  const [only] = tests;
  // A condition with nothing but "options" ends here too, as it yields no test.
  if (!only) return never;
  return tests.length === 1 ? only : (value) => tests.every((test) => test(value));
}

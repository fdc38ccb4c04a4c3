/** Puts records into groups by a key, and adds up or gathers their values in each group. */
import { invalid } from '../http/errors';
import type { Work } from '../work/turns';
import { type Budget, countMade } from './budget';
import { compile, type ValueOf } from './compile';
import { OPERATORS } from './expressions';
import { inBits } from './in-bits';
import type { Options, Row } from './library';
import { isObject } from './paths';

/** Adds a value to what a group has so far, which is nothing at first. */
type Add = (sum: unknown, value: unknown) => unknown;
interface Adding {
  add: Add;
  end?: (sum: unknown) => unknown;
}

/** Records that are equal count as one key, so they are compared as texts. */
const comparable = (value: unknown): unknown =>
  typeof value === 'object' && value !== null ? countMade(JSON.stringify(value)) : value;

const adding = <Sum>(start: () => Sum, add: (sum: Sum, value: unknown) => Sum, end = (sum: Sum): unknown => sum): Adding => ({
  add: (sum, value) => add(sum === undefined ? start() : (sum as Sum), value),
  end: (sum) => end(sum === undefined ? start() : (sum as Sum)),
});
const extreme = (operator: string): Adding => ({ add: (best, value) => OPERATORS[operator]!([best, value], true) });
const push = (all: unknown[], value: unknown): unknown[] => {
  all.push(countMade(value));
  return all;
};

/** How the values of a group become one value. As they come they are added up, since a year's would not fit into the memory. */
const SUMS: Record<string, Adding> = {
  $sum: adding(() => 0, (sum, value) => (typeof value === 'number' ? sum + value : sum)), // prettier-ignore
  $avg: adding(
    () => ({ sum: 0, count: 0 }),
    ({ sum, count }, value) => (typeof value === 'number' ? { sum: sum + value, count: count + 1 } : { sum, count }),
    ({ sum, count }) => (count ? sum / count : null),
  ),
  $first: { add: (first, value) => (first === undefined ? (value ?? null) : first) },
  $last: { add: (_, value) => value ?? null },
  $count: adding(() => 0, (count) => count + 1), // prettier-ignore
  $mergeObjects: adding<Row>(() => ({}), (all, value) => (isObject(value) ? Object.assign(all, countMade(value)) : all)), // prettier-ignore
  $max: extreme('$max'),
  $min: extreme('$min'),
  /** Rows without the value add nothing to the list. */
  $push: adding<unknown[]>(() => [], (all, value) => (value === undefined ? all : push(all, value))), // prettier-ignore
  $addToSet: adding(
    () => new Map<unknown, unknown>(),
    (all, value) => (value === undefined ? all : all.set(comparable(value), countMade(value))),
    (all) => [...all.values()],
  ),
};

interface Sum extends Adding {
  name: string;
  /** The value that a row brings to the sum; worked out as soon as the row comes. */
  valueOf: ValueOf;
}

interface Group {
  key: unknown;
  /** What each sum has so far. */
  sums: unknown[];
}

/** Takes rows, some at a time, and answers a row for each group in the end. */
export interface Grouping {
  take(rows: readonly Row[]): Work<unknown>;
  end(): Work<Row[]>;
}

export function groupingBy({ _id, ...given }: Row, options: Options, budget: Budget): Grouping {
  if (_id === undefined) throw invalid('"$group" needs an "_id"');
  const keyOf = compile(_id, options);
  const sums = Object.entries(given).map(([name, sum]) => sumFor(name, sum, options));
  const groups = new Map<unknown, Group>();
  const takeBit = (bit: readonly Row[]): [] => {
    const read = bit.map((row) => ({ key: keyOf(row) ?? null, values: sums.map(({ valueOf }) => valueOf(row)) }));
    for (const { key, values } of read) {
      const compared = comparable(key);
      const known = groups.get(compared) ?? { key, sums: [] };
      for (const [at, value] of values.entries()) known.sums[at] = sums[at]!.add(known.sums[at], value);
      groups.set(compared, known);
    }
    return [];
  };
  const rowOf = (group: Group): Row => ({
    _id: group.key,
    ...Object.fromEntries(sums.map(({ name, end }, at) => [name, end ? end(group.sums[at]) : group.sums[at]])),
  });
  return {
    take: (rows) => inBits(rows, budget, takeBit),
    end: () => inBits([...groups.values()], budget, (bit) => bit.map(rowOf)),
  };
}

function sumFor(name: string, given: unknown, options: Options): Sum {
  const [operator = ''] = isObject(given) ? Object.keys(given) : [];
  const operand = isObject(given) ? given[operator] : undefined;
  if (!Object.hasOwn(SUMS, operator)) throw invalid(`There is no sum "${operator}"`);
  return { name, valueOf: compile(operand, options), ...SUMS[operator]! };
}

/** Puts records into groups by a key, and adds up or gathers their values in each group. */
import { evalExpr } from 'mingo/core';
import { invalid } from '../http/errors';
import type { Work } from '../work/turns';
import type { Budget } from './budget';
import { compile, type ValueOf } from './compile';
import { OPERATORS } from './expressions';
import { inBits } from './in-bits';
import type { Options, Row } from './library';
import { isObject } from './paths';

const present = (values: unknown[]): unknown[] => values.filter((value) => value !== undefined);

/** How the values of a group become one value. */
const SUMS: Record<string, (values: unknown[]) => unknown> = {
  $sum: (values) => values.reduce<number>((sum, value) => (typeof value === 'number' ? sum + value : sum), 0),
  $first: (values) => values[0] ?? null,
  $max: OPERATORS['$max'] as (values: unknown[]) => unknown,
  $min: OPERATORS['$min'] as (values: unknown[]) => unknown,
  /** Rows without the value add nothing to the list. */
  $push: present,
  $addToSet: (values) => [...new Map(present(values).map((value) => [comparable(value), value])).values()],
};

/** Records that are equal count as one key, so they are compared as texts. */
const comparable = (value: unknown): unknown => (typeof value === 'object' && value !== null ? JSON.stringify(value) : value);

interface Sum {
  name: string;
  /** The value that a row brings to the sum; worked out as soon as the row comes. */
  valueOf: ValueOf;
  sum: (values: unknown[]) => unknown;
}

interface Group {
  key: unknown;
  /** For each sum, the values that the rows of the group have brought. */
  values: unknown[][];
}

export function* group(rows: readonly Row[], { _id, ...given }: Row, options: Options, budget: Budget): Work<Row[]> {
  if (_id === undefined) throw invalid('"$group" needs an "_id"');
  const keyOf = compile(_id, options);
  const sums = Object.entries(given).map(([name, sum]) => sumFor(name, sum, options));
  const groups = new Map<unknown, Group>();
  yield* inBits(rows, budget, (bit) => {
    const read = bit.map((row) => ({ key: keyOf(row) ?? null, values: sums.map(({ valueOf }) => valueOf(row)) }));
    for (const { key, values } of read) {
      const compared = comparable(key);
      const known = groups.get(compared) ?? { key, values: sums.map(() => []) };
      for (const [at, value] of values.entries()) known.values[at]!.push(value);
      groups.set(compared, known);
    }
    return [];
  });
  return yield* inBits([...groups.values()], budget, (bit) =>
    bit.map(({ key, values }) => ({
      _id: key,
      ...Object.fromEntries(sums.map(({ name, sum }, at) => [name, sum(values[at]!)])),
    })),
  );
}

function sumFor(name: string, given: unknown, options: Options): Sum {
  const [operator = ''] = isObject(given) ? Object.keys(given) : [];
  const operand = isObject(given) ? given[operator] : undefined;
  if (Object.hasOwn(SUMS, operator)) return { name, valueOf: compile(operand, options), sum: SUMS[operator]! };
  // Some sums take several values of each row: these are worked out at the end.
  if (isObject(operand) && !Object.keys(operand)[0]?.startsWith('$'))
    return { name, valueOf: (row) => row, sum: (members) => evalExpr(members, given, options) };
  const ofValues = { [operator]: '$value' };
  return {
    name,
    valueOf: compile(operand, options),
    sum: (values) => evalExpr(values.map((value) => ({ value })), ofValues, options), // prettier-ignore
  };
}

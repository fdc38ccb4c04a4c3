/** Groups of records by a key, with what is added up or gathered of each. */
import { evalExpr } from 'mingo/core';
import { Lazy } from 'mingo/lazy';
import { invalid } from '../errors';
import { compile } from './compile';
import { OPERATORS } from './expressions';
import type { Options, Row, Stage } from './library';
import { isObject } from './paths';

const present = (values: unknown[]): unknown[] => values.filter((value) => value !== undefined);

/** What becomes of the values of a group. */
const SUMS: Record<string, (values: unknown[]) => unknown> = {
  $sum: (values) => values.reduce<number>((sum, value) => (typeof value === 'number' ? sum + value : sum), 0),
  $first: (values) => values[0] ?? null,
  $max: OPERATORS['$max'] as (values: unknown[]) => unknown,
  $min: OPERATORS['$min'] as (values: unknown[]) => unknown,
  /** Rows that lack the value have no entry in the list. */
  $push: present,
  $addToSet: (values) => [...new Map(present(values).map((value) => [comparable(value), value])).values()],
};

/** Equal records are one key. */
const comparable = (value: unknown): unknown => (typeof value === 'object' && value !== null ? JSON.stringify(value) : value);

export const group: Stage = (rows, { _id, ...sums }, options) => {
  if (_id === undefined) throw invalid('"$group" needs an "_id"');
  const keyOf = compile(_id, options);
  const fields = Object.entries(sums).map(([name, sum]) => [name, sumFor(sum, options)] as const);
  return rows.transform((all: Row[]) => {
    const groups = new Map<unknown, { key: unknown; members: Row[] }>();
    for (const row of all) {
      const key = keyOf(row) ?? null;
      const known = groups.get(comparable(key));
      if (known) known.members.push(row);
      else groups.set(comparable(key), { key, members: [row] });
    }
    return Lazy([...groups.values()]).map(({ key, members }: { key: unknown; members: Row[] }) => ({
      _id: key,
      ...Object.fromEntries(fields.map(([name, sum]) => [name, sum(members)])),
    }));
  });
};

function sumFor(sum: unknown, options: Options): (members: Row[]) => unknown {
  const [name = ''] = isObject(sum) ? Object.keys(sum) : [];
  if (!Object.hasOwn(SUMS, name)) return (members) => evalExpr(members, sum, options);
  const valueOf = compile((sum as Row)[name], options);
  return (members) => SUMS[name]!(members.map(valueOf));
}

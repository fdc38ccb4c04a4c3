/**
 * Stages that are written here, row by row. The aggregation library lacks some; others change the records that they are given, which are
 * the stored ones. Ours never do.
 */
import type { EntityBase } from '@contract/wire';
import { Lazy } from 'mingo/lazy';
import { invalid } from '../http/errors';
import { countMade, mayRest } from './budget';
import { compile, type ValueOf } from './compile';
import { fieldPicker } from './fields';
import { fitTest, type Row, type Stage } from './library';
import { isObject, reader, splitPath, withoutValue, withValue } from './paths';

const addFields: Stage = (fields, options) => {
  const added = Object.entries(fields).map(([path, expression]) => [path, compile(expression, options)] as const);
  return (rows) =>
    rows.map((row: Row) => added.reduce((changed, [path, valueOf]) => withValue(changed, path, valueOf(row)), row));
};

const unwind: Stage = (expression: string | Row) => {
  const {
    path,
    includeArrayIndex: indexPath,
    preserveNullAndEmptyArrays: keepsEmpty,
  }: Row = typeof expression === 'string' ? { path: expression } : expression;
  if (typeof path !== 'string' || !path.startsWith('$')) throw invalid('"$unwind" takes a path, such as "$tags"');
  const field = path.slice(1);
  const read = reader(field);
  const numbered = (row: Row, index: number | null) => (typeof indexPath === 'string' ? withValue(row, indexPath, index) : row);
  return (rows) => {
    let [row, list, at]: [Row, unknown[], number] = [{}, [], 0];
    // One row after the other, so that rows which the next stages leave out are never kept. The work may rest between any two of them.
    const next = (): { value?: unknown; done: boolean } => {
      while (at >= list.length) {
        const { value, done } = rows.next() as { value: Row; done: boolean };
        if (done) return { done };
        [row, list, at] = [value, [], 0];
        const found = read(row);
        if (Array.isArray(found)) list = countMade(found as unknown[]);
        else if (found !== null && found !== undefined) return { value: numbered(row, null), done };
        if (!list.length && keepsEmpty === true) return { value: numbered(withoutValue(row, field), null), done };
      }
      mayRest();
      return { value: numbered(withValue(row, field, list[at]), at++), done: false };
    };
    return Lazy(next);
  };
};

const isLeftOut = (value: unknown) => value === 0 || value === false;
const isKept = (value: unknown) => value === true || (typeof value === 'number' && value !== 0);

/** Leaves fields out, or makes rows of the fields that are named, as they are or computed. */
const project: Stage = (fields, options) => {
  const parts = projectedFields(fields);
  const leftOut = parts.flatMap(([path, value]) => (isLeftOut(value) ? path : []));
  if (leftOut.length && leftOut.length === parts.length)
    return (rows) => rows.map((row: Row) => leftOut.reduce((rest, path) => without(rest, splitPath(path)) as Row, row));
  if (leftOut.some((path) => path !== '_id')) throw invalid('"$project" either names fields or leaves them out');
  const chosen = new Map<string, ValueOf>(leftOut.length ? [] : [['_id', compile('$_id', options)]]);
  const inside: [path: string, valueOf: ValueOf][] = [];
  const pick = fieldPicker(parts.flatMap(([path, value]) => (path.includes('.') && isKept(value) ? path : [])));
  for (const [path, value] of parts) {
    const [name = '', ...below] = splitPath(path);
    if (isLeftOut(value)) continue;
    else if (!below.length) chosen.set(name, compile(isKept(value) ? `$${name}` : value, options));
    else if (isKept(value)) chosen.set(name, (row) => pick(row as EntityBase)[name]);
    else inside.push([path, compile(value, options)]);
  }
  const projected = (row: Row): Row => {
    const made: Row = {};
    for (const [name, valueOf] of chosen) {
      const value = valueOf(row);
      if (value !== undefined) made[name] = value;
    }
    return inside.reduce((whole, [path, valueOf]) => withValue(whole, path, valueOf(row)), made);
  };
  return (rows) => rows.map(projected);
};

const match: Stage = (conditions, options) => {
  const fits = fitTest(conditions, options);
  return (rows) => rows.filter(fits);
};

const replaceRoot: Stage = ({ newRoot }, options) => {
  const valueOf = compile(newRoot, options);
  return (rows) =>
    rows.map((row: Row) => {
      const root = valueOf(row);
      if (!isObject(root)) throw invalid('"$replaceRoot" takes a record');
      return root;
    });
};

/** `{user: {name: 1}}` means the field "user.name"; a record of expressions counts as one value. */
const projectedFields = (fields: Row): [path: string, value: unknown][] =>
  Object.entries(fields).flatMap(([name, value]) =>
    choosesInside(value)
      ? projectedFields(value).map(([path, part]): [string, unknown] => [`${name}.${path}`, part])
      : [[name, value]],
  );

const choosesInside = (value: unknown): value is Row =>
  isObject(value) &&
  Object.entries(value).some(([name, part]) => !name.startsWith('$') && (isLeftOut(part) || isKept(part) || choosesInside(part)));

/** The value without a field. In a list, each entry loses it. */
function without(value: unknown, [key = '', ...below]: string[]): unknown {
  if (Array.isArray(value)) return value.map((entry) => without(entry, [key, ...below]));
  if (!isObject(value) || !Object.hasOwn(value, key)) return value;
  return withValue(value, key, below.length ? without(value[key], below) : undefined);
}

/** Stages that take one row after the other, and need no others for it. */
export const ROW_BY_ROW: Record<string, Stage> = {
  $addFields: addFields,
  $match: match,
  $project: project,
  $replaceRoot: replaceRoot,
  $unwind: unwind,
};

/**
 * Stages of our own, row by row. The aggregation library lacks some, and others change the records that they are given: ours
 * never do, since those are the stored ones.
 */
import { Lazy } from 'mingo/lazy';
import { invalid } from '../errors';
import { metered } from './budget';
import { compile } from './compile';
import { libraryProjections, libraryStages, type Row, type Stage } from './library';
import { isObject, reader, withoutValue, withValue } from './paths';

const addFields: Stage = (rows, fields, options) => {
  const added = Object.entries(fields).map(([path, expression]) => [path, compile(expression, options)] as const);
  return rows.map((row: Row) => added.reduce((changed, [path, valueOf]) => withValue(changed, path, valueOf(row)), row));
};

const unwind: Stage = (rows, expression: string | Row) => {
  const {
    path,
    includeArrayIndex: indexPath,
    preserveNullAndEmptyArrays: keepsEmpty,
  }: Row = typeof expression === 'string' ? { path: expression } : expression;
  if (typeof path !== 'string' || !path.startsWith('$')) throw invalid('"$unwind" takes a path, such as "$tags"');
  const field = path.slice(1);
  const read = reader(field);
  const numbered = (row: Row, index: number | null) => (typeof indexPath === 'string' ? withValue(row, indexPath, index) : row);
  /** Row by row, so that what the next stages leave out is never kept. */
  function* unwound(): Generator<Row> {
    for (const row of rows as Iterable<Row>) {
      const value = read(row);
      const isList = Array.isArray(value);
      if (isList) metered(value);
      if (isList && value.length) for (const [at, entry] of value.entries()) yield numbered(withValue(row, field, entry), at);
      else if (!isList && value !== null && value !== undefined) yield numbered(row, null);
      else if (keepsEmpty === true) yield numbered(withoutValue(row, field), null);
    }
  }
  return Lazy(unwound());
};

const project: Stage = (rows, fields, options) => {
  if (Object.entries(fields).every(isWhole)) {
    const chosen = Object.entries({ _id: 1, ...fields }).map(
      ([name, value]) => [name, compile(typeof value === 'number' || value === true ? `$${name}` : value, options)] as const,
    );
    return rows.map((row: Row) => {
      const projected: Row = {};
      for (const [name, valueOf] of chosen) {
        const value = valueOf(row);
        if (value !== undefined) projected[name] = value;
      }
      return projected;
    });
  }
  const removesInside = Object.entries(fields).some(([path, value]) => path.includes('.') && (value === 0 || value === false));
  return libraryStages.$project(removesInside ? rows.map((row: Row) => structuredClone(row)) : rows, fields, options);
};

/** A field as it is, or one that is computed. The library knows how to leave some out, and to choose inside of others. */
function isWhole([name, value]: [string, unknown]): boolean {
  if (name.includes('.')) return false;
  if (!isObject(value)) return Boolean(value) && !Array.isArray(value);
  return Object.entries(value).every(([member, part]) =>
    member.startsWith('$')
      ? !Object.hasOwn(libraryProjections, member)
      : typeof part === 'string' || (isObject(part) && isWhole([member, part])),
  );
}

/** These make or leave out one row after the other. */
export const ROW_BY_ROW: Record<string, Stage> = {
  $addFields: addFields,
  $match: libraryStages.$match,
  $project: project,
  $replaceRoot: libraryStages.$replaceRoot as Stage,
  $unwind: unwind,
};

/**
 * Pipeline stages of our own. The aggregation library lacks some, and others change the records that they are given:
 * ours never do, since those are the stored ones.
 */
import { Lazy } from 'mingo/lazy';
import { invalid } from '../errors';
import { compile } from './compile';
import { group } from './group';
import { libraryProjections, libraryStages, type Row, type Stage } from './library';
import { planLookup } from './lookup-plan';
import { isObject, reader, withoutValue, withValue } from './paths';
import { metresBetween, positionOf } from './places';

const addFields: Stage = (rows, fields, options) => {
  const added = Object.entries(fields).map(([path, expression]) => [path, compile(expression, options)] as const);
  return rows.map((row: Row) => added.reduce((changed, [path, valueOf]) => withValue(changed, path, valueOf(row)), row));
};

/** Unwinding one collection for each record of another would fill the memory. */
const MOST_ROWS = 2_000_000;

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
    let total = 0;
    for (const row of rows as Iterable<Row>) {
      const value = read(row);
      const isList = Array.isArray(value);
      total += isList ? value.length : 1;
      if (total > MOST_ROWS) throw invalid(`"$unwind" makes more than ${MOST_ROWS} rows`);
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

/** Looking at a whole collection for each record of another would take minutes. */
const MOST_LOOKS = 50_000_000;
const FOUND = 'found';

const lookup: Stage = (rows, expression, options) => {
  const { from, as } = expression;
  if (typeof from !== 'string' || typeof as !== 'string') throw invalid('"$lookup" needs "from" and "as"');
  return rows.transform((all: Row[]) => {
    const { candidatesOf, pipeline } = planLookup(expression, all, options);
    let looks = 0;
    return Lazy(all).map((row: Row) => {
      const candidates = candidatesOf(row);
      looks += candidates.length;
      if (looks > MOST_LOOKS) throw invalid(`"$lookup" in "${from}" looks at too many records`);
      if (!pipeline.length || !candidates.length) return withValue(row, as, candidates);
      const inner = { from: candidates, let: expression['let'], pipeline, as: FOUND };
      return withValue(row, as, (libraryStages.$lookup(Lazy([row]), inner, options).next().value as Row)[FOUND]);
    });
  });
};

const geoNear: Stage = (rows, expression: Row, options) => {
  const { near, key = '_geoloc', distanceField, maxDistance = Infinity, limit, query } = expression;
  const position = positionOf(near);
  if (!position || typeof distanceField !== 'string') throw invalid('"$geoNear" needs "near" and "distanceField"');
  const read = reader(String(key));
  return (isObject(query) ? libraryStages.$match(rows, query, options) : rows).transform((all: Row[]) =>
    Lazy(
      all
        .flatMap((row) => {
          const place = positionOf(read(row));
          const distance = place ? metresBetween(place, position) : Infinity;
          return place && distance <= Number(maxDistance) ? [{ row, distance }] : [];
        })
        .sort((a, b) => a.distance - b.distance)
        .slice(0, typeof limit === 'number' ? limit : undefined)
        .map(({ row, distance }) => withValue(row, distanceField, distance)),
    ),
  );
};

/** No rows have no count. */
const count: Stage = (rows, name, options) =>
  rows.transform((all: Row[]) => (all.length ? libraryStages.$count(Lazy(all), name, options) : Lazy([])));

/** The stages that clients use; there are no others. */
export const STAGES: Record<string, Stage> = {
  $addFields: addFields,
  $count: count,
  $geoNear: geoNear,
  $group: group,
  $limit: libraryStages.$limit,
  $lookup: lookup,
  $match: libraryStages.$match,
  $project: project,
  $replaceRoot: libraryStages.$replaceRoot,
  $skip: libraryStages.$skip,
  $sort: libraryStages.$sort,
  $unwind: unwind,
};

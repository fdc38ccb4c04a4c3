/** The stages that need all rows before they can answer the first one. */
import { invalid } from '../http/errors';
import type { Work } from '../work/turns';
import { type Budget, during } from './budget';
import { compile } from './compile';
import { groupingBy } from './group';
import { inBits } from './in-bits';
import { fitTest, type Options, type Row } from './library';
import { planLookup } from './lookup-plan';
import { inOrder } from './order';
import { isObject, reader, withValue } from './paths';
import { metresBetween, positionOf } from './places';
import { compareForOrder, compareKinds } from './values';
import type { Taker } from '@helpers/taker';

/** Runs the pipeline within a lookup. */
type Run = (rows: readonly Row[], pipeline: readonly Row[], options: Options, budget: Budget) => Work<readonly Row[]>;
/**
 * A stage answers either with a finished list or with a generator that pauses for other work, so
 * the caller must cope with both. `run` comes in as an argument, and of the stages here only
 * `lookup` takes it.
 */
type WholeStage = Taker<
  [rows: readonly Row[], expression: unknown, options: Options, budget: Budget, run: Run],
  readonly Row[] | Work<readonly Row[]>
>;

/**
 * Works in two passes: it first finds the candidates of every row, then joins them. The total is
 * therefore known to the budget before any inner pipeline starts.
 */
function* lookup(rows: readonly Row[], expression: Row, options: Options, budget: Budget, run: Run): Work<Row[]> {
  const { from, as, let: given = {} } = expression;
  if (typeof from !== 'string' || typeof as !== 'string') throw invalid('"$lookup" needs "from" and "as"');
  const { candidatesOf, pipeline } = yield* planLookup(expression, rows, options, budget);
  const candidates = yield* inBits(rows, budget, (bit) => bit.map((row) => ({ row, found: candidatesOf(row) })));
  const looks = candidates.reduce((sum, { found }) => sum + found.length, 0);
  // Rows with 2, 0 and 5 candidates count as 7 looks.
  budget.countLookups(looks, pipeline.length > 0);
  const join = (row: Row, found: readonly Row[]): Row => {
    const joined = withValue(row, as, found);
    budget.countJoined(joined);
    return joined;
  };
  // Without a pipeline, the found rows are attached as they are, and `let` is not compiled here.
  if (!pipeline.length) return yield* inBits(candidates, budget, (bit) => bit.map(({ row, found }) => join(row, found)));
  const variablesOf = compile(given, options);
  const joined: Row[] = [];
  for (const { row, found } of candidates) {
    // Variables from an outer lookup stay visible, but one of the same name in `let` wins because
    // it is spread last. The object is new for each row, so no row sees the values of another.
    const variables = { ...options.variables, ...(during(budget, () => variablesOf(row)) as Row) };
    // A row without candidates still comes out, with an empty list, and its pipeline is not run.
    joined.push(join(row, found.length ? yield* run(found, pipeline, { ...options, variables }, budget) : []));
  }
  return joined;
}

function* geoNear(rows: readonly Row[], expression: Row, options: Options, budget: Budget): Work<Row[]> {
  const { near, key = '_geoloc', distanceField, maxDistance = Infinity, limit, query } = expression;
  const position = positionOf(near);
  if (!position || typeof distanceField !== 'string') throw invalid('"$geoNear" needs "near" and "distanceField"');
  const read = reader(String(key));
  const isWanted = isObject(query) ? during(budget, () => fitTest(query, options)) : () => true;
  const found = yield* inBits(rows, budget, (bit) => {
    return bit.filter(isWanted).flatMap((row) => {
      const place = positionOf(read(row));
      const distance = place ? metresBetween(place, position) : Infinity;
      // `place` has to be tested as well: without `maxDistance`, a row that has no position would
      // pass, as Infinity <= Infinity holds. A `maxDistance` that is no number becomes NaN and
      // lets no row through.
      return place && distance <= Number(maxDistance) ? [{ row, distance }] : [];
    });
  });
  // Sorting comes before cutting, so that `limit` keeps the nearest rows. A limit that is no
  // number is ignored.
  return found
    .sort((a, b) => a.distance - b.distance)
    .slice(0, typeof limit === 'number' ? limit : undefined)
    .map(({ row, distance }) => withValue(row, distanceField, distance));
}

function* sort(rows: readonly Row[], expression: Row): Work<Row[]> {
  const keys = Object.entries(isObject(expression) ? expression : {});
  // Anything but an object has become an empty list of keys and is refused here, too. The
  // directions are compared strictly, so the text "1" fails.
  if (!keys.length || !keys.every(([, direction]) => direction === 1 || direction === -1))
    throw invalid('"$sort" takes fields with 1 or -1');
  return yield* inOrder(
    rows,
    keys.map(([field, direction]) => ({ read: reader(field), direction: direction as 1 | -1 })),
    // Dates and ids, by which the longest lists are sorted, need no rules of a language.
    keys.every(([field]) => field.startsWith('_')) ? compareKinds : compareForOrder,
  );
}

function* group(rows: readonly Row[], expression: Row, options: Options, budget: Budget): Work<Row[]> {
  const groups = groupingBy(expression, options, budget);
  // `groups` holds the state between both calls: all rows must be taken before `end` gives the
  // results.
  yield* groups.take(rows);
  return yield* groups.end();
}

/** Without any rows there is no result, rather than a zero. */
function count(rows: readonly Row[], name: unknown): Row[] {
  if (typeof name !== 'string' || !name || /[.$]/.test(name)) throw invalid('"$count" takes the name of a field');
  return rows.length ? [{ [name]: rows.length }] : [];
}

const numberOf = (value: unknown, name: string): number => {
  // Written as a negation so that NaN is refused, too. A negative number would make `slice` count
  // from the end of the list. Fractions pass, and `slice` cuts them: 2.5 works like 2.
  if (typeof value !== 'number' || !(value >= 0)) throw invalid(`"${name}" takes a number`);
  return value;
};

export const WHOLE: Record<string, WholeStage> = {
  $count: count,
  $geoNear: geoNear,
  $group: group,
  $limit: (rows, most) => rows.slice(0, numberOf(most, '$limit')),
  $lookup: lookup,
  $skip: (rows, first) => rows.slice(numberOf(first, '$skip')),
  $sort: sort,
};

/** Stands in for the service that counts what a tenant has defined: five measures of its missions, by four dimensions. */
import { outsideRoutes } from '@contract/routes';
import type { CubeAnnotation } from '@contract/outside';
import type { EntityBase } from '@contract/wire';
import type { BackendModule, Call, SmallName } from '../../backend';
import { invalid } from '../../http/errors';
import { isObject } from '../../query/paths';
import { reading } from '../../records/matches';
import { inTurns } from '../../work/turns';

/** What is added up of the missions of a group. */
interface Sum {
  count: number;
  finished: number;
  validated: number;
  /**
   * Missions that carry a numeric score. The average divides by this and not by `count`, so
   * missions without a score do not lower it.
   */
  scores: number;
  score: number;
}
interface Measure {
  title: string;
  /**
   * Gives null where there is nothing to divide by.
   */
  of(sum: Sum): number | null;
}
interface Dimension {
  title: string;
  /**
   * The mission's field to group by. With a `collection`, it holds the id of a record there;
   * without one, its value is shown as it is.
   */
  ref: string;
  /** The collection in which the name of the dimension stands, where the mission does not say it itself, and its field there. */
  collection?: SmallName;
  /**
   * When this is absent, `load` reads `title`.
   */
  name?: string;
}

const MEASURES: Record<string, Measure> = {
  'Missions.count': { title: 'Missions', of: ({ count }) => count },
  'Missions.finished': { title: 'Finished missions', of: ({ finished }) => finished },
  'Missions.progress': {
    title: 'Finished in per cent',
    // Keeps one decimal: 1 finished of 3 gives 333 after rounding, then 33.3.
    of: ({ finished, count }) => (count ? Math.round((1000 * finished) / count) / 10 : null),
  },
  'Missions.validated': { title: 'Validated missions', of: ({ validated }) => validated },
  'Missions.score': { title: 'Average score', of: ({ score, scores }) => (scores ? Math.round(score / scores) : null) },
};
const DIMENSIONS: Record<string, Dimension> = {
  'Missions.campaign': { title: 'Campaign', ref: 'descriptionRef', collection: 'missiondescriptions' },
  'Missions.store': { title: 'Store', ref: 'locationRef', collection: 'locations' },
  'Missions.storeType': { title: 'Kind of store', ref: 'locationTypeRef', collection: 'locationtypes', name: 'name' },
  'Missions.status': { title: 'State', ref: 'status' },
};

const annotated = (members: Record<string, { title: string }>, type: string): CubeAnnotation[] =>
  Object.entries(members).map(([name, { title }]) => ({ name, title, shortTitle: title, type }));

/**
 * Keeps the order of the names asked for. Only a table's own keys count, so a name like
 * "constructor" is refused and not found on the prototype.
 */
function chosenFrom<Member>(table: Record<string, Member>, names: unknown): [string, Member][] {
  if (names === undefined) return [];
  if (!Array.isArray(names)) throw invalid('A list of names is expected');
  return names.map((name: unknown) => {
    const member = typeof name === 'string' && Object.hasOwn(table, name) ? table[name] : undefined;
    if (!member) throw invalid(`There is no "${String(name)}"`);
    return [name as string, member];
  });
}

const COUNTED = { isUncounted: { neq: true } };

/**
 * Reads the names first, then adds up the missions group by group, and makes rows last. Without
 * dimensions, all missions share the key `[]` and give one row; without missions there are no
 * rows.
 */
async function load({ backend, caller, query: { query: text } }: Call) {
  const asked = parsed(text);
  const [measures, dimensions] = [chosenFrom(MEASURES, asked['measures']), chosenFrom(DIMENSIONS, asked['dimensions'])];
  // One map holds the names for all chosen dimensions, by record id, so that each mission needs
  // only a lookup.
  const names = new Map(
    dimensions.flatMap(([, { collection, name = 'title' }]) =>
      collection
        ? backend.records
            .find(caller, collection, { where: {}, fields: [name], include: [], limit: 0 })
            .map((record) => [record._id, record[name]])
        : [],
    ),
  );
  const groups = new Map<string, { values: unknown[]; sum: Sum }>();
  const add = (mission: EntityBase): void => {
    // A missing value, or a reference whose record or name is not found, becomes null, so such
    // missions form a group together.
    const values = dimensions.map(([, { ref, collection }]) => {
      const value = mission[ref];
      return (collection ? names.get(String(value)) : value) ?? null;
    });
    // The key is made of names, not ids: two stores both titled "Centre" end up in one row.
    const key = JSON.stringify(values);
    const { sum } = groups.get(key) ?? { sum: { count: 0, finished: 0, validated: 0, scores: 0, score: 0 } };
    groups.set(key, { values, sum });
    const { status, validated, score } = mission;
    sum.count++;
    if (status === 'finished') sum.finished++;
    if (validated === true) sum.validated++;
    // This must stay behind the counts above, as a mission without a score still belongs in them.
    if (!isObject(score) || typeof score['value'] !== 'number') return;
    sum.scores++;
    sum.score += score['value'];
  };
  // The rows below need complete sums, so this has to end first.
  await inTurns(reading([backend.database, caller, 'missions', { where: COUNTED }], (some) => some.forEach(add)));
  const rows = [...groups.values()].map((group) => ({
    ...Object.fromEntries(dimensions.map(([name], at) => [name, group.values[at]])),
    ...Object.fromEntries(measures.map(([name, { of }]) => [name, of(group.sum)])),
  })) as Record<string, unknown>[];
  const [first] = measures;
  // The largest value of the first measure comes first; a null sorts like 0.
  if (first) rows.sort((one, other) => Number(other[first[0]]) - Number(one[first[0]]));
  const annotationOf = (chosen: [string, { title: string }][], type: string) =>
    Object.fromEntries(annotated(Object.fromEntries(chosen), type).map((member) => [member.name, member]));
  const queryType = 'regularQuery';
  // The later fields replace those of the question: time dimensions and filters are not applied
  // here, and come back empty.
  const query = { ...asked, queryType, dimensions: dimensions.map(([name]) => name), timeDimensions: [], filters: [] };
  const result = {
    query,
    data: rows,
    annotation: {
      measures: annotationOf(measures, 'number'),
      dimensions: annotationOf(dimensions, 'string'),
      segments: {},
      timeDimensions: {},
    },
  };
  return { queryType, pivotQuery: query, results: [result] };
}

function parsed(text = '{}'): Record<string, unknown> {
  try {
    const query: unknown = JSON.parse(text);
    if (isObject(query)) return query;
  } catch {
    // The refusal below says what is wrong.
  }
  // Reached by broken JSON and also by valid JSON that is no object, such as `3`.
  throw invalid('This is no query');
}

export const semanticLayerModule: BackendModule = {
  name: 'semantic layer',
  start({ serve }) {
    // Described from the same tables that `load` checks against, so every name offered here is
    // accepted there.
    serve(outsideRoutes.cubeMeta, () => ({
      cubes: [
        {
          name: 'Missions',
          title: 'Missions',
          segments: [],
          measures: annotated(MEASURES, 'number'),
          dimensions: annotated(DIMENSIONS, 'string'),
        },
      ],
    }));
    serve(outsideRoutes.cubeLoad, (_body, call) => load(call));
  },
};

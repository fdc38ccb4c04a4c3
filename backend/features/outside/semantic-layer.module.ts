/** Stands in for the service that counts what a tenant has defined: five measures of its missions, by four dimensions. */
import { outsideRoutes } from '@contract/routes';
import type { CubeAnnotation } from '@contract/outside';
import type { EntityBase } from '@contract/wire';
import type { BackendModule, Call } from '../../backend';
import { invalid } from '../../http/errors';
import { isObject } from '../../query/paths';

type Missions = readonly EntityBase[];
interface Measure {
  title: string;
  of(missions: Missions): number | null;
}
interface Dimension {
  title: string;
  ref: string;
  /** The collection in which the name of the dimension stands, where the mission does not say it itself, and its field there. */
  collection?: string;
  name?: string;
}

const shareOf = (part: number, whole: number): number | null => (whole ? Math.round((1000 * part) / whole) / 10 : null);
const having = (missions: Missions, field: string, value: unknown): number =>
  missions.filter((mission) => mission[field] === value).length;

const MEASURES: Record<string, Measure> = {
  'Missions.count': { title: 'Missions', of: ({ length }) => length },
  'Missions.finished': { title: 'Finished missions', of: (missions) => having(missions, 'status', 'finished') },
  'Missions.progress': {
    title: 'Finished in per cent',
    of: (missions) => shareOf(having(missions, 'status', 'finished'), missions.length),
  },
  'Missions.validated': { title: 'Validated missions', of: (missions) => having(missions, 'validated', true) },
  'Missions.score': {
    title: 'Average score',
    of(missions) {
      const scores = missions.flatMap(({ score }) =>
        isObject(score) && typeof score['value'] === 'number' ? score['value'] : [],
      );
      return scores.length ? Math.round(scores.reduce((sum, score) => sum + score, 0) / scores.length) : null;
    },
  },
};
const DIMENSIONS: Record<string, Dimension> = {
  'Missions.campaign': { title: 'Campaign', ref: 'descriptionRef', collection: 'missiondescriptions' },
  'Missions.store': { title: 'Store', ref: 'locationRef', collection: 'locations' },
  'Missions.storeType': { title: 'Kind of store', ref: 'locationTypeRef', collection: 'locationtypes', name: 'name' },
  'Missions.status': { title: 'State', ref: 'status' },
};

const annotated = (members: Record<string, { title: string }>, type: string): CubeAnnotation[] =>
  Object.entries(members).map(([name, { title }]) => ({ name, title, shortTitle: title, type }));

function chosenFrom<Member>(table: Record<string, Member>, names: unknown): [string, Member][] {
  if (names === undefined) return [];
  if (!Array.isArray(names)) throw invalid('A list of names is expected');
  return names.map((name: unknown) => {
    const member = typeof name === 'string' && Object.hasOwn(table, name) ? table[name] : undefined;
    if (!member) throw invalid(`There is no "${String(name)}"`);
    return [name as string, member];
  });
}

async function load({ backend, caller, query: { query: text } }: Call) {
  const asked = parsed(text);
  const [measures, dimensions] = [chosenFrom(MEASURES, asked['measures']), chosenFrom(DIMENSIONS, asked['dimensions'])];
  const fields = ['status', 'validated', 'score', ...dimensions.map(([, { ref }]) => ref)];
  const missions = await backend.records.findInTurns(caller, 'missions', { where: {}, fields, include: [], limit: 0 });
  const names = new Map(
    dimensions.flatMap(([, { collection, name = 'title' }]) =>
      collection
        ? backend.records
            .find(caller, collection, { where: {}, fields: [name], include: [], limit: 0 })
            .map((record) => [record._id, record[name]])
        : [],
    ),
  );
  const groups = new Map<string, { values: unknown[]; missions: EntityBase[] }>();
  for (const mission of missions) {
    const values = dimensions.map(([, { ref, collection }]) => {
      const value = mission[ref];
      return (collection ? names.get(String(value)) : value) ?? null;
    });
    const key = JSON.stringify(values);
    const group = groups.get(key) ?? { values, missions: [] };
    group.missions.push(mission);
    groups.set(key, group);
  }
  const rows = [...groups.values()].map((group) => ({
    ...Object.fromEntries(dimensions.map(([name], at) => [name, group.values[at]])),
    ...Object.fromEntries(measures.map(([name, { of }]) => [name, of(group.missions)])),
  })) as Record<string, unknown>[];
  const [first] = measures;
  if (first) rows.sort((one, other) => Number(other[first[0]]) - Number(one[first[0]]));
  const annotationOf = (chosen: [string, { title: string }][], type: string) =>
    Object.fromEntries(annotated(Object.fromEntries(chosen), type).map((member) => [member.name, member]));
  const queryType = 'regularQuery';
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
  throw invalid('This is no query');
}

export const semanticLayerModule: BackendModule = {
  name: 'semantic layer',
  start({ serve }) {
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

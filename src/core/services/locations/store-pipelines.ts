/** The pipelines for lists of stores. The list asks for each page with its present filters, search and order. */
import type { PipelineStage } from '@contract/wire';
import type { SortModel } from '@core/data/broker-options';
import type { FilterField, Filters } from '@models';
import { exportFilterField } from '@models/filter-export';
import { pastVisits } from './past-visits';

export interface StoreViewer {
  userId: string | null;
  groups: readonly string[];
  role?: string;
  isAdmin: boolean;
}

export type StorePipeline = (
  skip: number,
  limit: number,
  sortModel?: SortModel | null,
  search?: string | null,
  filters?: Filters | null,
  queryBuilderFilters?: Filters | null,
) => PipelineStage[];

/** The farthest distance at which stores are listed, and the number of nearest ones. */
const FARTHEST_METRES = 400_000;
const NEAREST = 100;
const LAST_VISIT = 'lastVisit';
const AVAILABLE = 'availableMissions';

/**
 * Stores with their type, the nearest first. Users who visit stores also get their last visit and the number of open
 * missions there.
 */
export const storePipeline =
  (aroundFilters: Filters | null | undefined, viewer: () => StoreViewer): StorePipeline =>
  (skip, limit, sortModel, search, filters, queryBuilderFilters) => {
    const user = viewer();
    const sorts = sortsOf(sortModel);
    const place = aroundFilters?.[0]?.[0];
    const isByAvailable = sorts.length === 1 && sorts[0][0] === AVAILABLE;
    const isNear = !search && (!sorts.length || isByAvailable) && !filters?.[0]?.length && place?.field === '_geoloc';
    const visited = [...(filters ?? []), ...(queryBuilderFilters ?? [])].flat().filter(({ field }) => field === LAST_VISIT);
    const lastVisit = user.isAdmin ? [] : lastVisitOf(user);
    return [
      ...(isNear ? [nearest(place)] : []),
      // Filtering by the last visit needs the visits of all stores. Otherwise those of the page's stores are enough.
      ...(visited.length ? [...lastVisit, { $match: { $and: visited.map(matching) } }] : []),
      ...(isByAvailable ? [{ $sort: { distance: 1 } }] : []),
      ...paged(sorts, skip, limit),
      { $lookup: { from: 'locationtypes', localField: 'typeRef', foreignField: '_id', as: 'type' } },
      { $unwind: { path: '$type', preserveNullAndEmptyArrays: true } },
      ...(visited.length ? [] : lastVisit),
      ...(user.isAdmin ? [] : availableMissions(user)),
    ];
  };

/** What visitors of the public store locator get: only the given fields. */
export const publicStorePipeline =
  (fields: readonly string[], aroundFilters: Filters): StorePipeline =>
  (skip, limit, sortModel) => [
    nearest(aroundFilters[0][0]),
    { $project: Object.fromEntries(fields.map((name) => [name, 1])) },
    { $sort: { distance: 1 } },
    ...paged(sortsOf(sortModel), skip, limit),
  ];

type Sorts = [field: string, direction: 1 | -1][];

const sortsOf = (sortModel: SortModel | null | undefined): Sorts =>
  (sortModel ?? []).map((entry) => {
    const [field, direction = ''] = typeof entry === 'string' ? entry.split(' ') : [entry.colId, entry.sort];
    return [field, direction.toLowerCase() === 'asc' ? 1 : -1];
  });

const paged = (sorts: Sorts, skip: number, limit: number): PipelineStage[] => [
  ...(sorts.length ? [{ $sort: Object.fromEntries(sorts) }] : []),
  ...(skip > 0 ? [{ $skip: skip }] : []),
  ...(limit > 0 ? [{ $limit: limit }] : []),
];

/** The range of `nearest` is in kilometres, as `max` counts kilometres here. */
const nearest = ({ value, max }: FilterField): PipelineStage => ({
  $geoNear: {
    near: { type: 'Point', coordinates: value },
    maxDistance: Math.min(1000 * (max ?? Infinity), FARTHEST_METRES),
    key: '_geoloc',
    spherical: true,
    distanceField: 'distance',
    limit: NEAREST,
  },
});

const equals = (field: string, value: unknown) => ({ $eq: [`$${field}`, value] });
const isHere = equals('locationRef', '$$locationRef');

/** Adds a value from the missions of each store. It is missing in stores for which the pipeline finds none. */
const fromMissions = (name: string, value: string, pipeline: PipelineStage[]): PipelineStage[] => [
  { $lookup: { from: 'missions', let: { locationRef: '$_id' }, pipeline, as: name } },
  { $unwind: { path: `$${name}`, preserveNullAndEmptyArrays: true } },
  { $addFields: { [name]: `$${name}.${value}` } },
];

const lastVisitOf = ({ userId }: StoreViewer): PipelineStage[] =>
  fromMissions(LAST_VISIT, 'finishedDate', [
    { $match: { $expr: { $and: [isHere, equals('ownerRef', { $oid: userId }), equals('status', 'finished')] } } },
    pastVisits(),
    { $project: { finishedDate: 1 } },
    { $sort: { finishedDate: -1 } },
    { $limit: 1 },
  ]);

function availableMissions({ groups, role }: StoreViewer): PipelineStage[] {
  const isNot = (field: string, value: unknown) => ({ $ne: [`$${field}`, value] });
  return fromMissions(AVAILABLE, 'count', [
    {
      $match: {
        $expr: {
          $and: [
            isHere,
            equals('type', 'mission'),
            ...['booked', 'finished', 'archived'].map((status) => isNot('status', status)),
            ...(role ? [{ $in: [role, { $ifNull: ['$roles', [role]] }] }] : []),
          ],
        },
        // Missions can be read by their store and by head office: one group in common is enough.
        '_acl.groups.r': { $in: [...groups, 'admin'] },
      },
    },
    { $group: { _id: '$locationRef', count: { $sum: 1 } } },
  ]);
}

const OPERATORS: Record<string, string> = { inq: '$in', neq: '$ne', ne: '$ne' };

/** Converts a condition of the list for use in a pipeline. */
function matching(condition: FilterField): Record<string, unknown> {
  return inPipeline(exportFilterField({ ...condition }) as Record<string, unknown>);
}

function inPipeline(where: Record<string, unknown>): Record<string, unknown> {
  if (Array.isArray(where['and'])) return { $and: (where['and'] as Record<string, unknown>[]).map(inPipeline) };
  return Object.fromEntries(
    Object.entries(where).map(([field, test]) => {
      if (typeof test !== 'object' || test === null || test instanceof Date) return [field, test];
      const { between, ...others } = test as { between?: [unknown, unknown] };
      const range = between && { $gte: between[0], $lte: between[1] };
      return [field, { ...range, ...renamed(others) }];
    }),
  );
}

const renamed = (test: Record<string, unknown>): Record<string, unknown> =>
  Object.fromEntries(Object.entries(test).map(([name, value]) => [OPERATORS[name] ?? `$${name}`, value]));

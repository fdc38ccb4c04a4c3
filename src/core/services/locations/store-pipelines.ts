/** The pipelines behind lists of stores. The list asks for each page anew, with how it is narrowed at that moment. */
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

/** Nobody goes farther for a store, and the nearest of them are enough. */
const FARTHEST_METRES = 400_000;
const NEAREST = 100;
const LAST_VISIT = 'lastVisit';
const AVAILABLE = 'availableMissions';

/** Stores with their type, and for who visits them with the last visit and what is open there: the nearest first. */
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
      // Only a condition on the visits needs them of all stores; else those of the page are enough.
      ...(visited.length ? [...lastVisit, { $match: { $and: visited.map(matching) } }] : []),
      ...(isByAvailable ? [{ $sort: { distance: 1 } }] : []),
      ...paged(sorts, skip, limit),
      { $lookup: { from: 'locationtypes', localField: 'typeRef', foreignField: '_id', as: 'type' } },
      { $unwind: { path: '$type', preserveNullAndEmptyArrays: true } },
      ...(visited.length ? [] : lastVisit),
      ...(user.isAdmin ? [] : availableMissions(user)),
    ];
  };

/** What visitors of the public store locator see: the given fields. */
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

/** `max` counts kilometres here. */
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

/** Of the missions in the store that fit; the row has a value only where the pipeline gives one. */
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
        // A mission is read by its store and by head office: one group in common is enough.
        '_acl.groups.r': { $in: [...groups, 'admin'] },
      },
    },
    { $group: { _id: '$locationRef', count: { $sum: 1 } } },
  ]);
}

const OPERATORS: Record<string, string> = { inq: '$in', neq: '$ne', ne: '$ne' };

/** A condition of the list in the words of a pipeline. */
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

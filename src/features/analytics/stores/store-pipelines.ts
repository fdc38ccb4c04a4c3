/** Pipelines for lists of stores: sorted by one of their figures, or by their visits. Each page of a list is asked for separately. */
import type { EntityBase, PipelineStage } from '@contract/wire';
import { isPastVisit, pastVisits } from '@core/services/locations/past-visits';
import { currentTimeZone, parseDate } from '@helpers/dates';
import type { Location } from '@models/location.model';
import type { Mission } from '@models/mission.model';
import type { User } from '@models/user.model';

type ForPage = (skip: number, limit: number) => PipelineStage[];

const paged = (skip: number, limit: number): PipelineStage[] => [
  ...(skip > 0 ? [{ $skip: skip }] : []),
  ...(limit > 0 ? [{ $limit: limit }] : []),
];

/** Stores sorted by a figure, with the last visit of `visitorId`; administrators have none. With `top` there is only one page. */
export const rankedStores =
  (kpiKey: string, descending: boolean, top = 0, nonNullOnly = false, visitorId?: string | null): ForPage =>
  (skip, limit) => {
    const figure = `kpiData.${kpiKey}`;
    const value = `${figure}.value`;
    return [
      { $match: { [value]: nonNullOnly ? { $nin: [null] } : { $exists: true } } },
      // Stores with the same value need a fixed order, too: otherwise the next page could repeat some.
      { $sort: { [value]: descending ? -1 : 1, _id: 1 } },
      ...(top > 0 ? [{ $limit: top }] : paged(skip, limit)),
      { $addFields: { kpiDate: `$${figure}.reporting_date`, kpiValue: `$${value}` } },
      ...(visitorId ? ownLastVisit(visitorId) : []),
    ];
  };

const equals = (field: string, value: unknown) => ({ $eq: [`$${field}`, value] });

const ownLastVisit = (visitorId: string): PipelineStage[] => [
  {
    $lookup: {
      from: 'missions',
      let: { locationRef: '$_id' },
      as: 'lastVisit',
      pipeline: [
        {
          $match: {
            $expr: {
              $and: [
                equals('locationRef', '$$locationRef'),
                equals('ownerRef', { $oid: visitorId }),
                equals('status', 'finished'),
              ],
            },
          },
        },
        pastVisits(),
        { $project: { finishedDate: 1 } },
        { $sort: { finishedDate: -1 } },
        { $limit: 1 },
      ],
    },
  },
  { $unwind: { path: '$lastVisit', preserveNullAndEmptyArrays: true } },
  { $addFields: { lastVisit: '$lastVisit.finishedDate', missionId: '$lastVisit._id' } },
];

/** For the visits that a list selects: a row for each store with its last visit, or a row for each store and day. */
export const visitedStores =
  (lastVisitOnly: boolean): ForPage =>
  (skip, limit) => {
    const date = { $dateToString: { date: '$finishedDate', format: '%Y-%m-%d', timezone: currentTimeZone() } };
    const counted = { count: { $sum: 1 }, usersRef: { $addToSet: '$ownerRef' } };
    const [group, sort, storeId, lastVisit] = lastVisitOnly
      ? [{ _id: '$locationRef', lastVisit: { $max: '$finishedDate' }, ...counted }, 'lastVisit', '_id', '$lastVisit']
      : [{ _id: { locationRef: '$locationRef', date }, ...counted }, '_id.date', '_id.locationRef', '$_id.date'];
    return [
      pastVisits(),
      { $group: group },
      { $sort: { [sort]: -1, [storeId]: 1 } },
      { $lookup: { from: 'locations', localField: storeId, foreignField: '_id', as: 'location' } },
      { $unwind: { path: '$location' } },
      { $replaceRoot: { newRoot: { $mergeObjects: [{ lastVisit, count: '$count', usersRef: '$usersRef' }, '$location'] } } },
      ...paged(skip, limit),
      { $lookup: { from: 'user', localField: 'usersRef', foreignField: '_id', as: 'users' } },
    ];
  };

// The same from records on the device

type OfRows = (rows: EntityBase[]) => EntityBase[];
const pageOf = (rows: EntityBase[], skip: number, limit: number): EntityBase[] =>
  rows.slice(skip, limit > 0 ? skip + limit : undefined);

export const rankedOffline =
  (kpiKey: string, descending: boolean) =>
  (skip: number, limit: number): OfRows =>
  (stores) => {
    const ranked = stores.flatMap((store) => {
      const { value } = (store as Pick<Location, 'kpiData'>).kpiData?.[kpiKey] ?? {};
      return typeof value === 'number' ? [{ store, value: descending ? -value : value }] : [];
    });
    ranked.sort((one, other) => one.value - other.value || one.store._id.localeCompare(other.store._id));
    return pageOf(
      ranked.map(({ store }) => store),
      skip,
      limit,
    );
  };

/** A row for each store with its last visit and the visitor, as far as they are on the device. */
export const visitedOffline =
  (skip: number, limit: number): OfRows =>
  (missions) => {
    const visits = missions as (EntityBase &
      Pick<Mission, 'finishedDate' | 'location' | 'locationRef' | 'owner' | 'validated'>)[];
    const latest = visits
      .filter(isPastVisit)
      .sort((one, other) => (parseDate(other.finishedDate)?.getTime() ?? 0) - (parseDate(one.finishedDate)?.getTime() ?? 0));
    const stores = new Map<string, EntityBase & { users: User[] }>();
    for (const { location, locationRef: _id = '', finishedDate, owner } of latest) {
      const store = stores.get(_id) ?? { ...location, _id, lastVisit: finishedDate, users: [] };
      if (owner && !store.users.some((user) => user._id === owner._id)) store.users.push(owner);
      stores.set(_id, store);
    }
    return pageOf([...stores.values()], skip, limit);
  };

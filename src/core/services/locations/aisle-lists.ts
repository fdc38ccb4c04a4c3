/** The daily work in the aisles of a store: which missions count today, and how much of them is done. */
import type { EntityBase, PipelineStage } from '@contract/wire';
import { endOfUnit, startOfUnit } from '@helpers/dates';
import type { Filters } from '@models';
import { is } from '@models/filters';

export interface AisleRow extends EntityBase {
  title?: string;
  total: number;
  finished: number;
  booked: number;
  archived: number;
}

function today(): [start: string, end: string] {
  const now = new Date();
  return [startOfUnit(now, 'day') as Date, endOfUnit(now, 'day') as Date].map((date) => date.toISOString()) as [string, string];
}

/** Missions that are valid today and were not finished before today. */
export function aisleListFilter(aisleId: string): Filters {
  const [start, end] = today();
  const inAisle = is('aisleRef', 'eq', aisleId);
  const valid = [is('validFrom', 'exists', false), is('validFrom', 'lte', end)];
  const unfinished = [is('finishedDate', 'exists', false), is('finishedDate', 'gte', start)];
  return valid.flatMap((from) => unfinished.map((until) => [inAisle, from, until]));
}

export const aisleHistoryFilter = (aisleId: string): Filters => [
  [is('aisleRef', 'eq', aisleId), is('finishedDate', 'lt', today()[0])],
];

/** Aisles with missions for today, and how many of these are done. */
export function aislePipeline(skip: number, limit: number): PipelineStage[] {
  const [start, end] = today();
  const dateOf = (dateString: string) => ({ $dateFromString: { dateString } });
  const valid = [{ validFrom: { $exists: false } }, { $expr: { $lte: ['$validFrom', dateOf(end)] } }];
  const unfinished = [{ finishedDate: { $exists: false } }, { $expr: { $gte: ['$finishedDate', dateOf(start)] } }];
  const countOf = (status: string) => ({ $sum: { $cond: [{ $eq: ['$missions.status', status] }, 1, 0] } });
  return [
    {
      $lookup: {
        from: 'missions',
        let: { aisleRef: '$_id' },
        pipeline: [
          {
            $match: {
              $or: valid.flatMap((from) => unfinished.map((until) => ({ $and: [from, until] }))),
              // The same in plain words, so that the backend need not look at the work of former years.
              $and: [{ $or: [{ status: { $ne: 'finished' } }, { finishedDate: { $gte: start } }] }],
              $expr: { $eq: ['$aisleRef', '$$aisleRef'] },
            },
          },
        ],
        as: 'missions',
      },
    },
    { $unwind: { path: '$missions', preserveNullAndEmptyArrays: false } },
    {
      $group: {
        _id: { _id: '$_id', title: '$title' },
        total: { $sum: 1 },
        ...Object.fromEntries(['finished', 'booked', 'archived'].map((status) => [status, countOf(status)])),
      },
    },
    { $project: { _id: '$_id._id', title: '$_id.title', total: 1, finished: 1, booked: 1, archived: 1 } },
    { $sort: { title: 1 } },
    ...(skip > 0 ? [{ $skip: skip }] : []),
    ...(limit > 0 ? [{ $limit: limit }] : []),
  ];
}

/** The progress of all these aisles together, in per cent. */
export function aisleProgress(aisles: readonly Pick<AisleRow, 'total' | 'finished' | 'archived'>[]): number {
  const total = aisles.reduce((sum, aisle) => sum + aisle.total, 0);
  const done = aisles.reduce((sum, { finished, archived }) => sum + finished + archived, 0);
  return total ? (100 * done) / total : 100;
}

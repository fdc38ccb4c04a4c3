/** Tasks and their lists. A list has no record of its own: it consists of all tasks with the same tags. */
import { Injectable } from '@angular/core';
import type { EntityBase, PipelineStage } from '@contract/wire';
import type { DateInput } from '@helpers/dates';
import { type FilterField, type Filters, ModelRegistry } from '@models';
import { is } from '@models/filters';
import type { User } from '@models/user.model';
import { selectRecords } from '../data/offline/offline-evaluator';

export interface TaskListRow {
  /** The tags that the tasks of the list share. */
  _id: string[];
  total: number;
  done: number;
  users: User[];
  usersRef: string[];
}

@Injectable({ providedIn: 'root' })
export class MemosService {
  /** Tasks of lists. With `dates` those that are due in that period; with `fromDate` those due after the first date. */
  getMemoFilters(dates?: DateInput[] | null, userId?: string | null, notDone = false, fromDate = false): Filters {
    const due = is('duedate', fromDate ? 'gte' : 'between', dates);
    return [
      [
        ...[is('tags', 'exists', true), is('tags', 'neq', [])],
        ...(notDone ? [is('done', 'neq', true)] : []),
        ...(dates?.length ? [{ ...due, operator: { ...due.operator, interval: true } as FilterField['operator'] }] : []),
        ...(userId ? [is('usersRef', 'inq', [userId])] : []),
      ],
    ];
  }

  /** The lists of tasks, the latest change first. */
  getMemoAggregateOptions() {
    return (skip: number, limit: number): PipelineStage[] =>
      [
        {
          $group: {
            _id: '$tags',
            total: { $sum: 1 },
            done: { $sum: { $cond: [{ $eq: ['$done', true] }, 1, 0] } },
            usersRef: { $addToSet: '$usersRef' },
            _lmt: { $max: '$_lmt' },
          },
        },
        {
          $project: {
            _id: 1,
            done: 1,
            total: 1,
            _lmt: 1,
            usersRef: { $reduce: { input: '$usersRef', initialValue: [], in: { $concatArrays: ['$$value', '$$this'] } } },
          },
        },
        { $sort: { _lmt: -1 } },
        ...(skip > 0 ? [{ $skip: skip }] : []),
        ...(limit > 0 ? [{ $limit: limit }] : []),
        { $lookup: { from: 'user', localField: 'usersRef', foreignField: '_id', as: 'users' } },
      ] as PipelineStage[];
  }

  /** The same lists, made from the tasks on the device. */
  getMemoAggregateOptionsOffline() {
    return (_skip?: number, _limit?: number, _sorts?: unknown, search?: string | null) =>
      (memos: EntityBase[]): TaskListRow[] => {
        const lists = new Map<string, EntityBase[]>();
        const searchableFields = ModelRegistry.getModelByCollectionName('memos')?.searchableFields;
        for (const memo of selectRecords(memos, { search, searchableFields, sorts: [{ colId: '_lmt', sort: 'desc' }] })) {
          const name = JSON.stringify(memo['tags'] ?? null);
          const list = lists.get(name);
          if (list) list.push(memo);
          else lists.set(name, [memo]);
        }
        return [...lists.values()].map((list) => ({
          _id: list[0]['tags'] as string[],
          total: list.length,
          done: list.filter(({ done }) => done).length,
          users: withoutTwins(list.flatMap(({ users }) => (users as User[] | undefined) ?? [])),
          usersRef: [...new Set(list.flatMap(({ usersRef }) => (usersRef as string[] | undefined) ?? []))],
        }));
      };
  }

  /** The share of finished tasks on all lists, in per cent; undefined when there are no tasks. */
  getMemoProgress(lists: readonly Pick<TaskListRow, 'done' | 'total'>[]): number | undefined {
    const sumOf = (name: 'done' | 'total'): number => lists.reduce((sum, list) => sum + (list[name] || 0), 0);
    const total = sumOf('total');
    return total ? (100 * sumOf('done')) / total : undefined;
  }
}

/** Each person once. */
export const withoutTwins = (users: readonly (User | null | undefined)[]): User[] => [
  ...new Map(users.flatMap((user) => (user?._id ? [[user._id, user] as const] : []))).values(),
];

/** Which incentives stand first in a list, and what their rows say. */
import type { PipelineStage } from '@contract/wire';
import type { PagedResult } from '@core/data/broker-options';
import { IncentiveStatus } from '@helpers/incentive-types';
import { averageMilestoneResult, incentiveParticipantsSum, incentiveTotalTarget } from '@helpers/incentives';
import type { Incentive } from '@models/incentive.model';

/** Sorts drafts first, then running challenges by their end, future ones, finished ones, and archived ones at last. */
export function inOrderOfWork(skip = 0, limit = 0): PipelineStage[] {
  const now = { $dateFromString: { dateString: new Date().toISOString() } };
  const isStatus = (status: IncentiveStatus): object => ({ $eq: ['$status', status] });
  const branches: [condition: object, priority: object][] = [
    [isStatus(IncentiveStatus.draft), { status: 0, descDate: '$_lmt' }],
    [isStatus(IncentiveStatus.archived), { status: 4, descDate: '$endDate' }],
    [{ $gt: ['$startDate', now] }, { status: 2, ascDate: '$startDate' }],
    [{ $lt: ['$endDate', now] }, { status: 3, descDate: '$endDate' }],
  ];
  const running: object = { status: 1, ascDate: '$endDate' };
  const priority = branches.reduceRight((otherwise, [condition, then]) => ({ $cond: [condition, then, otherwise] }), running);
  return [
    { $addFields: { priority } },
    { $sort: { 'priority.status': 1, 'priority.ascDate': 1, 'priority.descDate': -1 } },
    ...(skip > 0 ? [{ $skip: skip }] : []),
    ...(limit > 0 ? [{ $limit: limit }] : []),
  ];
}

/** Adds to each challenge what all participants have reached together. */
export function withTotals(page: unknown): PagedResult<Incentive> | Incentive[] {
  const complete = (incentive: Incentive): Incentive => {
    const progress = averageMilestoneResult(incentive);
    return Object.assign(incentive, {
      totalKpis: incentiveParticipantsSum(incentive),
      totalTargets: incentiveTotalTarget(incentive),
      progress: Number.isNaN(progress) ? undefined : progress,
    });
  };
  const rows = page as PagedResult<Incentive> | Incentive[];
  return Array.isArray(rows) ? rows.map(complete) : { ...rows, data: rows.data.map(complete) };
}

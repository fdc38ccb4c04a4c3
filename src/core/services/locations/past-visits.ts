/** When somebody has been in a store. Planned visits are stored as finished on a future day, and rejected ones don't count. */
import type { PipelineStage } from '@contract/wire';
import { parseDate } from '@helpers/dates';
import type { Mission } from '@models/mission.model';

/** An expression that is false for visits that are still to come. */
export const isNotAhead = (): object => ({ $lte: ['$finishedDate', { $toDate: new Date().toISOString() }] });

/** Keeps the finished missions that have taken place. */
export const pastVisits = (): PipelineStage => ({ $match: { $expr: { $and: [isNotAhead(), { $ne: ['$validated', false] }] } } });

/** Whether a mission on the device is a visit that has taken place. */
export const isPastVisit = ({ finishedDate, validated }: Pick<Mission, 'finishedDate' | 'validated'>): boolean =>
  validated !== false && (parseDate(finishedDate)?.getTime() ?? Infinity) <= Date.now();

/** When somebody was in a store: a planned visit is stored as finished on its day to come, and a rejected one counts for nobody. */
import type { PipelineStage } from '@contract/wire';
import { parseDate } from '@design-system/foundation/helpers/dates';
import type { Mission } from '@models/mission.model';

/** Of finished missions those that have taken place. */
export const pastVisits = (): PipelineStage => ({
  $match: {
    $expr: {
      $and: [{ $lte: ['$finishedDate', { $toDate: new Date().toISOString() }] }, { $ne: ['$validated', false] }],
    },
  },
});

/** The same of a mission on the device. */
export const isPastVisit = ({ finishedDate, validated }: Pick<Mission, 'finishedDate' | 'validated'>): boolean =>
  validated !== false && (parseDate(finishedDate)?.getTime() ?? Infinity) <= Date.now();

import type { UtilsService } from '../utils/utils.service';
import type { BulkAction } from './live-list.component';

/** For managers: validate or reject all chosen missions at once. */
export const verdictsOnAll = (utils: UtilsService): BulkAction[] => [
  { text: 'VALIDATE', icon: 'check', work: (chosen) => utils.validateMissions(chosen) },
  // No cross, as that icon closes the bar.
  { text: 'REJECT', icon: 'dislike', work: (chosen) => utils.rejectMissions(chosen) },
];

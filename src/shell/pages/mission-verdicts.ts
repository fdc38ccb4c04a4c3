import type { UtilsService } from '../utils/utils.service';
import type { BulkAction } from './live-list.component';

/** For managers: validate or reject all chosen missions at once. `former` is the verdict that all missions of the list have. */
export const verdictsOnAll = (utils: UtilsService, former?: string): BulkAction[] => [
  { text: 'VALIDATE', icon: 'check', work: (chosen) => utils.validateMissions(chosen, former) },
  // No cross, as that icon closes the bar.
  { text: 'REJECT', icon: 'dislike', work: (chosen) => utils.rejectMissions(chosen, former) },
];

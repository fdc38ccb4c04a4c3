import type { UtilsService } from '../utils/utils.service';
import type { BulkAction } from './live-list.component';

/** For managers: what they decide about all chosen missions at once. */
export const verdictsOnAll = (utils: UtilsService): BulkAction[] => [
  { text: 'VALIDATE', icon: 'check', work: async (chosen) => utils.validateMissions(await chosen.records()) },
  { text: 'REJECT', icon: 'cross', work: async (chosen) => utils.rejectMissions(await chosen.records()) },
];

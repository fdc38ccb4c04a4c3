/** The traits of a campaign that decide which tabs, figures and texts it has. */
import { isRecurring } from '@design-system/cards/tags/campaign-tags';
import { getDashboardMissionType } from '@kpis/definitions/campaign-charts';
import type { MissionDescription } from '@models/mission-description.model';

export type CampaignKind = 'poll' | 'request' | 'kanban' | 'recurring' | 'other';

export function kindOf(campaign: MissionDescription): CampaignKind {
  const type = getDashboardMissionType(campaign);
  if (type === 'service') return 'request';
  if (type === 'poll' || type === 'kanban') return type;
  return isRecurring(campaign) ? 'recurring' : 'other';
}

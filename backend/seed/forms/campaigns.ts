import type { DemoTenant } from '../../backend';
import type { CampaignPlan } from './campaign-plan';
import { marigoldCampaigns } from './marigold.campaigns';
import { quillCampaigns } from './quill.campaigns';

export function campaignPlansOf(edition: DemoTenant['edition']): CampaignPlan[] {
  return edition === 'tolvarin' ? marigoldCampaigns : quillCampaigns;
}

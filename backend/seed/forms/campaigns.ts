import type { SeedContext } from '../../backend';
import { allQuestions } from './all-questions';
import type { CampaignPlan } from './campaign-plan';
import { fittingRequest } from './fitting-request';
import { goodsCampaigns, pricesNearby } from './goods.campaigns';
import { inventory } from './inventory';
import { longSurvey } from './long-survey';
import { marigoldCampaigns } from './marigold.campaigns';
import { processesOf } from './processes';
import { quillCampaigns } from './quill.campaigns';
import { serviceQuiz } from './service-quiz';
import { storeAudit } from './store-audit';
import { yearStory } from './year-story';

export function campaignPlansOf(context: SeedContext): CampaignPlan[] {
  const own = context.tenant.edition === 'tolvarin' ? marigoldCampaigns : quillCampaigns;
  const common = [
    storeAudit,
    inventory(context),
    fittingRequest(context),
    longSurvey,
    allQuestions(context),
    serviceQuiz(context),
  ];
  // The place in this list decides how far each store is with a campaign, so new ones are added at the end.
  return [...own, ...common, yearStory(context), ...goodsCampaigns, ...processesOf(context), pricesNearby];
}

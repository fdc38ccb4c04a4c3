/** The dashboard that every campaign has automatically: charts that fit its type, then a tab for each page of its form. */
import { isRecurring } from '@design-system/cards/tags/campaign-tags';
import { translateKey } from '@helpers/texts';
import type { Dashboard, DashboardTab } from '@models/dashboard.model';
import { withPrimary } from '@models/form-definition/scorings';
import type { MissionDescription } from '@models/mission-description.model';
import { ModelRegistry } from '@models';
import type { ChartDefinition } from '../kpi-type';
import {
  getCampaignConformityProgressChartDefinition,
  getCampaignProgressChartDefinition,
  getCampaignValidationProgressChartDefinition,
  getCampaignsAverageScoreKpiChartDefinition,
  getCampaignsCorrelationPOSKpiChartDefinition,
  getCampaignsFreqencyPOSKpiChartDefinition,
  getCampaignsTemporalLearningCurveKpiChartDefinition,
  getMissionDataChartDefinition,
  getMissionFinishedChartDefinition,
  getMissionMapDefinition,
  workflowCharts,
} from './campaign-charts';

/** A campaign with its form. */
export interface FormedCampaign extends Pick<
  MissionDescription,
  '_id' | 'title' | 'text' | 'type' | 'slides' | 'scoring' | 'hasWorkflow' | 'autoRenew' | 'autoRenewOnBooking' | 'recurrenceType'
> {
  /** The missions of this campaign are not judged. */
  skipValidation?: boolean;
}

/** This dashboard is not stored, and its charts always have the same ids. They get new ones when somebody stores it. */
export function getDashboardAuto(campaign: FormedCampaign): Pick<Dashboard, 'title' | 'description'> & { tabs: DashboardTab[] } {
  const { title, text: description, slides = [] } = campaign;
  const pages = slides.map((page) => ({
    title: page.title,
    charts: page.items
      .filter((field) => ModelRegistry.isChartableAutoField(field))
      .map((field) => getMissionDataChartDefinition(campaign, field)),
  }));
  const tabs = [{ title: translateKey('OVERVIEW2'), charts: overviewOf(campaign) }, ...pages];
  return {
    title,
    description,
    tabs: tabs
      .filter(({ charts }) => charts.length)
      .map((tab) => ({ title: tab.title, items: tab.charts.map((definition) => ({ size: 2, definition })) })),
  };
}

/** With tabs, this is the year up to today. A calendar year would be empty on its first day. */
const A_YEAR = { timescale: 'year', showTimeSlider: true };

function overviewOf(campaign: FormedCampaign): ChartDefinition[] {
  const { type, hasWorkflow } = campaign;
  const isPoll = type === 'pollfeed' || (type === 'poll' && !hasWorkflow);
  const requests = hasWorkflow || type === 'kanban' ? workflowCharts(campaign) : [];
  if (type === 'lesson') return requests;
  if (isPoll) return [...requests, getMissionFinishedChartDefinition(campaign, A_YEAR)];
  return hasWorkflow ? requests : [...requests, ...missionCharts(campaign), getMissionMapDefinition(campaign)];
}

function missionCharts(campaign: FormedCampaign): ChartDefinition[] {
  const score = withPrimary(campaign.scoring).find(({ isActive }) => isActive);
  // A score with a minimum also judges the missions.
  const isJudged = !campaign.skipValidation || Boolean(score?.minValue);
  if (!isRecurring(campaign)) {
    return [
      getCampaignProgressChartDefinition(campaign),
      ...(isJudged
        ? [getCampaignValidationProgressChartDefinition(campaign), getCampaignConformityProgressChartDefinition(campaign)]
        : []),
      getMissionFinishedChartDefinition(campaign, A_YEAR),
    ];
  }
  return [
    getMissionFinishedChartDefinition(campaign, { amount: 6, timescale: 'month', type: 'column', showTimeSlider: true }),
    getCampaignsFreqencyPOSKpiChartDefinition(campaign),
    ...(isJudged ? [getCampaignsTemporalLearningCurveKpiChartDefinition(campaign)] : []),
    ...(score
      ? [
          getCampaignsAverageScoreKpiChartDefinition(campaign, score),
          getCampaignsCorrelationPOSKpiChartDefinition(campaign, 'SCORE'),
        ]
      : []),
  ];
}

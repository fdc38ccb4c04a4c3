/*
 * Registers the campaigns with the shell: the flows that other code can call by name, the pages
 * with their paths, and what opens a campaign record by its id. Flows and pages are given as
 * functions with a dynamic import, so their code is loaded when it is asked for. Each name in a
 * flowsOf() list belongs to the class that its loader returns.
 */
import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

// prettier-ignore
const flows = {
  ...flowsOf(
    () => import('./campaign.flows').then((m) => m.CampaignFlows),
    'archiveCampaign', 'unarchiveCampaign', 'pauseCampaign', 'resumeCampaign', 'remindCampaign', 'cloneCampaigns',
    'saveCampaignAsTemplate', 'duplicateTemplate', 'createFromTemplate', 'copyTemplateSlides', 'updateCampaignsStats', 'archiveMission',
    'unarchiveMission', 'pauseMission', 'resumeMission',
  ),
  ...flowsOf(
    () => import('./publication.flows').then((m) => m.PublicationFlows),
    'generateCampaign', 'generateCampaigns', 'generateSingleCampaign', 'showGenerateCampaignOptions', 'filterCampaignsToPublish',
    'activateCampaign',
  ),
  ...flowsOf(
    () => import('./section.flows').then((m) => m.SectionFlows),
    'showCampaignSettings', 'showCampaignAudience', 'showCampaignPeople', 'showCampaignSchedule', 'showCampaignReport',
    'showCampaignsAudience', 'showCampaignTypeCreate', 'showCampaignPreview', 'showCampaignEdit', 'showMissionPreview',
  ),
  ...flowsOf(() => import('./scoring.flows').then((m) => m.ScoringFlows), 'showScoring'),
};

export const campaignsFeature: Feature = {
  flows,
  pages: [
    { path: 'campaigns', loadComponent: () => import('./campaigns.page').then((m) => m.CampaignsPageComponent) },
    {
      path: 'campaigneditor/:id',
      // The list of campaigns checks that this page is available before it sends an unpublished
      // campaign here.
      loadComponent: () => import('./campaign-editor.page').then((m) => m.CampaignEditorPageComponent),
    },
    { path: 'campaign/:id', loadComponent: () => import('./campaign.page').then((m) => m.CampaignPageComponent) },
  ],
  // For people who run the campaign. Others are led to their mission.
  recordOpeners: { campaigns: { openById: (utils, id) => utils.goTo$.emit({ path: `campaign/${id}` }) } },
};

/**
 * Adds the flows above to the shared type, so a name that is added to a list is known to the type
 * checker without a second declaration.
 */
declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

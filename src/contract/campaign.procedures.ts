import type { NotificationAnswer } from './notifications';
import type { Where } from './wire';

/** Here whoever looks at a campaign hears that its missions have changed. */
export const campaignChannel = (campaignId: string): string => `campaign_${campaignId}`;

/** How a campaign's missions are made: the campaign's own settings, and what was chosen at publication. */
export interface MissionGenerate {
  [setting: string]: unknown;
  campaigns?: { _id: string }[];
  title?: string;
  type?: string;
  /** Published before, it chooses its stores by this: "REPUBLISHONALLSTORES" and so on. */
  locationOptions?: string;
}

export interface MissionGenerateRequest {
  missionDescriptionIds: string[];
  missionGenerate: MissionGenerate;
  /** Missing for polls, which belong to no store. */
  locationQuery?: { where?: Where };
  /** Here the server tells how far it is: `GenerationProgress`. */
  channel: string;
}

/** The last one has as many as there are to be, or says why there are none. */
export interface GenerationProgress {
  count?: number;
  total?: number;
  error?: string;
}

export interface CampaignStats {
  storesCount?: number;
  finishedMissionsCount?: number;
  /** Fractions of 1. */
  completionRate?: number;
  complianceRate?: number;
  availableCount?: number;
  bookedCount?: number;
  scheduledCount?: number;
  /** Of a paused campaign. */
  archivedCount?: number;
  openedRequestsCount?: number;
  toValidateCount?: number;
  validatedCount?: number;
  rejectedCount?: number;
  /** When it was published last. */
  date?: string;
  /** "live" while it runs. */
  status?: string;
}

interface Reminder {
  descriptionRef: string;
  /** "email", "notification", or both of them with "allnotification" and "all". */
  mode?: string;
  comment?: string;
  type?: string;
  notificationOptions?: Record<string, unknown>;
}

/** What head office does with its campaigns. All of it asks for the right to publish them. */
export interface CampaignProcedures {
  generateMissions: { params: MissionGenerateRequest; data: { total: number } };
  /** Several campaigns, each with settings and stores of its own, one after the other. */
  generateCampaigns: {
    params: { requests: Omit<MissionGenerateRequest, 'channel'>[]; channel: string };
    data: { total: number };
  };
  /** Also takes the missions that are not finished out of everybody's lists, until it is resumed. */
  campaignPause: { params: { ids: string[] }; data: number };
  campaignResume: { params: { ids: string[] }; data: number };
  missionPause: { params: { ids: string[] }; data: number };
  missionResume: { params: { ids: string[] }; data: number };
  getCampaignStats: {
    params: { ids: string[]; startDate?: string; endDate?: string };
    data: { _id: string; campaignStats: CampaignStats }[];
  };
  /** Who still has something to do for a campaign. */
  getMissionReminderUserIds: { params: { descriptionRef: string }; data: string[] };
  sendMissionReminders: { params: Reminder; data: NotificationAnswer };
}

/** Why a campaign is not published. */
export type CampaignRefusal = 'CAMPAIGNISBEINGPUBLISHED' | 'CAMPAIGNISMISSINGLOCATIONS' | 'CAMPAIGNISPAUSED';

import type { Where } from './wire';

/** The channel in which the pages that show a campaign hear that its missions have changed. */
export const campaignChannel = (campaignId: string): string => `campaign_${campaignId}`;

/** How a campaign's missions are made: the campaign's own settings, and what the user chose when publishing it. */
export interface MissionGenerate {
  [setting: string]: unknown;
  campaigns?: { _id: string }[];
  title?: string;
  type?: string;
  /** For a campaign that was published before: which stores get missions now, such as "REPUBLISHONALLSTORES". */
  locationOptions?: string;
}

export interface MissionGenerateRequest {
  missionDescriptionIds: string[];
  missionGenerate: MissionGenerate;
  /** The stores that get missions. Missing for polls, which belong to no store. */
  locationQuery?: { where?: Where };
  /** The channel on which the backend sends the `GenerationProgress`. */
  channel: string;
}

/** How many missions have been made. In the last message `count` equals `total`, or `error` says why there are no missions. */
export interface GenerationProgress {
  count?: number;
  total?: number;
  error?: string;
}

export interface CampaignStats {
  storesCount?: number;
  finishedMissionsCount?: number;
  /** `completionRate` and `complianceRate` run from 0 to 1. */
  completionRate?: number;
  complianceRate?: number;
  availableCount?: number;
  bookedCount?: number;
  scheduledCount?: number;
  /** The missions that were taken away while the campaign is paused. */
  archivedCount?: number;
  openedRequestsCount?: number;
  toValidateCount?: number;
  validatedCount?: number;
  rejectedCount?: number;
  /** When the campaign was last published. */
  date?: string;
  /** "live" while the campaign runs. */
  status?: string;
}

/** Why a campaign is not published. */
export type CampaignRefusal = 'CAMPAIGNISBEINGPUBLISHED' | 'CAMPAIGNISMISSINGLOCATIONS' | 'CAMPAIGNISPAUSED';

import type { CampaignStats, MissionGenerateRequest } from './campaigns';
import type { NotificationAnswer } from './notifications';
import { takes } from './takes';

/** What head office does with its campaigns. All these procedures need the right to publish campaigns. */
export const campaignProcedures = {
  generateMissions: takes({
    missionDescriptionIds: 'texts',
    missionGenerate: 'record',
    locationQuery: 'record?',
    channel: 'text',
  })
    .with<MissionGenerateRequest>()
    .answers<{ total: number }>(),
  /** Publishes several campaigns one after the other, each with its own settings and stores. */
  generateCampaigns: takes({ requests: 'records', channel: 'text' })
    .with<{ requests: Omit<MissionGenerateRequest, 'channel'>[] }>()
    .answers<{ total: number }>(),
  /** Pauses campaigns. Until they are resumed, their unfinished missions are missing from everybody's lists. */
  campaignPause: takes({ ids: 'texts' }).answers<number>(),
  campaignResume: takes({ ids: 'texts' }).answers<number>(),
  missionPause: takes({ ids: 'texts' }).answers<number>(),
  missionResume: takes({ ids: 'texts' }).answers<number>(),
  getCampaignStats: takes({ ids: 'texts', startDate: 'date?', endDate: 'date?' }).answers<
    { _id: string; campaignStats: CampaignStats }[]
  >(),
  /** Answers the ids of the users who still have something to do for a campaign. */
  getMissionReminderUserIds: takes({ descriptionRef: 'text' }).answers<string[]>(),
  sendMissionReminders: takes({
    descriptionRef: 'text',
    /** "email", "notification", or for both of them "allnotification" or "all". */
    mode: 'text?',
    comment: 'text?',
    type: 'text?',
    notificationOptions: 'record?',
    /** What is sent again with the same id, as the answer was lost, reaches nobody twice. */
    sendingId: 'text?',
  }).answers<NotificationAnswer>(),
  /** When people were reminded of a campaign, and by whom: the latest first. */
  getMissionReminders: takes({ descriptionRef: 'text' }).answers<{ date: Date | string; sender: string }[]>(),
};

import type { Feature, RecordOpener } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';
import type { UtilsService } from '@shell/utils/utils.service';
import { missionWidgets } from './home/mission-widgets';

// prettier-ignore
const flows = {
  ...flowsOf(
    () => import('./mission.flows').then((m) => m.MissionFlows),
    'showMissionDetail', 'showMissionDetailById', 'showMissionResult', 'showMissionFormComponent', 'showMissionForm',
    'showUserMissions', 'reopenMission', 'showMissionDetailByMissionDescription', 'showPollDetailByMissionDescription',
    'editMissionData', 'validateMission', 'rejectMission', 'validateMissions', 'rejectMissions', 'showMissionSavingError',
    'showMissionSavingSuccess',
  ),
  ...flowsOf(
    () => import('./booking.flows').then((m) => m.BookingFlows),
    'bookMission', 'bookMissions', 'bookMultipleMissions', 'fetchPreviousMission',
  ),
  ...flowsOf(
    () => import('./request.flows').then((m) => m.RequestFlows),
    'showServiceCreate', 'onServiceSelect', 'afterShowServiceCreate',
  ),
  ...flowsOf(() => import('./supply.flows').then((m) => m.SupplyFlows), 'supplyMissions'),
  ...flowsOf(() => import('./sharing.flows').then((m) => m.MissionSharingFlows), 'showMissionShare'),
  ...flowsOf(() => import('./report.flows').then((m) => m.ReportFlows), 'sendMissionEmail', 'sendMissionsEmail'),
  ...flowsOf(() => import('./submission/waiting-count').then((m) => m.WaitingCount), 'countWaitingMissions'),
  ...flowsOf(() => import('./submission/mission-submissions.service').then((m) => m.MissionSubmissions), 'createTodosOfCard'),
  ...flowsOf(() => import('./submission/waiting.flows').then((m) => m.WaitingFlows), 'sendWaitingMissions'),
};

/**
 * Shared by the keys `mission` and `missions` below.
 */
const opener = {
  // `never` is assignable to every type, so the record can be passed on without a cast.
  open: (utils: UtilsService, mission: never, host?: Element | null) => utils.showMissionDetail({ mission, host }),
  // A missing or null notice leaves the comment id undefined, and the mission opens without
  // pointing at a comment.
  openById: (utils: UtilsService, id: string, notice?: { entityCommentId?: string } | null, host?: Element | null) =>
    utils.showMissionDetailById(id, undefined, host, notice?.entityCommentId),
};
/** Answers open on the page of their mission. */
const ofAnswers: RecordOpener = {
  // The answers carry the id of their mission, so it can be opened directly.
  open: (utils, { missionRef }: { missionRef: string }, host) => utils.showMissionDetailById(missionRef, undefined, host),
  // Here the id is that of the answers and not of the mission, so it must not go to
  // `showMissionDetailById`.
  openById: (utils, id, _, host) => utils.showRecordById('missiondatas', id, host),
};
/** Opens the user's own mission of a campaign. If there are several, a notification may say which one. */
const ofCampaign: RecordOpener = {
  open: (utils, { _id }: { _id: string }, host) => utils.showMissionDetailByMissionDescription(_id, undefined, host),
  openById: (utils, id, notice?: { extraFilter?: never } | null, host?) =>
    utils.showMissionDetailByMissionDescription(id, notice?.extraFilter, host),
};

export const missionsFeature: Feature = {
  flows,
  pages: [{ path: 'missions', loadComponent: () => import('./pages/missions.page').then((m) => m.MissionsPageComponent) }],
  homeWidgets: missionWidgets,
  frame: {
    renew: (utils) => utils.supplyMissions(),
    reopen: (utils) => utils.reopenMission(),
    unsentWork: {
      position: 5,
      message: 'SYNCINGMISSIONS',
      // The frame needs no condition on the user here: unsent missions count for everybody.
      isForUser: () => true,
      count: (utils, withRefused) => utils.countWaitingMissions(withRefused),
      send: (utils, progress) => utils.sendWaitingMissions(progress),
    },
  },
  modules: { '@campaign': () => import('./pages') },
  recordOpeners: {
    mission: opener,
    missions: opener,
    missiondatas: ofAnswers,
    campaign: ofCampaign,
    missiondescription: ofCampaign,
    missiondescriptions: ofCampaign,
  },
};

/**
 * Merges the names listed above into the shell's `Flows` type. As the type is taken from `flows`,
 * it follows the lists without a second declaration.
 */
declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

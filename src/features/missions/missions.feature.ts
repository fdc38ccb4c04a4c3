import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';
import { missionWidgets } from './home/mission-widgets';

const flows = {
  ...flowsOf(
    () => import('./mission.flows').then((m) => m.MissionFlows),
    ...(['showMissionDetail', 'showMissionResult', 'showMissionFormComponent', 'showMissionForm', 'showUserMissions'] as const),
    ...(['showMissionDetailByMissionDescription', 'showPollDetailByMissionDescription', 'editMissionData'] as const),
    ...(['validateMission', 'rejectMission', 'validateMissions', 'rejectMissions'] as const),
    ...(['showMissionSavingError', 'showMissionSavingSuccess'] as const),
  ),
  ...flowsOf(
    () => import('./booking.flows').then((m) => m.BookingFlows),
    ...(['bookMission', 'bookMissions', 'bookMultipleMissions', 'fetchPreviousMission'] as const),
  ),
  ...flowsOf(() => import('./report.flows').then((m) => m.ReportFlows), 'sendMissionEmail', 'sendMissionsEmail'),
  ...flowsOf(
    () => import('./submission/waiting.flows').then((m) => m.WaitingFlows),
    ...(['countWaitingMissions', 'sendWaitingMissions'] as const),
  ),
};

const opener = {
  open: (utils: Parameters<NonNullable<Feature['scanCodes']>[string]>[0], mission: never, host?: Element | null) =>
    utils.showMissionDetail({ mission, host }),
};

export const missionsFeature: Feature = {
  flows,
  pages: [{ path: 'missions', loadComponent: () => import('./pages/missions.page').then((m) => m.MissionsPageComponent) }],
  homeWidgets: missionWidgets,
  frame: {
    unsentWork: {
      position: 1,
      message: 'SYNCINGMISSIONS',
      isForUser: () => true,
      count: (utils) => utils.countWaitingMissions(),
      send: (utils, progress) => utils.sendWaitingMissions(progress),
    },
  },
  modules: { '@campaign': () => import('./pages') },
  recordOpeners: { mission: opener, missions: opener },
};

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

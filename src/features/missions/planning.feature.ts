/*
 * Bundles the flows, the one page and the public views of mission planning into one `Feature`
 * object. Each group of method names goes to `flowsOf` with a dynamic import of the class that has
 * them. The same `flows` object also feeds the type declaration at the end, so the values and
 * their types come from one list.
 */
import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

// prettier-ignore
const flows = {
  ...flowsOf(
    () => import('./planning.flows').then((m) => m.PlanningFlows),
    'assignMission', 'scheduleMission', 'scheduleMissions', 'deleteService',
  ),
  ...flowsOf(() => import('./report.flows').then((m) => m.ReportFlows), 'sendMissionPDF', 'sendMissionsPDF'),
  ...flowsOf(
    () => import('./public/public-missions.flows').then((m) => m.PublicMissionFlows),
    'getPublicMission', 'getPublicHistory',
  ),
  ...flowsOf(
    () => import('./public/history-link.flows').then((m) => m.HistoryLinkFlows),
    'sendEntityExternalLinkRaw', 'showHistoryCode', 'editHistoryWords', 'showMissionLink',
  ),
};

/**
 * Several modes share this view. `getPublicMission` reads `mode` from the link again, because
 * `pdf` is shown differently.
 */
const showPublicMission: NonNullable<Feature['publicModes']>[string] = (utils, link) => utils.getPublicMission(link);
const showPublicHistory: NonNullable<Feature['publicModes']>[string] = (utils, link) => utils.getPublicHistory(link);

/** Planning missions: who does them and when, and what people without an account can see of them. */
export const missionPlanning: Feature = {
  flows,
  pages: [{ path: 'requests', loadComponent: () => import('./pages/requests.page').then((m) => m.RequestsPageComponent) }],
  publicModes: {
    mission: showPublicMission,
    campaign: showPublicMission,
    pdf: showPublicMission,
    location: showPublicHistory,
    aisle: showPublicHistory,
  },
};

/**
 * Declaration merging adds the names in `flows` to the `Flows` interface of the other module.
 */
declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

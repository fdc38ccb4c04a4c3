import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

const flows = flowsOf(
  () => import('./planning.flows').then((m) => m.PlanningFlows),
  ...(['assignMission', 'scheduleMission', 'deleteService'] as const),
);

/** What leaders decide about missions: who does them, and when. */
export const missionPlanning: Feature = { flows };

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

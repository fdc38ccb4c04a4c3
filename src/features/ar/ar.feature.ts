import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

// prettier-ignore
const flows = flowsOf(
  () => import('./ar.flows').then((m) => m.ArFlows),
  'showPriceActions', 'showAugmentedReality', 'showAugmentedRealityProductDetection', 'showAugmentedRealityShareOfShelf',
  'showARModelInfo',
);

/** Pages that draw on what the phone's camera sees: products that are recognised, and shelves that are measured. */
export const arFeature: Feature = {
  flows,
  adminLists: () => import('./teaching/lists').then((m) => m.adminLists),
};

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

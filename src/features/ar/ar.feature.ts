import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

// prettier-ignore
const flows = flowsOf(
  () => import('./ar.flows').then((m) => m.ArFlows),
  'showPriceActions', 'showAugmentedReality', 'showAugmentedRealityProductDetection', 'showAugmentedRealityShareOfShelf',
  'showARModelInfo',
);

/** Pages that draw on the picture of the phone's camera: they recognise products, and measure shelves. */
export const arFeature: Feature = {
  flows,
  adminLists: () => import('./teaching/lists').then((m) => m.adminLists),
};

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

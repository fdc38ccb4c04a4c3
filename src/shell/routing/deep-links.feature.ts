/*
 * Hands the deep-link flow to the client; its class is imported inside a function, not with this
 * module.
 */
import type { Feature } from '../utils/feature';
import { type FlowsIn, flowsOf } from '../utils/flows';

const flows = flowsOf(() => import('./deep-link.flows').then((m) => m.DeepLinkFlows), 'onProcessDeepLink');

export const deepLinksFeature: Feature = { flows };

declare module '../utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

/*
 * Offers `showSearchPage` to the client through a dynamic import, and merges its type into the
 * shared `Flows` interface.
 */
import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

const flows = flowsOf(() => import('./search.flows').then((m) => m.SearchFlows), 'showSearchPage');

/** The search in the whole client. */
export const searchFeature: Feature = { flows };

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

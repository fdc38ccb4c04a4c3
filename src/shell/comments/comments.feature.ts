/** Comments on a record: beside it, or in a dialog. */
import type { Feature } from '../utils/feature';
import { type FlowsIn, flowsOf } from '../utils/flows';

const flows = flowsOf(() => import('./comments.flows').then((m) => m.CommentsFlows), 'showEntityComments');

export const commentsFeature: Feature = { flows };

declare module '../utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

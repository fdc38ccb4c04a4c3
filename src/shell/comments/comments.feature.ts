/** Comments on a record: beside it, or in a dialog. */
import type { Subscription } from 'rxjs';
import type { Feature } from '../utils/feature';
import { type FlowsIn, flowsOf } from '../utils/flows';

const flows = flowsOf(
  () => import('./comments.flows').then((m) => m.CommentsFlows),
  'showEntityComments',
  'announceSentComments',
);

let following: Subscription | undefined;

export const commentsFeature: Feature = {
  flows,
  frame: {
    connect: (utils) => {
      following?.unsubscribe();
      following = utils.databaseUploaded$.subscribe(() => void utils.announceSentComments());
    },
    disconnect: () => following?.unsubscribe(),
  },
};

declare module '../utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

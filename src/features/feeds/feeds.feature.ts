import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

const flows = flowsOf(() => import('./feed.flows').then((m) => m.FeedFlows), 'showFeedDialog', 'showFeedById');

/** Posts of the news. */
const opener: NonNullable<Feature['recordOpeners']>[string] = {
  open: (utils, feed, host) => utils.showFeedDialog({ feed, host }),
  openById: (utils, id, _, host) => utils.showFeedById(id, host),
};

export const feedsFeature: Feature = {
  flows,
  recordOpeners: { feed: opener, feeds: opener, feedscomments: opener, news: opener },
};

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

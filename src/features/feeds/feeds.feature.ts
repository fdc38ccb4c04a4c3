/*
 * Connects posts and broadcasts to the rest of the app: their flows, page, record openers, card
 * events and home widget. Pages, flows and the widget sit behind dynamic imports, so their code is
 * loaded when it is needed. The handlers get the utils as an argument and call the flows through
 * it. One subscription is shared by the whole module: prepare opens it and disconnect ends it.
 */
import type { CalendarEvent } from '@models/calendar-event.model';
import type { EventAnswer } from '@helpers/event-answers';
import type { Feed } from '@models/feed.model';
import { type Feature, isOnline, pageOf } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';
import { cardEvents } from '@shell/frame/card-events';
import { UtilsService } from '@shell/utils/utils.service';
import type { Subscription } from 'rxjs';

// prettier-ignore
const flows = flowsOf(
  () => import('./feed.flows').then((m) => m.FeedFlows),
  'showFeedDetail', 'showFeedDialog', 'showFeedById', 'showFeedComments', 'showFeedFilterPage', 'showUserFeed', 'answerEvent',
  'showFeedUpsert', 'postAbout', 'sharePhotoToFeed', 'announceSentPosts', 'showFeedPoll',
);

// prettier-ignore
const liveFlows = flowsOf(
  () => import('./live/broadcast.flows').then((m) => m.BroadcastFlows),
  'showBroadcast', 'showStories', 'showBroadcastById', 'createBroadcast', 'showBroadcastAll',
);

/**
 * Opens by id even if the record is at hand. Naming the type of a constant that is declared
 * further down is fine, since types have no order at run time.
 */
const broadcastOpener: typeof opener = {
  open: (utils, broadcast) => utils.showBroadcastById(broadcast._id),
  openById: (utils, id) => utils.showBroadcastById(id),
};

/**
 * The host is handed on in both cases. The third argument of openById, the record, is not needed
 * here.
 */
const opener: NonNullable<Feature['recordOpeners']>[string] = {
  open: (utils, feed, host) => utils.showFeedDetail(feed, undefined, host),
  openById: (utils, id, _, host) => utils.showFeedById(id, host),
};

/**
 * The first loader is for the web, the second for mobile.
 */
const loadPage = pageOf(
  () => import('./feeds.web').then((m) => m.AppFeedsPageComponent),
  () => import('./feeds.mobile').then((m) => m.FeedsMobilePageComponent),
);

/**
 * Lives outside the feature object, so that a later prepare or disconnect can reach the
 * subscription of an earlier prepare.
 */
let following: Subscription | undefined;

/**
 * Events without a post are ignored. Any type other than 'feed-dialog' opens the comments.
 */
const cards = cardEvents('app-feeds', (utils, type, params) => {
  const feed = params['feed'] as Feed | undefined;
  if (!feed) return;
  // A live video plays on a page of its own.
  if (type === 'feed-dialog' && feed.broadcast) void utils.showFeedDetail(feed);
  else if (type === 'feed-dialog')
    void utils.showFeedDialog({ feed, scrollToCommentOnOpen: params['scrollToCommentOnOpen'] === true });
  else void utils.showFeedComments(feed);
});

/** The news of the tenant. */
export const feedsFeature: Feature = {
  flows: { ...flows, ...liveFlows },
  pages: [{ path: 'feeds', loadComponent: loadPage }],
  recordOpeners: {
    feed: opener,
    feeds: opener,
    // A comment opens with its post. Notifications name the post itself.
    feedscomments: {
      // A comment 'c1' with the feedRef 'p1' opens post 'p1'. Without a comment or a feedRef, the
      // id is taken as that of the post.
      openById: (utils, id, comment: { feedRef?: string } | null | undefined, host) =>
        utils.showFeedById(comment?.feedRef ?? id, host),
    },
    news: opener,
    broadcast: broadcastOpener,
    broadcasts: broadcastOpener,
  },
  hostRequests: {
    'answer-event': (utils, { event, answer }: { event: CalendarEvent; answer: EventAnswer }) => utils.answerEvent(event, answer),
    'event-guests': (utils, { event }: { event: CalendarEvent }) => utils.showEventAttendingList(event),
    'poll-of-post': (utils, { feed }: { feed: Feed }) => utils.showFeedPoll(feed),
    'groups-of-post': (utils, { feed }: { feed: Feed }) => utils.onShowGroupEntityPage(feed),
  },
  frame: {
    prepare: (utils) => {
      // Work of the last time is sent soon after the start, before features connect.
      following?.unsubscribe();
      // The old subscription is ended first, because otherwise a second prepare would announce the
      // sent posts twice per upload.
      following = utils.databaseUploaded$.subscribe(() => void utils.unasked.announceSentPosts());
      return cards.prepare(utils);
    },
    // Ending a subscription twice does no harm, so prepare may follow this without a reset of the
    // variable.
    disconnect: (utils) => {
      cards.disconnect(utils);
      following?.unsubscribe();
    },
  },
  homeWidgets: [
    {
      name: 'FEEDVALIDATION',
      icon: 'feed',
      position: 47,
      web: true,
      mobile: true,
      permissions: ['canCreateFeedNoValidation'],
      isPossible: isOnline,
      load: () => import('./feeds-grid.component').then((m) => m.FeedsGridComponent),
      tab: {
        title: 'FEEDVALIDATION',
        value: 'feeds',
        position: 35,
        // The same permission that the widget itself asks for.
        isShown: (rights) => rights.getPermissions().canCreateFeedNoValidation,
      },
    },
  ],
  modules: {
    '@feed': async () => {
      // The page is registered under its name before it is returned, so whoever awaits this module
      // can already look it up.
      const { AppFeedsFilterPageComponent } = await import('./feeds-filter.page');
      UtilsService.registerComponent('AppFeedsFilterPageComponent', AppFeedsFilterPageComponent);
      return { AppFeedsFilterPageComponent };
    },
  },
};

/**
 * Adds the flows named above to the shared type, so a new name in either list is typed without a
 * change here.
 */
declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows>, FlowsIn<typeof liveFlows> {}
}

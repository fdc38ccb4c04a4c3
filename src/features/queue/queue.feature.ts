/*
 * Describes the virtual queue to the shell: which flows, pages, widget and openers it has, and
 * under which names they are reached. Nearly all code behind it sits in dynamic imports, so a
 * service or page is fetched when it is first needed. The flows listed at the top are the methods
 * that the entries below call on `utils`, so a name removed there breaks the entry that uses it.
 */
import { CANCELLED } from '@contract/waitlist';
import { type Feature, pageOf } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';
import { UtilsService } from '@shell/utils/utils.service';

// prettier-ignore
const flows = {
  ...flowsOf(
    () => import('./waitlist-utils.service').then((m) => m.WaitlistUtilsService),
    'showWaitlist', 'showWaitlistServingDetail', 'onAddWaitlistVisitor', 'tellOfClosedBookings',
  ),
  ...flowsOf(() => import('./queue-upload.flows').then((m) => m.QueueUploadFlows), 'supplyQueue', 'sendQueueSteps'),
  ...flowsOf(() => import('./waiting-steps').then((m) => m.WaitingSteps), 'countQueueSteps'),
  ...flowsOf(
    () => import('./visit.flows').then((m) => m.VisitFlows),
    'showWaitlistFromNotifications', 'showWaitlistById', 'onScanWaitlist', 'getWaitlistSlots',
  ),
};

/**
 * The web page comes first and the phone page second. Both modules export their class under the
 * same name, so a mix-up would not show in the names.
 */
const loadPage = pageOf(
  () => import('./queue.web').then((m) => m.AppWaitlistLocationPageComponent),
  () => import('./queue.mobile').then((m) => m.AppWaitlistLocationPageComponent),
);

/** Virtual queues: customers who wait in the stores, have booked, or are being served. */
export const queueFeature: Feature = {
  flows,
  frame: {
    // May run repeatedly: `supplyQueue` ends its former subscription before it starts another.
    renew: (utils) => utils.supplyQueue(),
    unsentWork: {
      position: 3,
      message: 'SYNCINGQUEUE',
      // One of the two roles is enough.
      isForUser: (rights) => ['waitlist', 'virtualshopping'].some((role) => rights.hasRole(role)),
      count: (utils) => utils.countQueueSteps(),
      send: (utils, progress) => utils.sendQueueSteps(progress),
    },
  },
  pages: [
    { path: 'waitlist', loadComponent: loadPage },
    {
      path: 'analyticswaitlist',
      loadComponent: () => import('./queue-analytics.page').then((m) => m.AppWaitlistAnalyticsPageComponent),
    },
  ],
  modules: {
    '@waitlist': async () => {
      // Both are requested at once, so the wait is that of the slower one.
      const [AppWaitlistLocationPageComponent, { WaitlistServingDetailComponent }] = await Promise.all([
        loadPage(),
        import('./serving-count.sheet'),
      ]);
      // The names under which the classes are registered are plain strings and have to match those
      // used to look them up.
      UtilsService.registerComponent('AppWaitlistLocationPageComponent', AppWaitlistLocationPageComponent);
      UtilsService.registerComponent('WaitlistServingDetailComponent', WaitlistServingDetailComponent);
      return { AppWaitlistLocationPageComponent, WaitlistServingDetailComponent };
    },
  },
  recordOpeners: {
    // If a visit was cancelled, there is nothing more to see than its notification.
    waitlist: {
      // `notice` may be missing or null; the visit is then opened by its id.
      openById: (utils, id, notice?: { state?: string } | null) =>
        notice?.state === CANCELLED
          ? utils.goTo$.emit({ path: 'activity', queryParams: { activeTab: 'notification' } })
          : utils.showWaitlistById(id),
    },
  },
  scanCodes: { waitlist: (utils, { id }) => utils.onScanWaitlist(id) },
  hostRequests: { 'waitlist-slots': (utils, params) => utils.getWaitlistSlots(params) },
  homeWidgets: [
    {
      name: 'VIRTUALQUEUING',
      icon: 'virtual-queuing',
      position: 12,
      web: false,
      mobile: true,
      permissions: ['canViewWaitlist', 'canViewVirtualShopping'],
      // On the home page no store is passed in, so the widget depends on the user having one.
      isPossible: ({ hasStore }) => hasStore,
      load: () => import('./queue-summary.component').then((m) => m.AppWaitlistGridComponent),
    },
  ],
};

/**
 * Adds the flows above to the shared `Flows` interface by declaration merging. This exists for the
 * type checker alone.
 */
declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

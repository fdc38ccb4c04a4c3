import { type Feature, pageOf } from '@shell/utils/feature';

const loadComponent = pageOf(
  () => import('./activity.web').then((m) => m.ActivityWebPageComponent),
  () => import('./activity.mobile').then((m) => m.ActivityMobilePageComponent),
);

/** The pages with the user's notifications, and with the work that he has done. */
export const activityFeature: Feature = {
  pages: [
    { path: 'activity', loadComponent },
    { path: 'notifications', loadComponent: () => import('./notifications.page').then((m) => m.NotificationsPageComponent) },
  ],
};

import { type Feature, pageOf } from '@shell/utils/feature';

const loadComponent = pageOf(
  () => import('./activity.web').then((m) => m.ActivityWebPageComponent),
  () => import('./activity.mobile').then((m) => m.ActivityMobilePageComponent),
);

/** What has happened for the user, and what he has done. */
export const activityFeature: Feature = {
  pages: [
    { path: 'activity', loadComponent },
    { path: 'notifications', loadComponent: () => import('./notifications.page').then((m) => m.NotificationsPageComponent) },
  ],
};

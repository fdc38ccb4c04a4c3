import type { Feature } from '../utils/feature';

/** Pages for people without an account, and for printing. */
export const viewerFeature: Feature = {
  routes: [
    {
      path: 'missionviewer',
      data: { doNotReuse: true },
      loadComponent: () => import('./viewer.page').then((m) => m.ViewerPageComponent),
    },
  ],
};

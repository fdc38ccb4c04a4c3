import type { Feature } from '@shell/utils/feature';

const loadComponent = () => import('./processes.page').then((m) => m.AppProcessPageComponent);

/**
 * Processes: requests that users have made, and those that they have to handle. The menus of web and phone have different addresses for it.
 */
export const processesFeature: Feature = {
  pages: ['service', 'services'].map((path) => ({ path, loadComponent })),
};

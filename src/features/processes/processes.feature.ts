import type { Feature } from '@shell/utils/feature';

const loadComponent = () => import('./processes.page').then((m) => m.AppProcessPageComponent);

/** What people have asked for in processes, and what these ask of them. The menus of web and phone name it differently. */
export const processesFeature: Feature = {
  pages: ['service', 'services'].map((path) => ({ path, loadComponent })),
};

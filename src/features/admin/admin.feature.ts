import type { Feature } from '@shell/utils/feature';

/** The console, in which administrators keep the data and settings of their company. It is a page of the desktop. */
export const adminFeature: Feature = {
  modules: { '@admin': () => import('./pages') },
  adminLists: () => import('./lists').then((m) => m.adminLists),
};

import type { Feature } from '@shell/utils/feature';

/** What administrators decide about their company. The console is a page of the desktop. */
export const adminFeature: Feature = {
  modules: { '@admin': () => import('./pages') },
  adminLists: () => import('./lists').then((m) => m.adminLists),
};

import type { Feature } from '@shell/utils/feature';

/** Kinds of records that a tenant defines itself. */
export const datasetsFeature: Feature = {
  pages: [{ path: 'dataset', loadComponent: () => import('./dataset.page').then((m) => m.AppDatasetPageComponent) }],
};

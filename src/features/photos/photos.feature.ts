import type { Feature } from '@shell/utils/feature';

/** Everything that stores have photographed. */
export const photosFeature: Feature = {
  pages: [{ path: 'photos', loadComponent: () => import('./photos.page').then((m) => m.PhotosPageComponent) }],
};

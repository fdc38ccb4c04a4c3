import type { Feature } from '@shell/utils/feature';

/** The photos that stores have taken. */
export const photosFeature: Feature = {
  pages: [{ path: 'photos', loadComponent: () => import('./photos.page').then((m) => m.PhotosPageComponent) }],
};

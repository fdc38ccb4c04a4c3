/*
 * Offers the not-found page as a route that imports its component on demand.
 */
import { RoutePath } from '@helpers/route-paths';
import type { Feature } from '../utils/feature';

export const notFoundFeature: Feature = {
  pages: [
    { path: RoutePath.notfound, loadComponent: () => import('./not-found.component').then((m) => m.AppNotFoundPageComponent) },
  ],
};

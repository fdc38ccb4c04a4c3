import { type Feature, pageOf } from '@shell/utils/feature';

const loadComponent = pageOf(
  () => import('./home.web').then((m) => m.HomeWebPageComponent),
  () => import('./home.mobile').then((m) => m.HomePageComponent),
);

/** The home page. The features that own the records provide its lists. */
export const homeFeature: Feature = {
  pages: [
    { path: 'home', loadComponent },
    // The address in the menu of the web.
    { path: 'managerhome', loadComponent },
  ],
};

import { type Feature, pageOf } from '@shell/utils/feature';

const loadComponent = pageOf(
  () => import('./home.web').then((m) => m.HomeWebPageComponent),
  () => import('./home.mobile').then((m) => m.HomePageComponent),
);

/** The lists of what is to be done. Each comes from the feature that owns its records. */
export const homeFeature: Feature = {
  pages: [
    { path: 'home', loadComponent },
    // Where the web's menu leads.
    { path: 'managerhome', loadComponent },
  ],
};

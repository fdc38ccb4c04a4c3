import type { Feature } from '@shell/utils/feature';

/** Figures and what stands behind them. */
export const analyticsFeature: Feature = {
  pages: [
    { path: 'webhome', loadComponent: () => import('./home/home-analytics.page').then((m) => m.HomeAnalyticsPageComponent) },
  ],
};

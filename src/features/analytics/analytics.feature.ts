import type { Type } from '@angular/core';
import { type Feature, isOnline, pageOf } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';
import { UtilsService } from '@shell/utils/utils.service';

// prettier-ignore
const flows = flowsOf(
  () => import('./dashboards/dashboard.flows').then((m) => m.DashboardFlows),
  'showKpiDetail', 'showKpisModal', 'showDashboard',
);

const editCharts = flowsOf(() => import('./dashboards/chart.flows').then((m) => m.ChartFlows), 'addChart', 'editChart');

const answerChart = flowsOf(() => import('./answer-chart.flows').then((m) => m.AnswerChartFlows), 'getAnswerChart');

/**
 * Both ways end in `showDashboard`: `openById` wraps the bare id as `{ _id }`, so that flow has to
 * cope with a dashboard of which only the id is known.
 */
const opener: NonNullable<Feature['recordOpeners']>[string] = {
  open: (utils, dashboard: { _id: string }) => utils.showDashboard({ dashboard }),
  openById: (utils, _id) => utils.showDashboard({ dashboard: { _id } }),
};

const insights = () => import('./dashboards/insights.page').then((m) => m.InsightsPageComponent);

/** Charts, dashboards and lists with figures about stores and people. */
export const analyticsFeature: Feature = {
  flows: { ...flows, ...answerChart, ...editCharts },
  pages: [
    { path: 'webhome', loadComponent: () => import('./home/home-analytics.page').then((m) => m.HomeAnalyticsPageComponent) },
    {
      path: 'dashboards',
      loadComponent: pageOf(insights, () => import('./dashboards/dashboards.page').then((m) => m.DashboardsPageComponent)),
    },
    {
      path: 'dashboard/:id',
      loadComponent: () => import('./dashboards/dashboard.page').then((m) => m.AppDashboardPageComponent),
    },
    {
      path: 'managerinsights',
      // Only on the phone: the desktop shows these figures among all others.
      loadComponent: pageOf(insights, () => import('./people/manager-insights.page').then((m) => m.ManagerInsightsPageComponent)),
    },
    { path: 'users', loadComponent: () => import('./people/users.page').then((m) => m.AppUsersPageComponent) },
    { path: 'tableau/:id', loadComponent: () => import('./outside/tableau.page').then((m) => m.TableauPageComponent) },
  ],
  recordOpeners: { dashboard: opener, dashboards: opener },
  homeWidgets: [
    {
      name: 'DASHBOARDS',
      icon: 'chart',
      position: 80,
      web: false,
      mobile: true,
      isActive: false,
      permissions: ['canViewDashboard'],
      isPossible: isOnline,
      load: () => import('./home/dashboards-grid.component').then((m) => m.DashboardsGridComponent),
    },
  ],
  modules: {
    '@insight': async () => {
      // The three imports run side by side; if one fails, the promise rejects and no component is
      // registered.
      const loaded = await Promise.all([
        import('./dashboards/dashboard.page'),
        import('./dashboards/kpi-dialog.page'),
        import('./dashboards/kpis-dialog.page'),
      ]);
      // Merges the exports of the three files by name. A runtime export that is no component would
      // be registered as well, and of two equal names the later file wins.
      const pages: Record<string, Type<object>> = Object.assign({}, ...loaded);
      for (const [name, page] of Object.entries(pages)) UtilsService.registerComponent(name, page);
      return pages;
    },
  },
};

declare module '@shell/utils/flows' {
  // Only types: a flow constant added to `flows` above has to be added here too, or callers cannot
  // see its methods.
  interface Flows extends FlowsIn<typeof flows & typeof answerChart & typeof editCharts> {}
}

/*
 * Registers two home page widgets for mobile, with the permissions they ask for; the code of a
 * widget is imported when its `load` is called.
 */
import type { HomeWidgetDefinition } from '@shell/utils/feature';

export const storeWidgets: HomeWidgetDefinition[] = [
  {
    name: 'LOCATIONPLURAL',
    icon: 'store',
    position: 70,
    web: false,
    mobile: true,
    storeManager: false,
    permissions: ['canViewUsersOrStores'],
    load: () => import('./locations-grid.component').then((m) => m.LocationsGridComponent),
  },
  {
    name: 'INSIGHTS',
    icon: 'chart',
    position: 99,
    web: false,
    mobile: true,
    permissions: ['canViewInsight'],
    // The figures belong to the user's own store, so a store is needed.
    isPossible: ({ hasStore }) => hasStore,
    load: () => import('./insights-widget.component').then((m) => m.InsightsWidgetComponent),
  },
];

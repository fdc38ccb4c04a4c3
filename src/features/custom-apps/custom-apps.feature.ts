import { Injector, inject } from '@angular/core';
import type { CanActivateFn } from '@angular/router';
import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';
import { UtilsService } from '@shell/utils/utils.service';

// prettier-ignore
const flows = {
  ...flowsOf(
    () => import('./tile.flows').then((m) => m.TileFlows),
    'onTileClicked', 'onPageWithFlowClicked', 'onTileFlowRun', 'keepCustomApps', 'restoreCustomApps',
  ),
  ...flowsOf(() => import('./creator/live-app.flows').then((m) => m.LiveAppFlows), 'onShowAppCreatorLive'),
};
const loadPage = () => import('./custom-page.component').then((m) => m.AppCustomPageComponent);

/** Asks for the rows of the page's lists before the page is drawn. If that fails, the lists ask for them themselves. */
const askRows: CanActivateFn = async ({ params }) => {
  const injector = inject(Injector);
  const loading = Promise.all([import('./first-rows'), loadPage()]);
  await loading.then(([{ FirstRows }]) => injector.get(FirstRows).ask(params['id'] as string)).catch(() => undefined);
  await new Promise((next) => setTimeout(next));
  return true;
};

/** Custom apps: pages that a tenant has put together itself from tiles. */
export const customAppsFeature: Feature = {
  flows,
  scanCodes: { appcreator: (utils, { id }) => utils.onShowAppCreatorLive(id) },
  adminLists: async () => [
    {
      value: 'appcreator',
      title: 'APPCREATOR',
      icon: 'layout',
      position: 310,
      hidesHeader: true,
      load: () => import('./creator/apps-list.component').then((m) => m.AppCustomappsPageComponent),
    },
  ],
  pages: [{ path: 'custompage/:id', loadComponent: loadPage, canActivate: [askRows] }],
  modules: {
    '@app': async () => {
      const [{ AppTilesComponent }, AppCustomPageComponent, { AppTilesPreviewComponent }] = await Promise.all([
        import('./tiles.component'),
        loadPage(),
        import('./creator/app-preview.component'),
      ]);
      const components = { AppTilesComponent, AppCustomPageComponent, AppTilesPreviewComponent };
      for (const [name, component] of Object.entries(components)) UtilsService.registerComponent(name, component);
      return components;
    },
  },
  // Custom apps also work offline, so they are loaded ahead; not for users without such an app.
  frame: {
    renew: (utils) => utils.customApp && Promise.all([utils.lazyLoadFromModule('@app'), utils.keepCustomApps()]),
  },
};

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

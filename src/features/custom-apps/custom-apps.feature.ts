import { Injector, inject } from '@angular/core';
import type { CanActivateFn } from '@angular/router';
import { loadAhead } from '@design-system/foundation/helpers/load-ahead';
import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';
import { UtilsService } from '@shell/utils/utils.service';

const flows = flowsOf(
  () => import('./tile.flows').then((m) => m.TileFlows),
  ...(['onTileClicked', 'onPageWithFlowClicked', 'onTileFlowRun', 'keepCustomApps'] as const),
);
const loadPage = () => import('./custom-page.component').then((m) => m.AppCustomPageComponent);

/** The page is drawn once its questions are on their way. Should that fail, its lists ask themselves. */
const askRows: CanActivateFn = async ({ params }) => {
  const injector = inject(Injector);
  const loading = Promise.all([import('./first-rows'), loadPage()]);
  await loading.then(([{ FirstRows }]) => injector.get(FirstRows).ask(params['id'] as string)).catch(() => undefined);
  await new Promise((next) => setTimeout(next));
  return true;
};

/** What a tenant has put together itself from pages and tiles. */
export const customAppsFeature: Feature = {
  flows,
  pages: [{ path: 'custompage/:id', loadComponent: loadPage, canActivate: [askRows] }],
  modules: {
    '@app': async () => {
      const [{ AppTilesComponent }, AppCustomPageComponent] = await Promise.all([import('./tiles.component'), loadPage()]);
      UtilsService.registerComponent('AppTilesComponent', AppTilesComponent);
      UtilsService.registerComponent('AppCustomPageComponent', AppCustomPageComponent);
      return { AppTilesComponent, AppCustomPageComponent };
    },
  },
  // It works without a network, too. Who has no such app loads nothing of it.
  frame: { connect: (utils) => loadAhead(async () => utils.customApp && Promise.all([loadPage(), utils.keepCustomApps()])) },
};

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

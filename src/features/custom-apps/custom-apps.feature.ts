import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';
import { UtilsService } from '@shell/utils/utils.service';

const flows = flowsOf(() => import('./tile.flows').then((m) => m.TileFlows), 'onTileClicked');

/** What a tenant has put together itself from pages and tiles. */
export const customAppsFeature: Feature = {
  flows,
  modules: {
    '@app': async () => {
      const { AppTilesComponent } = await import('./tiles.component');
      UtilsService.registerComponent('AppTilesComponent', AppTilesComponent);
      return { AppTilesComponent };
    },
  },
};

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

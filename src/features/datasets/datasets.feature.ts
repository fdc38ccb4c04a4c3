/*
 * Declares the route and the module entry of the dataset page. Both load it on demand through one
 * loader, and the module entry also registers the component by name.
 */
import type { Feature } from '@shell/utils/feature';
import { UtilsService } from '@shell/utils/utils.service';

const loadPage = () => import('./dataset.page').then((m) => m.AppDatasetPageComponent);

/** Kinds of records that a tenant defines itself. */
export const datasetsFeature: Feature = {
  pages: [{ path: 'dataset', loadComponent: loadPage }],
  modules: {
    '@dataset': async () => {
      const AppDatasetPageComponent = await loadPage();
      UtilsService.registerComponent('AppDatasetPageComponent', AppDatasetPageComponent);
      return { AppDatasetPageComponent };
    },
  },
};

/*
 * Declares what the aisles add to the app: flows, a route, record openers, modules and home
 * widgets. The code behind them sits in dynamic imports, so it loads at first use. The openers
 * reach the flows through `utils`, under the names listed in `flowsOf`.
 */
import { runtime } from '@core/platform/runtime';
import { type Feature, type HomeWidgetDefinition, isOnline } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';
import { UtilsService } from '@shell/utils/utils.service';

// prettier-ignore
const flows = flowsOf(
  () => import('./aisle.flows').then((m) => m.AisleFlows),
  'showAisleDialog', 'showAisleDialogById', 'showAisleUpsert', 'showProductBatchPage',
);

/**
 * Serves both the singular and the plural key below. With a record at hand it opens the page
 * directly; with only an id, the flow reads the aisle first.
 */
const opener: NonNullable<Feature['recordOpeners']>[string] = {
  open: (utils, aisle: { _id: string; title?: string; locationRef?: string }) =>
    utils.showAisleDialog(aisle.title, aisle._id, aisle.locationRef),
  openById: (utils, id) => utils.showAisleDialogById(id),
};

/** Phones keep the aisles of the user's store. */
const isInStore: HomeWidgetDefinition['isPossible'] = (place) => place.hasStore && (runtime.layout !== 'web' || isOnline(place));

const loadProductBatchPage = () => import('./product-batch.page').then((m) => m.ProductBatchPageComponent);

/** The aisles of a store: their missions, and the best-before dates on their shelves. */
export const aislesFeature: Feature = {
  flows,
  pages: [{ path: 'productbatch', loadComponent: loadProductBatchPage }],
  recordOpeners: { aisle: opener, aisles: opener },
  modules: {
    '@edt': async () => {
      const ProductBatchPageComponent = await loadProductBatchPage();
      // Registered under a fixed text, which has to stay the same for whoever looks the component
      // up by name.
      UtilsService.registerComponent('ProductBatchPageComponent', ProductBatchPageComponent);
      return { ProductBatchPageComponent };
    },
    '@mission': async () => {
      const { AisleDetailPageComponent } = await import('./aisle.page');
      UtilsService.registerComponent('AisleDetailPageComponent', AisleDetailPageComponent);
      return { AisleDetailPageComponent };
    },
  },
  homeWidgets: [
    {
      name: 'MYPRODUCTBATCHES',
      icon: 'aisles',
      position: 30,
      web: true,
      mobile: true,
      permissions: ['canViewProductBatch'],
      isPossible: isInStore,
      // `isInStore` needs a store, and on the web layout also a connection. An offline phone with
      // a store still passes.
      load: () => import('./home/product-batches-grid.component').then((m) => m.ProductBatchesGridComponent),
    },
    {
      name: 'MYDAILYAISLES',
      icon: 'aisles',
      position: 32,
      web: false,
      mobile: true,
      permissions: ['canEditAisle'],
      isPossible: isInStore,
      load: () => import('./home/aisles-grid.component').then((m) => m.AislesGridComponent),
    },
    {
      name: 'NEWPRODUCTS',
      icon: 'product',
      position: 97,
      web: false,
      mobile: true,
      isActive: false,
      permissions: ['canViewProductBatch'],
      isPossible: isOnline,
      // Unlike the two widgets above, this one asks only for a connection and not for a store.
      load: () => import('./home/new-products-grid.component').then((m) => m.NewProductsGridComponent),
    },
  ],
};

/**
 * Adds the flows to the shell's own interface, so a name added to `flowsOf` is typed there without
 * a second entry.
 */
declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

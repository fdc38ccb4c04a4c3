/*
 * Registers the store pages, the flow that opens a store, and the openers for its records.
 * Everything is behind dynamic imports, so the code is loaded when a route or flow is first used.
 */
import { type Feature, pageOf } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

const flows = flowsOf(() => import('./store.flows').then((m) => m.StoreFlows), 'showLocationDetail');

const opener: NonNullable<Feature['recordOpeners']>[string] = {
  open: (utils, store: { _id: string }, host, activeTabs) =>
    utils.showLocationDetail(store, host, activeTabs as string[] | undefined),
  // `_id` comes last and so wins over one in `store`; an undefined `store` spreads to nothing.
  openById: (utils, _id, store: object | undefined, host) => utils.showLocationDetail({ ...store, _id }, host),
};

/** The stores, with everything that belongs to each of them. */
export const storesFeature: Feature = {
  flows,
  pages: [
    { path: 'locations', loadComponent: () => import('./stores.page').then((m) => m.LocationsPageComponent) },
    {
      path: 'mystore',
      loadComponent: pageOf(
        () => import('./my-store.web').then((m) => m.MyStoreWebPageComponent),
        () => import('./my-store.mobile').then((m) => m.MyStorePageComponent),
      ),
    },
  ],
  recordOpeners: { location: opener, locations: opener },
};

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

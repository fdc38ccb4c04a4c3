/*
 * Registers shopping with the shell: its flows by name, the live shopping page, and the opener for
 * live shopping records. Classes are given as dynamic imports, which keeps their code out of this
 * module.
 */
import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

// prettier-ignore
const flows = {
  ...flowsOf(
    () => import('./basket.flows').then((m) => m.BasketFlows),
    'loadShoppingPanel', 'showBasket', 'showCatalogue', 'showBasketItem', 'checkoutBasket', 'showCheckoutComplete',
  ),
  ...flowsOf(
    () => import('./live-shopping.flows').then((m) => m.LiveShoppingFlows),
    'launchLiveShopping', 'shareLiveShopping', 'showLiveShoppingById',
  ),
};

/** Shopping: what store and customer choose together in a call, and live shopping shows. */
export const shoppingFeature: Feature = {
  flows,
  pages: [
    { path: 'liveshopping', loadComponent: () => import('./live-shopping.page').then((m) => m.AppLiveShoppingPageComponent) },
  ],
  recordOpeners: { liveshopping: { openById: (utils, id) => utils.showLiveShoppingById(id) } },
};

declare module '@shell/utils/flows' {
  // Merges the names listed above into the shell's interface, so the list also determines the
  // types.
  interface Flows extends FlowsIn<typeof flows> {}
}

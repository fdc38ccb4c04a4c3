import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

const flows = flowsOf(
  () => import('./basket.flows').then((m) => m.BasketFlows),
  ...(['loadShoppingPanel', 'showBasket', 'showCatalogue', 'showBasketItem', 'checkoutBasket', 'showCheckoutComplete'] as const),
);

/** What a store and its customer buy together in a call. */
export const shoppingFeature: Feature = { flows };

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

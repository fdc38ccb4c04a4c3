/** Opens scanned codes, and finds the products that fields ask for. */
import type { Feature } from '../utils/feature';
import { type FlowsIn, flowsOf } from '../utils/flows';

// prettier-ignore
const flows = {
  ...flowsOf(
    () => import('./scan.flows').then((m) => m.ScanFlows),
    'showBarcodeScanner',
    'showBarcodeScannerRaw',
    'onBarcodeResult',
  ),
  ...flowsOf(
    () => import('./product.flows').then((m) => m.ProductFlows),
    'onCheckProductBatch', 'showProductBatchCreate', 'findProduct', 'findProducts', 'tellOfMissingProduct',
  ),
};

/**
 * Both answers go through `utils`, not through `ProductFlows` itself. They differ in shape: one is
 * the bare product or null, the other an object with the list in `data`.
 */
export const scanFeature: Feature = {
  flows,
  hostRequests: {
    'product-search': (utils, request: { reference: string; catalog?: string }) => utils.findProduct(request),
    'products-search': (utils, ids: string[]) => utils.findProducts(ids),
  },
};

/**
 * Adds the types of `flows` to the shared interface by declaration merging, without any effect at
 * runtime.
 */
declare module '../utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}

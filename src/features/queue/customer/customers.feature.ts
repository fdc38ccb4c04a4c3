import type { Feature } from '@shell/utils/feature';

/** Pages that customers open with the links of stores, without an account. */
export const customersFeature: Feature = {
  quickModes: {
    waitlist: (injector, link) => import('./open-queue').then((m) => m.openQueue(injector, link)),
    storelocator: (injector, link) => import('./open-locator').then((m) => m.openLocator(injector, link)),
  },
};

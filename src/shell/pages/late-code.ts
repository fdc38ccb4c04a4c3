import { inject, signal } from '@angular/core';
import { reportUnlessOffline } from '@core/platform/missing-code';
import { NetworkService } from '@core/services/network.service';

/**
 * For `@defer (when …)`: whether this code has loaded. The first look at it starts that, and after a failure the next network.
 * A `@defer` that loads its code itself stays empty after a failure, until the client is loaded anew.
 */
export function lateCode(load: () => Promise<unknown>): () => boolean {
  const isHere = signal(false);
  const { offline } = inject(NetworkService);
  let triedOffline: boolean | undefined;
  return () => {
    // A template looks again when this changes.
    const isOffline = offline();
    if (!isHere() && triedOffline !== isOffline) {
      triedOffline = isOffline;
      load().then(() => isHere.set(true), reportUnlessOffline);
    }
    return isHere();
  };
}

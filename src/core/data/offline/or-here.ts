import type { NetworkService } from '@core/services/network.service';
import { type Observable, catchError, defer, throwError } from 'rxjs';
import { statusOf } from './sync-failures';

/**
 * Repeats a call when the network broke before the answer: as the client is offline now, the device answers it, or keeps
 * what was written.
 */
export function orHere<T>(network: NetworkService, ask: () => Observable<T>): Observable<T> {
  return defer(() => {
    const wasOffline = network.isOffline();
    const isBroken = (error: unknown): boolean => !wasOffline && network.isOffline() && statusOf(error) === 0;
    return ask().pipe(catchError((error: unknown) => (isBroken(error) ? ask() : throwError(() => error))));
  });
}

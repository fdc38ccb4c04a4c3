import type { NetworkService } from '@core/services/network.service';
import { type Observable, catchError, defer, throwError } from 'rxjs';
import { statusOf } from './sync-failures';

/**
 * Asks once more when the network has broken before there was an answer: now that the client is offline, the device answers,
 * or keeps what was written.
 */
export function orHere<T>(network: NetworkService, ask: () => Observable<T>): Observable<T> {
  return defer(() => {
    const wasOffline = network.isOffline();
    const isBroken = (error: unknown): boolean => !wasOffline && network.isOffline() && statusOf(error) === 0;
    return ask().pipe(catchError((error: unknown) => (isBroken(error) ? ask() : throwError(() => error))));
  });
}

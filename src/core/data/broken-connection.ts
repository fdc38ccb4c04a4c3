/** For connections that break while the backend is being asked. The login does not load this code. */
import type { NetworkService } from '@core/services/network.service';
import { type Observable, catchError, defer, throwError } from 'rxjs';
import { NoConnection, isCutOff } from './failures';

/** Milliseconds without any progress after which a request counts as failed. */
const PATIENCE = 60_000;

/**
 * Calls `ask` again when the network broke before the answer came. The client is offline by then, so the second call uses the
 * local copy.
 */
export function orHere<T>(network: NetworkService, ask: () => Observable<T>): Observable<T> {
  return defer(() => {
    const wasOffline = network.isOffline();
    const isBroken = (error: unknown): boolean => !wasOffline && network.isOffline() && isCutOff(error);
    return ask().pipe(catchError((error: unknown) => (isBroken(error) ? ask() : throwError(() => error))));
  });
}

/**
 * Fails when the work makes no progress for a while, as a connection may break without notice. Long work reports its
 * progress by calling `goOn`.
 */
export function whileMoving<T>(work: (goOn: () => void) => Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    let timer: ReturnType<typeof setTimeout>;
    const goOn = (): void => {
      clearTimeout(timer);
      timer = setTimeout(() => reject(new NoConnection()), PATIENCE);
    };
    goOn();
    work(goOn)
      .then(resolve, reject)
      .finally(() => clearTimeout(timer));
  });
}

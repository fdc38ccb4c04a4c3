import { type Observable, catchError, of, throwError } from 'rxjs';

/**
 * Nobody can answer, or take a change: the backend is out of reach, and the device does not know. An empty answer would say
 * that there is nothing. Like a request that was cut off it has the status 0.
 */
export class NoConnection extends Error {
  readonly status = 0;

  constructor(what: string) {
    super(`There is no network, and "${what}" is not on this device.`);
  }
}

/** Whether nobody was there to answer, here or at the other end. */
export const isCutOff = (failure: unknown): boolean => (failure as { status?: number } | null)?.status === 0;

/** For what merely adds to something that can be shown without it. */
export const orWithoutNetwork =
  <Instead>(instead: Instead) =>
  <T>(answer: Observable<T>): Observable<T | Instead> =>
    answer.pipe(catchError((error: unknown) => (isCutOff(error) ? of(instead) : throwError(() => error))));

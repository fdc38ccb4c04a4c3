import { type Observable, catchError, of, throwError } from 'rxjs';

/**
 * A request or a change is not possible: there is no network, and the device does not have the records. An empty answer
 * would wrongly say that there are none. The status is 0, as for any request without an answer.
 */
export class NoConnection extends Error {
  readonly status = 0;

  constructor(what: string) {
    super(`There is no network, and "${what}" is not on this device.`);
  }
}

/** Whether a request got no answer, neither from the backend nor from the device. */
export const isCutOff = (failure: unknown): boolean => (failure as { status?: number } | null)?.status === 0;

/** Gives `instead` in place of an answer that needs a network, for what a page can be shown without. */
export const orWithoutNetwork =
  <Instead>(instead: Instead) =>
  <T>(answer: Observable<T>): Observable<T | Instead> =>
    answer.pipe(catchError((error: unknown) => (isCutOff(error) ? of(instead) : throwError(() => error))));

/** Why requests fail. Code that catches a failure and throws another sets the first one as its `cause`: that one counts here. */
import { type Observable, catchError, of, throwError } from 'rxjs';

/** Failures that concern every request: no connection, no session, or an overloaded backend. */
const FOR_ALL = [0, 401, 408, 429, 502, 503, 504];

/**
 * A request or a change is not possible: there is no network, and the device does not have the records. An empty answer
 * would wrongly say that there are none. The status is 0, as for any request without an answer.
 */
export class NoConnection extends Error {
  readonly status = 0;

  constructor(missing?: string) {
    super(missing ? `There is no network, and "${missing}" is not on this device.` : 'The backend does not answer.');
  }
}

/** The first of several failures. */
export function reasonOf(failure: unknown): unknown {
  const { cause } = (failure ?? {}) as { cause?: unknown };
  return cause ? reasonOf(cause) : failure;
}

/** The status of the backend's answer, 0 without an answer, undefined when the failure has nothing to do with the backend. */
export function statusOf(failure: unknown): number | undefined {
  const { status, cause } = (failure ?? {}) as { status?: unknown; cause?: unknown };
  return typeof status === 'number' ? status : cause ? statusOf(cause) : undefined;
}

/** Whether a request got no answer, neither from the backend nor from the device. */
export const isCutOff = (failure: unknown): boolean => statusOf(failure) === 0;

/** Whether a request was refused, got no answer, or took too long. */
export const isFailedRequest = (failure: unknown): boolean =>
  statusOf(failure) !== undefined || (reasonOf(failure) as Partial<Error> | null)?.name === 'TimeoutError';

export const concernsAll = (failure: unknown): boolean => FOR_ALL.includes(statusOf(failure) ?? -1);

/** Whether the work has to wait on the device: the backend can't be reached, or its disk is full. */
export const waitsHere = (failure: unknown): boolean => concernsAll(failure) || statusOf(failure) === 507;

/** Whether the backend will never take this record. Any other failure may be gone at the next try. */
export function isRefused(failure: unknown): boolean {
  const status = statusOf(failure) ?? 0;
  return status >= 400 && status < 500 && !concernsAll(failure);
}

/** Whether the next try may succeed. The backend may also have taken what was sent, though it answered with a failure. */
export const mayPass = (failure: unknown): boolean => concernsAll(failure) || (statusOf(failure) ?? 0) >= 500;

/** Gives `instead` in place of an answer that needs a network, for what a page can be shown without. */
export const orWithoutNetwork =
  <Instead>(instead: Instead) =>
  <T>(answer: Observable<T>): Observable<T | Instead> =>
    answer.pipe(catchError((error: unknown) => (isCutOff(error) ? of(instead) : throwError(() => error))));

/** A failure, or one that another failure has caused. */
interface Failure {
  status?: number;
  cause?: Failure;
}

/** Failures that concern every request: no connection, no session, or an overloaded backend. */
const FOR_ALL = [0, 401, 408, 429, 502, 503, 504];
/** Milliseconds without any progress after which a request counts as failed. */
const PATIENCE = 60_000;

/** The status of the backend's answer, 0 without an answer, undefined when the failure has nothing to do with the backend. */
export function statusOf(failure: unknown): number | undefined {
  const { status, cause } = (failure ?? {}) as Failure;
  return status ?? (cause && statusOf(cause));
}

export const concernsAll = (failure: unknown): boolean => FOR_ALL.includes(statusOf(failure) ?? -1);

/** Whether the work has to wait on the device: the backend can't be reached, or its disk is full. */
export const waitsHere = (failure: unknown): boolean => concernsAll(failure) || statusOf(failure) === 507;

/** Whether the backend will never take this record. Any other failure may be gone at the next try. */
export function isRefused(failure: unknown): boolean {
  const status = statusOf(failure) ?? 0;
  return status >= 400 && status < 500 && !concernsAll({ status });
}

/** A failure like that of a request that never reached the backend. */
export const noConnection = (message = 'There is no connection'): Error => Object.assign(new Error(message), { status: 0 });

/** Whether the next try may succeed. The backend may also have taken what was sent, though it answered with a failure. */
export const mayPass = (failure: unknown): boolean => concernsAll(failure) || (statusOf(failure) ?? 0) >= 500;

/**
 * Fails when the work makes no progress for a while, as a connection may break without notice. Long work reports its
 * progress by calling `goOn`.
 */
export function inTime<T>(work: (goOn: () => void) => Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    let timer: ReturnType<typeof setTimeout>;
    const goOn = (): void => {
      clearTimeout(timer);
      timer = setTimeout(() => reject(noConnection('The backend does not answer')), PATIENCE);
    };
    goOn();
    work(goOn)
      .then(resolve, reject)
      .finally(() => clearTimeout(timer));
  });
}

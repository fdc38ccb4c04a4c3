/** Why something was not sent, and whether the others have to wait as well. */
interface Failure {
  status?: number;
  cause?: Failure;
}

/** No connection, no session, or a backend that has no time for anybody. */
const FOR_ALL = [0, 401, 408, 429, 502, 503, 504];
/** So long a request may stand still, in milliseconds. */
const PATIENCE = 60_000;

/** What the backend answered, 0 when it did not; nothing for failures on the way to it. */
export function statusOf(failure: unknown): number | undefined {
  const { status, cause } = (failure ?? {}) as Failure;
  return status ?? (cause && statusOf(cause));
}

export const concernsAll = (failure: unknown): boolean => FOR_ALL.includes(statusOf(failure) ?? -1);

/** The backend will not take it, however often it is sent. Any other failure may pass. */
export function isRefused(failure: unknown): boolean {
  const status = statusOf(failure) ?? 0;
  return status >= 400 && status < 500 && !concernsAll({ status });
}

/** As a request fails that never got there. */
export const noConnection = (message = 'There is no connection'): Error => Object.assign(new Error(message), { status: 0 });

/** The backend stumbled on the way. It may have taken all the same what it was sent, or takes it the next time. */
export const mayPass = (failure: unknown): boolean => concernsAll(failure) || (statusOf(failure) ?? 0) >= 500;

/** A connection may die without telling. Work that takes longer calls `goOn` now and then. */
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

/** Whether an upload failed for one record or for all of them. */
interface Failure {
  status?: number;
  cause?: Failure;
}

/** No connection, no session, or a backend that has no time for anybody. */
const FOR_ALL = [0, 401, 408, 429, 502, 503, 504];

export function concernsAll(failure: unknown): boolean {
  const { status, cause } = (failure ?? {}) as Failure;
  return status === undefined ? !!cause && concernsAll(cause) : FOR_ALL.includes(status);
}

/** Whether an upload failed for one record or for all of them, and why. */
interface Failure {
  status?: number;
  error?: { error?: { message?: string } };
  message?: string;
  cause?: Failure;
}

/** No connection, no session, or a backend that has no time for anybody. */
const FOR_ALL = [0, 401, 408, 429, 502, 503, 504];

const answerOf = (failure: unknown): Failure => {
  const { cause, ...own } = (failure ?? {}) as Failure;
  return own.status === undefined && cause ? answerOf(cause) : (failure as Failure);
};

export const concernsAll = (failure: unknown): boolean => FOR_ALL.includes(answerOf(failure)?.status ?? -1);

export const messageOf = (failure: unknown): string => {
  const answer = answerOf(failure);
  return answer?.error?.error?.message ?? answer?.message ?? String(failure);
};

/** What has failed, where other errors have followed from it. */

/** The first of several failures. Code that catches one and throws another sets it as the `cause`. */
export function reasonOf(failure: unknown): unknown {
  const { cause } = (failure ?? {}) as { cause?: unknown };
  return cause ? reasonOf(cause) : failure;
}

/** Whether a request was refused, got no answer, or took too long. */
export function isFailedRequest(failure: unknown): boolean {
  const { status, name } = (reasonOf(failure) ?? {}) as { status?: unknown; name?: unknown };
  return typeof status === 'number' || name === 'TimeoutError';
}

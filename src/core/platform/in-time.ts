/** The outcome of a promise, or a failure when it takes longer than `milliseconds`. */
export function inTime<Result>(
  promise: Promise<Result>,
  milliseconds: number,
  message = `Timed out in ${milliseconds}ms.`,
): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(message)), milliseconds);
  });
  return Promise.race([promise, late]).finally(() => clearTimeout(timer));
}
